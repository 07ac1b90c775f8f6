// The popup menus of the panel, on an entry and on the empty space below, and their commands.
#pragma once
#include "src/palettes/window.h"

void PAL__entry_popup_menu(TNL_thumbnail_list_s* list, XERCES_DOM_node* entry);
void PAL__window_popup_menu(TNL_thumbnail_list_s* list);
void PAL__customize_action(const char* name);  // "PAL_MD_NEW_PALETTE" or "PAL_MD_OPEN"
