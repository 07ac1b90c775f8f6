// Strokes: what a drag beside everything passes, for selections with GIT_GCB_DRAG_PATH. Their drag_path_filter says
// which kinds count.
#pragma once
#include "widgetry/selection/sel.h"

struct GIT_drag_path_s {
    tag_t view;
    std::vector<tag_t> objects;  // in the order in which they were passed
};
std::optional<GIT_drag_path_s> GIT_ask_drag_path_data(const QDUI_selection_s* selection);  // none without a stroke

// For the road of gestures, when the selection has stored one.
void GIT__follow_drag_path(QDUI_selection_s* selection, const QDS::Math::Point3& position_before);
