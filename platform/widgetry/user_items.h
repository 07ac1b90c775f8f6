// The items of dialogs, as the user names them.
#pragma once
#include "widgetry/user_names.h"

inline constexpr const char* UI_nav_labels[] = {"OK", "Apply", "Back", "Cancel"};

// A visible item that is no component: the user sees only what those hold.
struct UI_spot {
    DLG_cb_data_s* dialog = nullptr;
    int index = 0;
    bool sensitive = true;  // it and all that holds it
    MT_item_s& item() const { return dialog->items[index]; }
};
std::vector<UI_spot> UI_find_spots(const UI_dialogs& dialogs);
// Those that suit. Of one name, the front dialog's comes first, and one that can be used before one that can't.
UI_names<UI_spot> UI_name_items(const UI_dialogs& dialogs, bool (*suits)(const MT_item_s&), const std::string& kind);
void UI_need_sensitive(const UI_spot& spot);  // or refuses

std::string UI_plain(const std::string& label);  // translated, without the mark of its key
std::string UI_name_of(const MT_item_s& item);

struct UI_choice {
    int row;
    std::string text;
    bool sensitive = true;
};
std::vector<UI_choice> UI_choices_of(const MT_item_s& item);  // those that aren't hidden
