/*
 * Finds the object behind a row, orders rows and runs two exports. Both row functions go through
 * the row's node, and a dynamic_cast decides what it can tell: a row without a NAV_shared_node has
 * no object and is sorted by its text. The menu and the function that runs its commands are tied
 * only by first_command, so a caller must pass the same number to both.
 */
#include "dbw_trees.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dbw_rules.h"
#include "qdutilsint/nav/nav.h"

using namespace QDS;

constexpr const char* source = "dbw_dbw_definitions";

OM::Object* DBW__ask_object_of_item(TL_tree_list* tree, TL_item_s* item) {
    auto* node = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(item));
    return node ? node->AskObject() : nullptr;
}

int DBW__compare_nodes(TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    auto* node = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(first));
    auto* other = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(second));
    // A folder's place depends on its own kind alone, -1 for the children and 1 for the other.
    // That makes sense only against the other folder, hence the check.
    if (auto* folder = dynamic_cast<DBW_folder_node*>(node)) {
        ERROR_check(dynamic_cast<DBW_folder_node*>(other), source, "the second node is a folder too");
        return folder->IsChildrenFolder() ? -1 : 1;
    }
    const int order = node && other ? node->Compare(other) : NAV_SORT_EQUAL;
    if (order == NAV_SORT_LESS || order == NAV_SORT_MORE) return order;
    if (order == NAV_SORT_EQUAL)
        return STR_collate(tree->GetCellText(first, column), tree->GetCellText(second, column));
    ERROR_check(order == NAV_DONOT_SORT, source,
                "(sort_value == NAV_SORT_LESS) || (sort_value == NAV_SORT_MORE) || (sort_value == NAV_DONOT_SORT) || "
                "(sort_value == NAV_SORT_EQUAL)");
    return 0;
}

TL_menu_entry_s* DBW__make_export_menu(int first_command) {
    const TL_menu_entry_s menu[] = {
        {.kind = TL_menu_command, .command = first_command, .label = "Export to Browser"},
        {.kind = TL_menu_command, .command = first_command + 1, .label = "Export to Spreadsheet"},
        {.kind = TL_menu_end}};
    return QDTL_load_and_translate_menu(menu);
}

// False leaves the command to the caller. With first_command 100, 100 exports to the browser, 101
// to the spreadsheet, and 102 is answered with false.
bool DBW__run_export_command(TL_tree_list* tree, int command, int first_command, const char* title) {
    if (command == first_command)
        NAV_output_html(tree, nat110(title));
    else if (command == first_command + 1)
        NAV_output_spreadsheet(tree, nat110(title));
    else
        return false;
    return true;
}
