// What is done with the entries of palettes, and with the palettes themselves.
#pragma once
#include <string>

#include "src/palettes/window.h"

// Each shows the menu, and carries out what the user chooses.
void PAL__window_popup_menu(TNL_thumbnail_list_s* list);
void PAL__entry_popup_menu(TNL_thumbnail_list_s* list, XERCES_DOM_node* entry);

void PAL__start_drag(TNL_thumbnail_list_s* list, TNL_place_s place);
void PAL__customize_action(const char* name);  // "PAL_MD_NEW_PALETTE" or "PAL_MD_OPEN"
bool HIST_PAL_activate_history_palette();      // these two: false where it isn't there
bool ROLE_PAL_activate_roles_palette();
void HIST_PAL_record_entry(const XERCES_DOM_node* entry, const std::string& folder);  // that it was used, from there
