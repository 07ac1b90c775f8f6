// The rows of tree lists, as the user sees and names them.
#pragma once
#include "userwords/items.h"
#include "userwords/screen.h"

struct TL_item_s;

struct UI_row {
    QDS::TL_tree_list* tree;
    TL_item_s* row;  // null: the header of the column
    int column = 0;
};
// The rows that are shown, each by every end of its path. A whole path comes before an end, a tree before those behind.
UI_names<UI_row> UI_name_rows(const UI_dialogs& dialogs);
UI_names<UI_row> UI_name_rows_and_headers(const UI_dialogs& dialogs);  // a row comes before a header
std::vector<std::string> UI_offer_rows(const UI_dialogs& dialogs);
std::vector<std::string> UI_offer_what_opens(const UI_dialogs& dialogs);  // rows, and entries of palettes
// As a double click does. False: the words name neither a row, nor one of its cells, nor an entry of a palette.
bool UI_open_if_named(const UI_dialogs& dialogs, const UI_words& words);

std::vector<UI_line> UI_describe_tree(QDS::TL_tree_list& tree);
void UI_popup_of_row(const UI_row& row, const UI_words& command);
