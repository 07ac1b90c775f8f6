// The menus of the rows in a tree of expressions, and what they do.
#pragma once
#include "qdutilsint/expressions/exp_ui_node.h"

// Can be null, as it now is for each node, so test it before reading entries.
TL_menu_entry_s* EXP__node_context_menu(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_cell_t cell);
void EXP__node_menu_command(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_item_s* item, int command);
void EXP__node_default_action(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_cell_t cell);
void EXP__make_exp_up_to_date(QDS::EXP_generic* exp);

TL_menu_entry_s* EXP__group_context_menu(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree, TL_cell_t cell);
// Takes a data pointer besides the item and the command, which the node version lacks.
void EXP__group_menu_command(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree, TL_item_s* item, int command,
                             void* data);
// Gets the row's item, while the node version gets a cell.
void EXP__group_node_default_action(QDS::EXP_UI_group_node* node, QDS::TL_tree_list* tree, TL_item_s* item);

// Returns 1 for now, with exp still in its old group.
int EXP__MoveExpToGroup(TL_item_s* item, QDS::EXP_generic* exp, QDS::ExpJq::ExpGroup* from, QDS::ExpJq::ExpGroup* to);
int EXP_UI__MoveGroups(std::vector<QDS::ExpJq::ExpGroup*>& groups, QDS::ExpJq::ExpGroup* parent);
enum { EXP_before_group = 2, EXP_after_group = 4 };
// Returns 1 for now, without reading position; level is const, so it can't be reordered in place.
int EXP__ReorderGroups(const std::vector<QDS::ExpJq::ExpGroup*>& level, QDS::ExpJq::ExpGroup* target, int position);
