// Popup menus as the user sees them and chooses in them.
#pragma once
#include "userwords/words.h"
#include "widgetry/dialogs/ui_items.h"

struct DYN_POP_manager_list_s;
struct TL_menu_entry_s;

struct UI_menu_entry {
    std::string label;  // empty: a separator
    bool checked, sensitive;
    std::vector<UI_menu_entry> cascade{};
    std::function<void()> choose{};
};
using UI_menu = std::vector<UI_menu_entry>;

UI_menu UI_read_menu(const TL_menu_entry_s* menu, const std::function<void(const TL_menu_entry_s&)>& choose);
UI_menu UI_read_menu(const DYN_POP_manager_list_s& menu);
void UI_choose_in(const UI_menu& menu, const UI_words& command);  // or look at it, without a command

bool UI_has_menu(const MT_item_s& item);
std::string UI_advise_on_locked(const UI_spot& field);  // how its menu unlocks it, as a further sentence; or nothing
