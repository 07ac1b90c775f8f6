// What the expressions dialog does with its record and its items. The dialog itself is its owner's, who binds the
// items of EXP_dialog_item_t to the record and calls these functions. While a record has no dialog, items are left
// alone.
#pragma once
#include "qdutilsint/expressions/edit_exp_data.h"
#include "qdutilsint/expressions/exp_settings.h"
#include "qdutilsint/text_fields/text_fields.h"

struct TL_item_s;
namespace QDS::Gateway {
struct AttributePropertiesDialogData;
}

// ---- What all records share ----
struct EXP_field_s {  // the name or the formula
    TEXT_s text;
    DLOG_string_data_t value{.text = &text};  // for its item, a DLOG_STRING_ITI
    std::string copied;                       // what the record was given last
};
struct EXP_previous_filter_s {
    EXP_list_kind_t list_kind = EXP_list_user_defined;
    std::string value{};
    tag_t object = NULL_TAG;
    bool operator==(const EXP_previous_filter_s&) const = default;
};
struct EXP_dialog_state_s {
    struct {
        EXP_filters_t names, values, formulas, strings, comments, objects;  // the latest first
    } recent;
    EXP_previous_filter_s listed;                // the filter of the last refill
    std::vector<EXP_previous_filter_s> history;  // the owner adds each filter that the user leaves
    int type_index = 0;                          // the user's last choices for the filters that offer some;
    std::string feature_type, navigator_filter;  // the owner notes them
    std::optional<int> users_show_locked;        // while a kind of list has switched it on
    EXP_field_s name, formula;
    QDS::Part::Unit::MeasureRefVector measures;  // see EXP__ask_dialog_measures
    QDS::Part::Unit::TypeRefVector units;        // the rows of the unit menu; none for no measure
    bool list_needs_refresh = false;             // after the next update
};
QDUTILSINT_EXPORT EXP_dialog_state_s& EXP__ask_dialog_state();
QDUTILSINT_EXPORT edit_exp_data_s* EXP__ask_dialog_data();  // the record that the rows' commands work on

// ---- Opening and closing ----
QDUTILSINT_EXPORT void EXP_cre_dl_exp();
// See EXP_MGR_invoke_expression_edit.
QDUTILSINT_EXPORT void EXP_cre_exp_from_param(int kind, QDS::Part::Unit::MeasureRef measure, int* response,
                                              QDS::UString name, QDS::UString formula, bool allow_measure, int caller,
                                              QDS::EXP_generic** exp);
QDUTILSINT_EXPORT void EXP_cre_exp_from_param(int kind, QDS::Part::Unit::MeasureRef measure, int* response,
                                              const char* name, const char* formula, bool allow_measure, int caller,
                                              QDS::EXP_generic** exp);
