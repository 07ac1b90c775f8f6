// The entries of a palette, as items of a thumbnail list.
#pragma once
#include "src/palettes/window.h"

void PAL__load_entries(PAL__window_info_s* window);        // after those that the list has
void PAL__show_entries_again(PAL__window_info_s* window);  // after a change of the document

// After a change of one entry.
void PAL__refresh_entry(PAL__window_info_s* window, const XERCES_DOM_node* entry);
void PAL__refresh_entry_by_id(PAL__window_info_s* window, const std::string& id);

void PAL__select_entry(PAL__window_info_s* window, const std::string& id);  // in its list, if there is one
