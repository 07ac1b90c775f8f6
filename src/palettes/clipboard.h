// Copying entries from palette to palette, also between the user's sessions. The clipboard has the entry as a text; the
// files that travel with it wait in a folder of ours.
#pragma once
#include "src/palettes/entry_copy.h"

bool PAL__copy_entry(PAL__window_info_s* window, const XERCES_DOM_node* entry);  // false: the user was told
void PAL__delete_entry(PAL__window_info_s* window, XERCES_DOM_node* entry);      // unless the window's owner refuses
void PAL__paste_entry(PAL__window_info_s* window);
PAL__entry_copy_s PAL__read_clipboard();  // without an entry: something else is there
