// Directions and axes as temporary graphics: an arrow where the user sees them. A new one replaces the object's last.
#pragma once
#include "corebase/om.h"

void DIRR_temp_display(tag_t direction);
void DIRR_temp_display_on_drawing(tag_t direction, tag_t member_view);  // on the sheet
void AXIS_temp_display(tag_t axis);
void SO_temp_display_delete(tag_t object);  // also of one that is gone
