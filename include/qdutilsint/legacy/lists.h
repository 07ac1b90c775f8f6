// Lists of faces and of edges, which the user builds one by one or by a method from a menu. Cues and responses are
// those of corebase/c_msg.h, options those of widgetry/gestures/gt.h, lists those of undoledger/ki.h.
#pragma once
#include <string>
#include "qdutilsint/export.h"

#include "corebase/c_msg.h"
#include "corebase/om.h"

// With `same_body` 1 all lie on one body: `body`, or where that is none the one found, which it then receives. Only
// RESPONSE_GIVEN comes with counts above 0; the objects are then highlighted, and the body list has each of their
// bodies once.
QDUTILSINT_EXPORT void b1071(const C_MSG_PTR* cue, const int* options, const int* same_body, tag_t* body, int* response,
                             const int* object_list, int* count, const int* body_list, int* body_count);  // faces
QDUTILSINT_EXPORT void b1071_pick_seed_faces(const C_MSG_PTR* cue, const int* options, const int* same_body,
                                             tag_t* body, int* response, const int* object_list, int* count,
                                             const int* body_list, int* body_count);  // no menu
// Edges. OK without any is refused, unless the options have GT_offer_ok.
QDUTILSINT_EXPORT void b1076(const C_MSG_PTR* cue, const int* options, const int* same_body, tag_t* body, int* response,
                             const int* object_list, int* count, const int* body_list, int* body_count);

// One edge; asks again until it lies on the body, unless that is none.
QDUTILSINT_EXPORT void b1075(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options, const tag_t* body,
                             int* response, tag_t* edge, tag_t* its_body);

// Asks for a name until its characters are allowed for the kind (defaultset/names.h). It starts with the first `length`
// bytes of `name`. An empty one is taken only when the response comes in as AT_may_be_empty.
constexpr int AT_may_be_empty = -99;
QDUTILSINT_EXPORT void at110(const C_MSG_PTR* cue, const int* kind, const int* flags, const int* most_characters,
                             std::string* name, int* length, int* response);
