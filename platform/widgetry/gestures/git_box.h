// Boxes around objects, along the axes of the displayed part.
#pragma once
#include <optional>

#include "viewkit/disp_obj.h"
#include "widgetry/selection/sel.h"

std::optional<DISP_OBJ_box_s> GIT_get_object_box(tag_t object);  // none for what has no shape
void GIT_draw_temp_display_box(const DISP_OBJ_box_s& box);       // as temporary graphics

enum GIT_box_rule_e { GIT_inside_only = 0, GIT_inside_or_crossing = 3 };
// As if the user had picked what lies so in the box, by the boxes of the objects. False when nothing came of it.
bool GIT_select_by_box(QDUI_selection_s* selection, int rule, tag_t view, const DISP_OBJ_box_s& box);
