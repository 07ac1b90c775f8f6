// The toolbar's buttons for the curvature of curves: combs, inflections and peaks, without a dialog.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"
#include "widgetry/selection/sel_list.h"

enum ToolBarButton_e : int { ToolBarButton_combs = 1, ToolBarButton_inflections = 2, ToolBarButton_peaks = 3 };
constexpr int ToolBarButton_ids[] = {0, 10309, 10311, 10310};  // in the menu bar, by button

// Switches one of them on or off for the selected curves, or else for those that are being edited. Curves without an
// analysis get a new one, together.
QDUTILSINT_EXPORT void CombTogBottonGlobalSelection(ToolBarButton_e button, bool on);

// The curves and edges of the list's first entries, each once; of a feature those that it makes, of an analysis those
// that it shows. SM_free frees them.
QDUTILSINT_EXPORT void GetCrvsFromSelection(const SEL_list_s* list, int entries, int* count, tag_t** curves);
