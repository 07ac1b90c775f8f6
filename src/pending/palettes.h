// What the palettes' windows show, and what is done with it.
#pragma once
#include "src/palettes/window.h"

bool PAL__create_thumbnail_contents(PAL__window_info_s* window);
void PAL__load_entries(TNL_thumbnail_list_s* list, const XERCES_DOM_ctx* palette, bool draw);
void PAL__apply_entry(PAL__window_info_s* window, XERCES_DOM_node* entry);
void PAL__customize_action(const char* name);  // "PAL_MD_NEW_PALETTE" or "PAL_MD_OPEN"
