// Asking for references: what a feature is placed by, or a datum stands on. Cues and responses are those of
// corebase/c_msg.h, options those of widgetry/gestures/gt.h, lists those of undoledger/ki.h. Positions are in the
// displayed part, directions in the work part.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "featurecore/references.h"
#include "qdutilsint/export.h"

// ---- Kinds. A caller asks for some, and is answered one of them or of those below. ----
enum MODL_ref_kind_e {
    MODL_ref_mid_point = 2,  // of a straight edge
    MODL_ref_end_point = 3,  // answers: its first end
    MODL_ref_datum_axis = 6,
    MODL_ref_datum_plane = 7,
    MODL_ref_sketch_line = 9,
    MODL_ref_sketch_arc = 10,
    MODL_ref_sketch_conic = 11,
    MODL_ref_sketch_spline = 13,
    MODL_ref_point = 15,
    MODL_ref_line = 16,
    MODL_ref_arc = 17,
    MODL_ref_conic = 18,
    MODL_ref_spline = 19,
    MODL_ref_any_curve = 20,
    MODL_ref_edge = 21,
    MODL_ref_face = 22,
    MODL_ref_line_end = 36,
    MODL_ref_any_line_end = 37,
    MODL_ref_section_edge = 53
};
enum MODL_ref_answer_e {
    MODL_ref_second_end = 4,
    MODL_ref_of_feature = 15,  // is added to the kind of a sketch's curve where the sketch is a feature
    MODL_ref_of_sketch = 22,   // is added to it where the sketch is no feature
    MODL_ref_line_end_of_feature = 38,
    MODL_ref_line_end_of_sketch = 39,
    MODL_ref_line_end_of_line = 40,
    MODL_ref_far_end = 3  // is added to the three before for any but the line's first end
};

// One pick. 0, or MODL_part_without_features. With a target body, the reference has to lie on it; a datum that stands
// on none clears it.
constexpr int MODL_part_without_features = 670056;
QDUTILSINT_EXPORT int UI_MODL_ref_sel(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* options,
                                      tag_t* target_body, int* response, int* by_name, FEATURE_RECORD** feature,
                                      int* kernel_tag, tag_t* body, const int* count, const int* kinds, int* result,
                                      int* edge, tag_t picked[2], double point[3]);

// ---- Menus ----
// Collects so many references, or any number until OK for 0, each of them once. The lists are made here and the
// caller's to delete: the kinds, and the references to faces and to edges. Answers the object that was picked last.
QDUTILSINT_EXPORT tag_t UI_MODL_mrpo_refs_sel_menu(const C_MSG_PTR* cue, int extra_options, const int* offers_ok,
                                                   const int* offers_extra, const int* wanted, tag_t* body,
                                                   const int* count, const int* kinds, int* kind_list, int* face_list,
                                                   int* edge_list, int* response);

// The x direction of a feature, at right angles to its tool's, from a horizontal or vertical reference. Without a pick,
// where nothing could serve as one, it is the usual one. RESPONSE_GIVEN when there is a direction. The reference is
// kept (featureops/directions.h).
enum { MODL_dref_of_feature = 1, MODL_dref_of_sketch = 2 };
QDUTILSINT_EXPORT tag_t UI_MODL_dref_sel_menu(int mode, double* const tool_direction, double* const x_direction,
                                              int* response, int* error);

// Adds faces to the list, which is made here when there is none yet. With `same_body` they lie on the body, which comes
// back with the first of them.
QDUTILSINT_EXPORT void UI_MODL_frefs_sel_menu(const C_MSG_PTR* cue, const C_MSG_PTR* menu, const int* single,
                                              const int* same_body, const int* options, tag_t* body, int* face_list,
                                              int* response);
