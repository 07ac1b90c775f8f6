// The functions by which the files of this folder call each other.
#pragma once
#include "corebase/sm.h"
#include "qdutilsint/expressions/exp_commands.h"
#include "qdutilsint/expressions/exp_dlog_ui.h"
#include "qdutilsint/expressions/exp_filter.h"
#include "qdutilsint/expressions/exp_groups.h"
#include "qdutilsint/expressions/exp_tree.h"
#include "qdutilsint/expressions/exp_ui_services.h"

// ---- The items of a dialog, which may be null ----
inline void EXP__read_item(DLG_cb_data_s* dialog, int item) {  // into the record
    if (dialog) mtAskItemValue(dialog, item, nullptr);
}
inline void EXP__show_item(DLG_cb_data_s* dialog, int item) {  // from the record
    if (dialog) mtSetItemValue(dialog, item, nullptr);
}
inline void EXP__enable_items(DLG_cb_data_s* dialog, std::initializer_list<int> items, bool sensitive) {
    if (!dialog) return;
    for (const int item : items) mtChangeItemSensitivity(dialog, item, sensitive);
}

// ---- Rows ----
template <class Node = QDS::EXP_UI_node> Node* EXP__node_of(TL_item_s* item) {  // null for a row of another kind
    if (!item || item == TL_root) return nullptr;
    QDS::TL_tree_list* tree = QDS::TL_tree_list::GetTreeOfItem(item);
    return tree ? dynamic_cast<Node*>(tree->GetNodeOfItem(item)) : nullptr;
}
inline QDS::EXP_UI_app* EXP__app_of(QDS::TL_tree_list* tree) {
    return dynamic_cast<QDS::EXP_UI_app*>(tree->GetTreeOwner());
}
std::vector<TL_item_s*> EXP__ask_selected_exp_items(QDS::TL_tree_list* tree);                 // without those of groups
std::vector<TL_item_s*> EXP__ask_command_items(QDS::TL_tree_list* tree, TL_item_s* clicked);  // those, or it alone
bool EXP__may_lock_formula(QDS::EXP_UI_node* node);
bool EXP__may_lock_update(const QDS::EXP_generic* exp);
bool EXP__is_out_of_date(const QDS::EXP_generic* exp);  // and may be updated
bool EXP__may_delete_all(const std::vector<TL_item_s*>& items);
void EXP__node_selected(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_cell_t cell, bool selected);
void EXP__follow_gesture(QDS::EXP_UI_app* app, int event);              // its tree's news of the selection
void EXP__select_dragged(QDS::TL_tree_list* tree, TL_item_s* dragged);  // alone, unless it is among the selected
void EXP__refresh_after_drop(edit_exp_data_s* data);

// The expression's name, or the substitute for EXP_this_param.
QDS::UString EXP__display_name_of_exp(const QDS::EXP_generic* exp, const QDS::UString& substitute);

// Takes the latest filter from the history that can still be used, if there is one.
void EXP__pop_previous_filter(edit_exp_data_s* data, bool discard_objects);

// For a caller who frees the array.
template <class T> void EXP__hand_over(const std::vector<T>& values, int* count, T** array) {
    *count = static_cast<int>(values.size());
    *array = SM_alloc_array<T>(values.size());
    std::ranges::copy(values, *array);
}
