// What the user does to a tree, once the words, or the line of a macro, have been turned into rows.
#pragma once
#include <string>
#include <vector>

#include "userwords/menus.h"
#include "widgetry/trees/tl.h"

struct UI_gesture {
    std::string verb;  // as at the console
    QDS::TL_tree_list* tree = nullptr;
    std::vector<TL_item_s*> rows{};  // none: the header. Of a drop: the row that is held, then the target
    long column = 0;
    bool adds = false;   // it leaves the rest of the selection alone
    std::string text{};  // what is typed, the entry of a menu, or where a row is dropped
};
void UI_perform(const UI_gesture& gesture);      // or refuses
int UI_read_drop_site(const std::string& word);  // or refuses

// Opens the menu of a cell for as long as it is used. False: it has none.
bool UI_use_menu(QDS::TL_tree_list* tree, TL_cell_t cell, const std::function<void(const UI_menu&)>& use);
