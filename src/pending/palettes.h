// What is done with the entries of palettes, and with the palettes themselves.
#pragma once
#include <string>

#include "src/palettes/window.h"

bool HIST_PAL_activate_history_palette();  // false where it isn't there
void HIST_PAL_record_entry(const XERCES_DOM_node* entry, const std::string& folder);  // that it was used, from there
