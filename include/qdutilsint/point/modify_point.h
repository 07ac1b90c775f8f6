// Dialogs that slide a point along a curve or an edge, or over a face, by sliders and typed formulas. A temporary
// marker shows where it would be; the point itself is the caller's. They answer how the user left them: MT_OK, MT_BACK
// or MT_CANCEL. Only after MT_OK has the caller new parameters.
#pragma once
#include "corebase/om.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// 0 for what has no length. The parameter is the curve's own; the text says how far along the curve that is, in
// percent, and may be a formula. `forwards`: counted from the curve's start. A buffer has 40 bytes.
QDUTILSINT_EXPORT int UI_UTIL_modify_point_dialog(tag_t curve, double* parameter, QDS::UString* percentage,
                                                  bool forwards);
QDUTILSINT_EXPORT int UI_UTIL_modify_point_dialog(tag_t curve, double* parameter, char** percentage, bool forwards);

// The parameters are shares of the face's ranges, from 0 to 1.
QDUTILSINT_EXPORT int UI_UTIL_modify_point_on_surface_dialog(tag_t face, bool show_normal, double parameters[2]);
