// A menu of analyses that the user may run on the result of a command, as often as he likes, before he goes on. The
// table of its actions is the session's, empty at first; it holds up to UI_APPLY_MAX_TABLE_ENTRIES.
#pragma once
#include "qdutilsint/export.h"

constexpr int UI_APPLY_MAX_TABLE_ENTRIES = 20;

struct UI_APPLY_action_table_s {
    const char* name;          // the button's label; cut to 399 bytes
    void* (*function)(void*);  // gets the menu's argument
};

QDUTILSINT_EXPORT void UI_APPLY_use_default_table();  // "Interference", "Examine Geometry", "Deviation"
QDUTILSINT_EXPORT void UI_APPLY_append_entries(int count, const UI_APPLY_action_table_s* entries);
QDUTILSINT_EXPORT void UI_APPLY_remove_entries(int count, const UI_APPLY_action_table_s* entries);  // by their names
QDUTILSINT_EXPORT int UI_APPLY_ask_entry(UI_APPLY_action_table_s entry);  // the index of its name, or -1

// Which actions are available: 1 or 0 for each. The caller frees the array.
QDUTILSINT_EXPORT void UI_APPLY_ask_sens_entries(int* count, int** flags);
QDUTILSINT_EXPORT void UI_APPLY_set_sens_entries(int count, const int* flags);  // of the first ones

QDUTILSINT_EXPORT const char* UI_APPLY_get_nth_table_entry();  // the one chosen last; null: none, or it is gone
QDUTILSINT_EXPORT int UI_APPLY_confirm_menu(void* argument);   // MT_OK, MT_BACK or MT_CANCEL
