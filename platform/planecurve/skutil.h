// Sketches as a whole: their update, and whether they show their curves in their own colours or in those that tell
// their state.
#pragma once
#include "modelstore/update.h"

struct SKUTIL_colors_s {
    bool display_object_color = false;
};
SKUTIL_colors_s& SKUTIL_colors(tag_t sketch);  // they hold for the session

inline int SKUTIL_update_model() { return UPDATE_do_update(); }  // after changes of sketches; 0, or an error code

inline bool SKUTIL_ask_display_object_color_state(tag_t sketch) { return SKUTIL_colors(sketch).display_object_color; }
