// The items of dialogs as the user sees them.
#pragma once
#include "widgetry/dialogs/mt_dialog.h"

using UI_dialogs = std::vector<std::shared_ptr<DLG_cb_data_s>>;  // within the user's reach, the front one first

// A visible item that is no component: the user sees only what those hold.
struct UI_spot {
    DLG_cb_data_s* dialog = nullptr;
    int index = 0;
    bool sensitive = true;  // it and all that holds it
    MT_item_s& item() const { return dialog->items[index]; }
};
std::vector<UI_spot> UI_find_spots(const UI_dialogs& dialogs);

std::string UI_plain(const std::string& label);  // translated, without the mark of its key
std::string UI_name_of(const MT_item_s& item);
std::string UI_value_of(const MT_item_s& item);  // numbers to the places that dialogs show
std::string UI_name_of_row(const MT_item_s& item, int row);

struct UI_choice {
    int row;
    std::string text;
    bool sensitive = true;
};
std::vector<UI_choice> UI_choices_of(const MT_item_s& item);  // those that aren't hidden
