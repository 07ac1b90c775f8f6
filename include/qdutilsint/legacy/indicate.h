// Indicating objects and chains of curves, and the side of a surface. Cues and responses are those of corebase/c_msg.h,
// options those of widgetry/gestures/gt.h.
#pragma once
#include "corebase/c_msg.h"
#include "corebase/om.h"
#include "qdutilsint/export.h"
#include "tracer/em.h"

struct QDUI_selection_s;

// Up to `limit` objects of the common mask, into acom.objects; they stay highlighted. OK, Back or Cancel.
QDUTILSINT_EXPORT void b202(const C_MSG_PTR* cue, const int* options, const int* limit, int* response);
constexpr int B102_also_pieces = 1 << 9;  // an option: faces and edges too
QDUTILSINT_EXPORT void b102(const C_MSG_PTR* cue, const int* options, const int* limit,
                            int* response);  // of whole objects

// Puts one chain into the list from `first` on, of at most `limit` curves, and counts them. RESPONSE_OK when it was
// added, RESPONSE_EXTRA when the list became full. `record` receives where the chain leaves its first curve.
constexpr int B225_keep_mask = 1 << 4;  // an option; else only curves can be picked
QDUTILSINT_EXPORT void b225(const C_MSG_PTR* cue, const int* options, const int* first, const int* limit,
                            tag_t objects[], EM_end_s* record, int* count, int* response);

// Walks from the start curve, by its end nearer to the pick, to the end curve or as far as it goes. Each curve is
// highlighted, added to the count and to the boundary (tracer/em.h). The context is set up for chaining.
QDUTILSINT_EXPORT void be106_chain(QDUI_selection_s* context, const tag_t* start, const double pick[3],
                                   const tag_t* end, const int* options, int* count);

// Shows the normal of a surface or a sheet, which is asked for when none is given, and lets the user reverse it. The
// direction is 1 or -1; the response is OK, Back or Cancel.
QDUTILSINT_EXPORT void sla104(const bool* extra_type, tag_t* surface, int* direction, int* response);
