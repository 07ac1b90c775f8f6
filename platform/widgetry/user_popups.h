// Popup menus, of rows and of items, as the user sees them and chooses in them.
#pragma once
#include "widgetry/user_items.h"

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
std::string UI_advise_on_locked(const UI_spot& field);  // how its menu unlocks it, as a further sentence; or nothing
void UI_choose_in(const UI_menu& menu, const UI_words& command);  // or look at it, without a command
// For Tab: the entries in the menu of what the words begin with, each behind that name. Only this one menu is opened.
std::vector<std::string> UI_offer_entries(const UI_dialogs& dialogs, const UI_words& words);

// At file level, it brings the menus of the graphics window. Its function answers false when the words name nothing
// there that may have one.
struct UI_popup_of_graphics {
    explicit UI_popup_of_graphics(bool (*popup)(const UI_words& words));
};
