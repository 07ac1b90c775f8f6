// The verb for popup menus, of rows and of items.
#pragma once
#include "userwords/user.h"

// For Tab: the entries in the menu of what the words begin with, each behind that name. Only this one menu is opened.
std::vector<std::string> UI_offer_entries(const UI_dialogs& dialogs, const UI_words& words);

// At file level, it brings the menus of the graphics window. Its function answers false when the words name nothing
// there that may have one.
struct UI_popup_of_graphics {
    explicit UI_popup_of_graphics(bool (*popup)(const UI_words& words));
};
