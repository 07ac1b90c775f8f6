// Positions that are picked on a drawing sheet. An int that a function answers is 1 for yes, else 0.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "qdutilsint/export.h"

struct QDUI_selection_s;
struct SEL_gesture_s;

QDUTILSINT_EXPORT int drf_Pick_FilterArcs(tag_t* object, int*, void*,
                                          QDUI_selection_s* selection);  // refuses curves that are no arcs

// Whether a position of the pointer lies on the current sheet; gives the work view's number, and x and y on the sheet.
QDUTILSINT_EXPORT int drf_Pick_PosInDrawing(double* position, int* view, double* drawing_position);

// The next two take a position on the sheet. They find the view that holds it, or else the nearest, and set its
// highlight.
enum { DRF_only_inside = 1, DRF_also_hidden = 3 };  // modes; any other is neither
constexpr int DRF_no_list = -1;
// Among the current drawing's views that are not in a list of undoledger/ki.h. The value is its number there, from 1.
QDUTILSINT_EXPORT int drf_Pick_PosToDrawingView(int mode, double* position, int highlight, int excluded_views,
                                                int* view_value, tag_t* view);
QDUTILSINT_EXPORT int drf_Pick_ViewFromPos(int mode, double* position, int highlight, tag_t* views, int view_count,
                                           tag_t* view);

// Where a click lies on the sheet, and what it means in the model: the place in the view there. None beside all views.
QDUTILSINT_EXPORT QDS::Math::Point3 drf_Pick_PlaceOnSheet(const SEL_gesture_s& click);
QDUTILSINT_EXPORT std::optional<QDS::Math::Point3> drf_Pick_PlaceInModel(const SEL_gesture_s& click, tag_t* view);
