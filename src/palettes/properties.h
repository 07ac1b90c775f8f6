// The dialog for a palette's name, its icon, and the applications that it is offered in.
#pragma once
#include "src/palettes/window.h"

void PAL__show_palette_properties(PAL__window_info_s* window);
