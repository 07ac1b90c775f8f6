/*
 * Prints a tree as test data: the shown columns if column validation is on, then either all rows
 * or just the selected ones. PrintTestData reads both settings at each call and wraps the output
 * in one test object, inside which PrintNodeData has each node print itself.
 */
#include "qdutilsint/diagnostics/UI_LegacyNavigatorValidatorUtils.h"

#include "corebase/scope.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/nav_node.h"
#include "scriptrec/test_objects.h"
#include "widgetry/trees/selective_validation.h"
#include "widgetry/windows/frame.h"

using namespace QDS;
using UI::LegacyNavigatorValidatorUtils;

static void print_columns(UI::ITreeColumnHandler* columns, const TL_tree_list& tree) {
    JAM_test_print_struct_start("ColumnSettings", 1);
    int shown = 0;
    for (int column = 0; column < tree.GetColumnCount(); ++column) {
        TL_column_data_t data{.mask = TL_column_shown};
        if (!tree.GetColumnData(column, &data) || !data.shown) continue;
        // The text is released with SM_free, and a null one is printed as an empty string. The
        // numbers count shown columns only: if columns 0 and 2 are shown, they become Column1 and
        // Column2.
        const std::unique_ptr<char, decltype(&SM_free)> text(columns->AskStringOfColumn(column), SM_free);
        JAM_test_print_param_string(text ? text.get() : "", ("Column" + std::to_string(++shown)).c_str(), 2);
    }
    JAM_test_print_struct_end("ColumnSettings", 1);
}

void LegacyNavigatorValidatorUtils::PrintTestData(const char* name, ITreeColumnHandler* columns, TL_tree_list* tree) {
    if (!columns || !tree) return;
    MT_set_working_indicator(true);
    // Switches the indicator off however the function is left, also when a node throws while
    // printing.
    const AtEnd done([] { MT_set_working_indicator(false); });
    const JAM_test_object validator("NavigatorValidator", name);
    bool with_columns = false, selected_only = false;
    GetColumnValidation(&with_columns);
    GetSelectiveNodeValidation(&selected_only);
    if (with_columns) print_columns(columns, *tree);
    int index = 0;
    for (TL_item_s* item : selected_only ? tree->GetSelectedItems() : tree->GetAllItems())
        PrintNodeData(tree, item, ++index);
}

void LegacyNavigatorValidatorUtils::PrintNodeData(TL_tree_list* tree, TL_item_s* item, int index) {
    auto* node = tree && item ? dynamic_cast<NAV_node*>(tree->GetNodeOfItem(item)) : nullptr;
    // Such a row prints nothing but has used up its number: if it is the second of three,
    // NavigatorNode1 and NavigatorNode3 appear.
    if (!node) return;
    const JAM_test_object printed("NavigatorNode", "NavigatorNode" + std::to_string(index));
    node->PrintTestData(tree, item);
}
