// Changing an entry: its name, its pictures, and what its class offers.
#pragma once
#include "src/palettes/entry_class.h"

void PAL__edit_entry(PAL__window_info_s* window, const PAL__entry_class_s& entry_class, XERCES_DOM_node* entry);
