// Putting a palette window on the screen.
#pragma once
#include "src/palettes/window.h"

bool PAL__register_thumbnail_tab(PAL__window_info_s* window, bool is_note);  // false: there is no tab to be had
bool PAL__create_thumbnail_contents(PAL__window_info_s* window);             // false: there is no list to fill
bool PAL__attach_dialog_thumbnail_list(PAL__window_info_s* window);
