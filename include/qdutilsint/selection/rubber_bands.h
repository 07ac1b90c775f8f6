// Rubber bands for the numbered routines, and three small helpers of theirs. A band that is set up here follows the
// pointer during the next request for a position. What is near, or across from what, is judged on the screen.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/gestures/git_rub.h"

// ---- Lines: start and end, in the displayed part ----
QDUTILSINT_EXPORT void gt_line_end(const double line[6]);  // its end slides along it
QDUTILSINT_EXPORT void gt_bisector(const double line1[6],
                                   const double line2[6]);  // that of the one nearer to the pointer does

// ---- From a point of the work part. gts_ stores it for a gtcb_, which the caller registers. ----
QDUTILSINT_EXPORT void gts_wcs_line(const double anchor[3]);
QDUTILSINT_EXPORT void gtcb_wcs_line(GIT_rub_data_s* pointer, void* client);
QDUTILSINT_EXPORT void gts_wcs_rectangle(
    const double corner[3]);  // its sides run along the work coordinate system's X and Y
QDUTILSINT_EXPORT void gtcb_wcs_rectangle(GIT_rub_data_s* pointer, void* client);
QDUTILSINT_EXPORT void gt_wcs_rectangle(const double corner[3]);  // stores and registers

// ---- Helpers ----
// Shows the object where `on` is 1, and else hides it, in every view that has it. `found` tells whether one has.
QDUTILSINT_EXPORT void gt335(const int*, const tag_t* object, const int* on, int* found);
// These hand their value to the features' display routine.
QDUTILSINT_EXPORT void gt311l(const int* value);
QDUTILSINT_EXPORT void gt319l(const int* value);
