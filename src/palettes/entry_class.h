// The classes of palette entries.
#pragma once
#include <list>
#include <memory>
#include <string>

#include "qdutilsint/palettes/entry_class.h"

struct PAL__entry_class_s : PAL_entry_overrides_s {
    std::string name, display_name, apply_label, apply_bitmap, category, icon;  // empty: none
    unsigned flags = 0;                                                         // PAL_entry_class_flag_e
    std::string handler_library;
    std::unique_ptr<QDS::UI::IPaletteHandler> handler;  // of a library: null until PAL__ask_entry_class needs it
};
const std::list<PAL__entry_class_s>& PAL__ask_entry_classes();  // in the order of their registration
void PAL__free_entry_classes();

PAL__entry_class_s* PAL__find_entry_class(const std::string& name);  // or null
PAL__entry_class_s* PAL__ask_entry_class(const std::string& name);   // with its handler, unless that can't be made

// ---- Of an entry ----
std::string PAL__class_of(const XERCES_DOM_node* entry);
std::string PAL__recorded_class_of(const XERCES_DOM_node* entry);  // what a history entry stands for, or empty
PAL__entry_class_s* PAL__find_class_of_entry(const XERCES_DOM_node* entry);  // the entry's class, if it is known
bool PAL__is_entry_usable(const PAL__window_info_s* window, const XERCES_DOM_node* entry);

bool PAL__is_class_allowed(const PAL__entry_class_s& entry_class);  // while the user puts roles together
bool PAL__records_history(const PAL__window_info_s* window, const PAL__entry_class_s& entry_class);
