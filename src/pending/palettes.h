// What is done with the entries of palettes, and with the palettes themselves.
#pragma once
#include <string>

#include "src/palettes/window.h"

bool HIST_PAL_activate_history_palette();  // these two: false where it isn't there
bool ROLE_PAL_activate_roles_palette();
void HIST_PAL_record_entry(const XERCES_DOM_node* entry, const std::string& folder);  // that it was used, from there
