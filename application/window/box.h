// What a box holds.
#pragma once
#include "widgetry/sel.h"

// The objects that lie wholly in the rectangle between the gesture's start and its position. Where the selection is
// after a component or a whole body, what those are made of is left out.
std::vector<SEL_selected_object_s> ask_objects_in_box(const QDUI_selection_s& selection, const SEL_gesture_s& gesture);
