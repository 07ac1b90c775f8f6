// The commands that open a palette, and store one under another name.
#pragma once
#include "src/palettes/window.h"

void PAL__open_palette_command();
void PAL__save_palette_as(PAL__window_info_s* window);  // as a copy, which isn't opened
