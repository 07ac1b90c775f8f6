// What can be done with an entry of a window.
#pragma once
#include "src/palettes/window.h"

// Does what it stands for, as its class says. The window may be gone afterwards.
void PAL__apply_entry(PAL__window_info_s* window, XERCES_DOM_node* entry);
void PAL__pin_entry(PAL__window_info_s* window, XERCES_DOM_node* entry, int pin_state);  // tells the window's pin_cb

void PAL__save_after_edit(const PAL__window_info_s* window);  // into its file, where it may; raises its errors
