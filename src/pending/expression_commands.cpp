/*
 * Answers the menus, commands and moves for rows of expressions and groups by logging each call
 * and changing nothing. The context menus come back null, and the functions that move or reorder
 * return 1.
 */
#include "src/pending/expression_commands.h"

#include "src/pending/pending.h"

using namespace QDS;
using ExpJq::ExpGroup;

// Passing nullptr makes the template return std::nullptr_t, which converts to the menu pointer.
TL_menu_entry_s* EXP__node_context_menu(EXP_UI_node*, TL_tree_list*, TL_cell_t) { return pending(nullptr); }
void EXP__node_menu_command(EXP_UI_node*, TL_tree_list*, TL_item_s*, int) { pending(); }
void EXP__node_default_action(EXP_UI_node*, TL_tree_list*, TL_cell_t) { pending(); }
void EXP__make_exp_up_to_date(EXP_generic*) { pending(); }

TL_menu_entry_s* EXP__group_context_menu(EXP_UI_group_node*, TL_tree_list*, TL_cell_t) { return pending(nullptr); }
void EXP__group_menu_command(EXP_UI_group_node*, TL_tree_list*, TL_item_s*, int, void*) { pending(); }
void EXP__group_node_default_action(EXP_UI_group_node*, TL_tree_list*, TL_item_s*) { pending(); }

int EXP__MoveExpToGroup(TL_item_s*, EXP_generic*, ExpGroup*, ExpGroup*) { return pending(1); }
int EXP_UI__MoveGroups(std::vector<ExpGroup*>&, ExpGroup*) { return pending(1); }
int EXP__ReorderGroups(const std::vector<ExpGroup*>&, ExpGroup*, int) { return pending(1); }
