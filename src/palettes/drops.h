// Dropping an entry on the graphics window or the canvas does what the entry stands for, there.
#pragma once
#include <string>

#include "src/palettes/window.h"

std::string PAL__ask_entry_url(const PAL__window_info_s* window, const XERCES_DOM_node* entry);  // as it is dragged
