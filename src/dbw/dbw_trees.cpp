#include "dbw_trees.h"

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "qdutilsint/nav/nav.h"
#include "qdutilsint/nav/nav_shared_node.h"

using namespace QDS;

int DBW__compare_nodes(TL_tree_list* tree, long column, TL_item_s* first, TL_item_s* second) {
    auto* node = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(first));
    auto* other = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(second));
    const int order = node && other ? node->Compare(other) : NAV_SORT_EQUAL;
    if (order == NAV_DONOT_SORT) return 0;
    if (order != NAV_SORT_EQUAL) return order;
    return STR_collate(tree->GetCellText(first, column), tree->GetCellText(second, column));
}

TL_menu_entry_s* DBW__make_export_menu(int first_command) {
    const TL_menu_entry_s menu[] = {
        {.kind = TL_menu_command, .command = first_command, .label = "Export to Browser"},
        {.kind = TL_menu_command, .command = first_command + 1, .label = "Export to Spreadsheet"},
        {.kind = TL_menu_end}};
    return QDTL_load_and_translate_menu(menu);
}

bool DBW__run_export_command(TL_tree_list* tree, int command, int first_command, const char* title) {
    if (command == first_command)
        NAV_output_html(tree, nat110(title));
    else if (command == first_command + 1)
        NAV_output_spreadsheet(tree, nat110(title));
    else
        return false;
    return true;
}