QDUTILSINT_EXPORT void EXP__init_drafting_record(edit_exp_data_s* data);  // of a new record
QDUTILSINT_EXPORT void EXP__follow_work_part();  // the dialog lists each new work part, until it is closed
QDUTILSINT_EXPORT void EXP__on_work_part_changed(DLG_cb_data_s*, int, edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__close_dialog(edit_exp_data_s* data);
QDUTILSINT_EXPORT bool EXP__ask_in_formula_editor();
// The dialog steps aside for another one, and comes back. 0: it is not up.
QDUTILSINT_EXPORT int EXP__set_dialog_vis_if_up();
QDUTILSINT_EXPORT void EXP__clear_dialog_vis();

// The command that takes the place of the usual one for choosing an attribute; empty for none.
QDUTILSINT_EXPORT void EXP_OverrideAttributeDialog(const char* name);
QDUTILSINT_EXPORT QDS::UString EXP_GetOverrideAttributeDialog();
// By that command, or the usual one. False: the user has chosen none.
QDUTILSINT_EXPORT bool EXP__choose_attribute(QDS::Gateway::AttributePropertiesDialogData* data);

// ---- Updating ----
QDUTILSINT_EXPORT bool EXP_is_update_delayed();  // tells those who wait for the update that one is due
// 0, or the code of a failure, which the user has seen. What was changed since the mark is then undone: since the
// record's, unless there is none or the update is to have its own.
QDUTILSINT_EXPORT int EXP__update_expression_data(edit_exp_data_s* data, bool own_mark);

// ---- The list ----
QDUTILSINT_EXPORT void EXP__regen_exp_list(edit_exp_data_s* data, bool keep_selection);
QDUTILSINT_EXPORT void EXP__RegenExpList(bool keep_selection);      // of the tree that is in use
QDUTILSINT_EXPORT void EXP__refresh_dialog(edit_exp_data_s* data);  // for another work part

// ---- The filter ----
QDUTILSINT_EXPORT void EXP__refresh_filter_field(edit_exp_data_s* data);  // for its kind of list
QDUTILSINT_EXPORT void EXP__set_filter_field(edit_exp_data_s* data, const EXP_filters_t& values);
// A wrong regular expression gets its message, and leaves the former pattern in force.
QDUTILSINT_EXPORT void EXP__set_filter_text(edit_exp_data_s* data, const QDS::UString& text, DLG_cb_data_s* dialog);
QDUTILSINT_EXPORT void EXP__add_recent_filter(DLG_cb_data_s* dialog, const QDS::UString& text, edit_exp_data_s* data);
QDUTILSINT_EXPORT bool EXP__has_previous_filter();
QDUTILSINT_EXPORT void EXP__previous_filter(edit_exp_data_s* data);
// What the filter's value stands for; -1 for nothing.
QDUTILSINT_EXPORT int EXP__get_filter_exp_type_index(const edit_exp_data_s* data);
QDUTILSINT_EXPORT int EXP__get_filter_pnav_filter_index(const edit_exp_data_s* data);
QDUTILSINT_EXPORT QDS::UString EXP__get_filter_feat_type_name(const edit_exp_data_s* data);

// ---- The name and the formula ----
QDUTILSINT_EXPORT void EXP__read_fields(edit_exp_data_s* data);  // and works out its input_state
QDUTILSINT_EXPORT void EXP__set_fields(edit_exp_data_s* data, const std::string& name, const std::string& formula);
// Where the cursor is. A formula that would get too long stays as it is, with a message.
QDUTILSINT_EXPORT void EXP__insert_into_formula(edit_exp_data_s* data, const std::string& text);
// One that is too long may be changed, but not grow.
QDUTILSINT_EXPORT void EXP__replace_formula(edit_exp_data_s* data, const std::string& text);
QDUTILSINT_EXPORT void EXP__enter_edited_state(edit_exp_data_s* data);
// By its name, so that it is found while the tree doesn't list it. Null while the fields are for a new one.
QDUTILSINT_EXPORT QDS::EXP_generic* EXP__find_loaded_exp(const edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__select_exp(TL_item_s* item, int node_index, edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__load_selected_exp(const QDS::UString& name, const QDS::UString& formula, int node_index,
                                              TL_item_s* item, edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__clear_name_and_formula(edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__reset_edit_state(edit_exp_data_s* data);  // no expression is loaded any more
QDUTILSINT_EXPORT void EXP__reset_fields(edit_exp_data_s* data);      // all items are ready for a new expression
QDUTILSINT_EXPORT bool EXP__is_default_formula(const QDS::UString& formula);  // none, or what a new one begins with

// ---- Type, measure and unit ----
// No measure first, then length, then the others by name. The caller frees each name, and the array.
QDUTILSINT_EXPORT void EXP__fill_sorted_measure_list(int* count, QDS::Part::Unit::MeasureRefVector* measures,
                                                     char*** names);
QDUTILSINT_EXPORT const QDS::Part::Unit::MeasureRefVector& EXP__ask_dialog_measures();  // the rows of its menu
QDUTILSINT_EXPORT void EXP__set_value_type(DLG_cb_data_s* dialog, edit_exp_data_s* data, int value_type);
// A negative index asks for the work part's default unit.
QDUTILSINT_EXPORT void EXP__set_unit_menu(QDS::Part::Unit::MeasureRef measure, int unit_index, edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__load_units_of_exp(QDS::EXP_generic* exp, edit_exp_data_s* data);
