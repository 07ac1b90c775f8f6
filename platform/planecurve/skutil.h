// Whether a sketch shows its curves in their own colours, or in those that tell their state.
#pragma once
#include "corebase/om.h"

struct SKUTIL_colors_s {
    bool display_object_color = false;
};
SKUTIL_colors_s& SKUTIL_colors(tag_t sketch);  // they hold for the session

inline bool SKUTIL_ask_display_object_color_state(tag_t sketch) { return SKUTIL_colors(sketch).display_object_color; }
