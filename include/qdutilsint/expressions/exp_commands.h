// The menu of an expression's row in the expressions dialog, and what its entries and the dialog's buttons do.
// A command works on the selected expressions; a row that is not among them counts alone.
#pragma once
#include "qdutilsint/expressions/edit_exp_data.h"
#include "qdutilsint/expressions/exp_ui_node.h"

enum EXP_node_command_t {  // up to the last but two, also the places in the menu
    EXP_insert_name = 0,
    EXP_insert_formula = 1,
    EXP_insert_x = 2,
    EXP_insert_y = 3,
    EXP_insert_z = 4,
    EXP_delete = 6,
    EXP_toggle_override_lock = 7,
    EXP_edit_comment = 8,
    EXP_list_references = 9,
    EXP_add_check = 10,  // leads to the last two
    EXP_lock_formula = 12,
    EXP_unlock_formula = 13,
    EXP_lock_update = 14,
    EXP_unlock_update = 15,
    EXP_make_up_to_date = 17,
    EXP_create_single_interpart = 19,
    EXP_create_requirement = 20,
    EXP_choose_requirement = 21
};

// The menu stays ours, and holds until it is asked for again.
QDUTILSINT_EXPORT TL_menu_entry_s* EXP__node_context_menu(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree,
                                                          TL_cell_t cell);
QDUTILSINT_EXPORT void EXP__node_menu_command(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_item_s* item,
                                              int command);
QDUTILSINT_EXPORT void EXP__node_default_action(QDS::EXP_UI_node* node, QDS::TL_tree_list* tree, TL_cell_t cell);

// Of those that are in use, the references are listed instead.
QDUTILSINT_EXPORT void EXP__delete_selected_exps(edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__make_exp_up_to_date(QDS::EXP_generic* exp);    // unless it is, or its update is locked
QDUTILSINT_EXPORT void EXP__interpart_step_dialog(edit_exp_data_s* data);  // does what its interpart_step says
// Puts a check on the first selected expression: for a new requirement, or for one that the part has.
QDUTILSINT_EXPORT void EXP__requirement_step_dialog(edit_exp_data_s* data, bool existing);

// Renames the expression, with a line in the journal. 0, or a code of modelstore/exp_errors.h.
QDUTILSINT_EXPORT int EXP__journal_collection_edit(tag_t part, tag_t exp, const std::string& text);
