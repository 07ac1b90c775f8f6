// The fields of the expressions dialog follow the selection in its tree.
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "src/expressions/exp_private.h"

using namespace QDS;

std::vector<TL_item_s*> EXP__ask_selected_exp_items(TL_tree_list* tree) {
    std::vector<TL_item_s*> items = tree->GetSelectedItems();
    std::erase_if(items, [](TL_item_s* item) { return !EXP__ask_exp_of_item(item); });
    return items;
}

bool EXP__may_delete_all(const std::vector<TL_item_s*>& items) {
    return std::ranges::all_of(items, [](TL_item_s* item) {
        EXP_UI_node* node = EXP__node_of(item);
        const EXP_generic* exp = node->AskExp();
        return node->AskIsEditableExpr() && !node->AskIsTheFeatureParam() &&
               (EXP_is_deletable(exp) || EXP_jq_is_attribute_exp(exp) || EXP_jq_is_interpart_exp(exp));
    });
}

static bool may_load(EXP_UI_node* node, const edit_exp_data_s* data) {
    return node->AskExp() && node->AskIsEditableExpr() && data->input_state != EXP_input_edited &&
           !(EXP__is_for_one_expression(data) && EXP_jq_is_measure_exp(node->AskExp()));
}

static void follow_selection(TL_tree_list* tree, edit_exp_data_s* data, bool lets_loaded_go) {
    const std::vector<TL_item_s*> items = EXP__ask_selected_exp_items(tree);
    if (items.size() == 1) return EXP__select_exp(items.front(), EXP__ask_node_index_of_item(items.front()), data);
    if (items.empty() && lets_loaded_go) EXP__reset_fields(data);
    EXP__enable_items(data->dialog, {EXP_item_delete}, !items.empty() && EXP__may_delete_all(items));
}

// A gesture tells of its rows one by one. The fields follow the first and the end only, since that walks the selection.
void EXP__follow_gesture(EXP_UI_app* app, int event) {
    edit_exp_data_s* data = EXP__ask_dialog_data();
    const bool is_behind = event != TL_selection_changing && app->rows.of_gesture > 1;
    app->rows.of_gesture = event == TL_selection_changed ? std::nullopt : std::optional(0);
    if (is_behind) follow_selection(app->AskTree(), data, data->input_state == EXP_input_loaded);
}

void EXP__node_selected(EXP_UI_node* node, TL_tree_list* tree, TL_cell_t cell, bool selected) {
    edit_exp_data_s* data = EXP__ask_dialog_data();
    if (!data->dialog_up) return;
    EXP__read_fields(data);
    if (cell.column == EXP_column_up_to_date && data->input_state != EXP_input_edited &&
        !EXP__is_for_one_expression(data))
        return EXP__make_exp_up_to_date(node->AskExp());
    if (selected && !may_load(node, data)) return tree->SetItemState(cell.item, TL_selected, 0);
    if (std::optional<int>& rows = EXP__app_of(tree)->rows.of_gesture; rows && ++*rows > 1) return;
    follow_selection(tree, data, node->AskNodeIndex() == data->selected_index);
}
