// The "Expressions" dialog. The library keeps its record and its items in step; here are the items themselves, and what
// their callbacks do to the part.
#pragma once
#include "qdutilsint/expressions/exp_dlog_ui.h"

enum {  // its items, beside those of EXP_dialog_item_t
    expressions_module_only = 6,
    expressions_regular = 7,
    expressions_object = 8,
    expressions_tree = 9,
    expressions_import = 41,
    expressions_export = 42,
    expressions_item_count
};

void register_expressions_dialog();  // the session does it at its start

// What a button or a menu beside the formula does. One that has no tool is not shown.
//   static const ExpressionTool tool{EXP_item_refresh, [](edit_exp_data_s* data) { ... }};
struct ExpressionTool {
    ExpressionTool(int item, std::function<void(edit_exp_data_s*)> run);
};

// ---- listing.cpp ----
void list_kind_chosen(edit_exp_data_s* data);
void filter_entered(edit_exp_data_s* data);
void object_picked(edit_exp_data_s* data, tag_t object);
void group_display_toggled(edit_exp_data_s* data);

// ---- editing.cpp ----
QDS::Part::Unit::TypeRef ask_chosen_unit(const edit_exp_data_s* data);
void field_edited(edit_exp_data_s* data);
// Locks, comments and deletions wait for the next update. False: that has refused them, and they are taken back.
bool catch_up(edit_exp_data_s* data);
// These change all or nothing, and update the model. False: the user has been told why not.
bool change_in_dialog(edit_exp_data_s* data, const std::function<int()>& change);  // which answers 0 or a code
bool accept_fields(edit_exp_data_s* data);
bool edit_cell(edit_exp_data_s* data, QDS::EXP_generic* expression, long column, const std::string& text);
bool may_edit_cell(const edit_exp_data_s* data, const QDS::EXP_generic* expression, long column);
