// What counts as a curve for the analysis of curvature.
#pragma once
#include "widgetry/selection/sel.h"

namespace QDS::ModlAOUI {

// Takes what the session has selected of it: curves, edges, features that make curves, and their analyses.
QDUI_selection_s inherit_curves();

}  // namespace QDS::ModlAOUI
