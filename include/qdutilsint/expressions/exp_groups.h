// What the user does with groups of expressions: by the menu of a group's row, and by dragging.
#pragma once
#include "qdutilsint/expressions/exp_tree.h"

// ---- The menu ----
enum EXP_group_command_t {
    EXP_new_group = 17,
    EXP_delete_groups = 19,
    EXP_rename_group = 20,
    EXP_make_group_active = 21,
    EXP_export_group = 22,
    EXP_nest_groups = 24,
    EXP_hide_groups = 26,  // this and the rest are there only with the debug flag "EXP_groups"
    EXP_show_all_groups = 27,
    EXP_create_test_groups = 28
};
// The menu stays ours, and holds until it is asked for again.
QDUTILSINT_EXPORT TL_menu_entry_s* EXP__group_context_menu(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree,
                                                           TL_cell_t cell);
// Runs the action, shows what it raises, updates the model and refills the tree.
QDUTILSINT_EXPORT void EXP__group_menu_command(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree, TL_item_s* item,
                                               int command, void* data);
QDUTILSINT_EXPORT void EXP__group_node_default_action(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree,
                                                      TL_item_s* item);

// ---- Its actions. They work on the tree's selection, and raise the code of a refusal; the caller refills the tree
// ----
QDUTILSINT_EXPORT void EXP__CreateGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);  // in a selected group
QDUTILSINT_EXPORT void EXP__DeleteGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);
QDUTILSINT_EXPORT void EXP__RenameGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);
// The group that is active already hands that back to the default group.
QDUTILSINT_EXPORT void EXP__ActiveGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);
QDUTILSINT_EXPORT void EXP__ExportGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);
QDUTILSINT_EXPORT void EXP__MoveGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);  // the menu's check mark
// Spares the active group, and those around it.
QDUTILSINT_EXPORT void EXP__MakeGroupInvisible(edit_exp_data_s* data, QDS::TL_tree_list* tree);
QDUTILSINT_EXPORT void EXP__MakeAllGroupsVisible(edit_exp_data_s* data, QDS::TL_tree_list* tree);
QDUTILSINT_EXPORT void EXP__TestGroupAction(edit_exp_data_s* data, QDS::TL_tree_list* tree);  // twelve, oddly named
QDUTILSINT_EXPORT void EXP_UI__DeleteExpGroups(std::vector<QDS::ExpJq::ExpGroup*>& groups);   // empties the vector

// ---- Dragging. These answer 0 ----
QDUTILSINT_EXPORT int EXP__MoveExpToGroup(TL_item_s* item, QDS::EXP_generic* exp, QDS::ExpJq::ExpGroup* from,
                                          QDS::ExpJq::ExpGroup* to);
// Empties the vector.
QDUTILSINT_EXPORT int EXP_UI__MoveGroups(std::vector<QDS::ExpJq::ExpGroup*>& groups, QDS::ExpJq::ExpGroup* parent);
enum { EXP_before_group = 2, EXP_after_group = 4 };
// Those of the selected groups that are beside the target get that position. The level is in its present order.
QDUTILSINT_EXPORT int EXP__ReorderGroups(const std::vector<QDS::ExpJq::ExpGroup*>& level, QDS::ExpJq::ExpGroup* target,
                                         int position);
QDUTILSINT_EXPORT bool EXP__SetReorderGroupsEnabled(bool on);  // else a drop nests; answers what it was

// ---- Single groups ----
QDUTILSINT_EXPORT QDS::ExpJq::ExpGroup* EXP_UI__GetActiveGroup(QDS::EXP_UI_app* app);  // of the dialog that is in use
QDUTILSINT_EXPORT void EXP_UI__SetActiveGroup(QDS::ExpJq::ExpGroup* group);
QDUTILSINT_EXPORT int EXP__GetGroupIndex(QDS::ExpJq::ExpGroup* group);  // among all of its part; else their number
// Appends them, from the top. Answers 0.
QDUTILSINT_EXPORT int EXP__GetGroupsFromTree(QDS::TL_tree_list* tree, std::vector<QDS::ExpJq::ExpGroup*>& groups);
QDUTILSINT_EXPORT void EXP__SetDefaultGroupName(tag_t part, QDS::UString name);

// ---- The user's mark "Expression Group" ----
QDUTILSINT_EXPORT void EXP__ensure_group_mark(int* mark, bool* mark_set);  // unless that is set and still there
QDUTILSINT_EXPORT void EXP__set_group_mark(edit_exp_data_s* data);         // a new one
