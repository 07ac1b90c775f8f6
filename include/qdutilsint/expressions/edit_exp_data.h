// The state of one expressions dialog: what it lists, what stands in its fields, and its pending undo mark.
#pragma once
#include <array>
#include <optional>

#include "corebase/callback_registration.h"
#include "corebase/text.h"
#include "modelstore/exp.h"
#include "toolshelf/rexp.h"
#include "widgetry/selection/sel_list.h"

struct DLG_cb_data_s;

enum EXP_list_kind_t {  // in the order of EXP_get_filter_labels
    EXP_list_user_defined,
    EXP_list_named,
    EXP_list_by_name,
    EXP_list_by_value,
    EXP_list_by_formula,
    EXP_list_by_string,
    EXP_list_by_comment,
    EXP_list_by_type,
    EXP_list_by_feature_type,
    EXP_list_by_navigator_filter,
    EXP_list_unused,
    EXP_list_object_parameters,
    EXP_list_measurements,
    EXP_list_attributes,
    EXP_list_interpart,
    EXP_list_current_feature,
    EXP_list_checked,
    EXP_list_all,
    EXP_list_kind_count
};

enum EXP_dialog_item_t {  // the numbers that the dialog's owner gives its items
    EXP_item_list_kind = 1,
    EXP_item_filter = 2,
    EXP_item_show_groups = 3,
    EXP_item_active_group_only = 4,
    EXP_item_show_locked = 5,
    EXP_item_value_type = 15,
    EXP_item_measure = 16,
    EXP_item_unit = 17,
    EXP_item_name = 23,
    EXP_item_formula = 24,
    EXP_item_accept = 25,
    EXP_item_reject = 26,
    EXP_item_extended_text = 27,
    EXP_item_functions = 32,
    EXP_item_measurement = 33,
    EXP_item_attribute = 34,
    EXP_item_interpart = 35,
    EXP_item_open_parts = 36,
    EXP_item_check = 37,
    EXP_item_refresh = 38,
    EXP_item_delete = 40
};

enum EXP_input_state_t { EXP_input_empty, EXP_input_edited, EXP_input_loaded };  // of the name and formula fields

enum EXP_dialog_mode_t {  // what the dialog was opened for
    EXP_mode_standalone = 0,
    EXP_mode_parameter = 1,        // the formula of a caller's parameter
    EXP_mode_named_parameter = 2,  // the same, and its name
    EXP_mode_create = 3,           // one new expression for a caller
    EXP_mode_choose = 4            // the caller wants one chosen; the model is not updated
};

enum EXP_interpart_step_t { EXP_step_create_link, EXP_step_interpart_command, EXP_step_edit_link };

constexpr int EXP_no_index = -1;
constexpr std::size_t EXP_text_characters = 1156;     // of a name and its formula, once something is inserted
constexpr const char* EXP_this_param = "this_param";  // stands for a caller's parameter while it is edited

struct EXP_overridden_s {
    tag_t expression = NULL_TAG;
    std::string formula;  // its own
    QDS::Formula::PlainUnits plain_units{};
};

struct edit_exp_data_s {
    // ---- The list ----
    tag_t part = NULL_TAG;
    tag_t other_part = NULL_TAG;          // listed in place of the part; see EXP__ask_record_part
    std::vector<QDS::EXP_generic*> exps;  // as of the last refill
    int num_listed = 0;                   // those, and the caller's parameter where it was added
    EXP_sort_t sort_type = EXP_by_name;   // of the list and of exports
    bool list_all_generic = false;        // else numbers only
    bool regen_suppressed = false;        // requests to refill are ignored

    // ---- The filter ----
    EXP_list_kind_t list_kind = EXP_list_user_defined;
    std::string filter_value;                               // what the filter field shows
    std::string filter_text;                                // what is matched; "*" where the kind takes no value
    bool plain_filter = false;                              // with "*" and "?"; else a regular expression
    std::optional<REXP_compiled_pattern_s> filter_pattern;  // of that; none lets everything pass
    int show_locked = 0;                                    // expressions with a locked formula are listed
    int active_module_only = 0;                             // only those of the active part module
    tag_t selected_object = NULL_TAG;                       // the object whose parameters are listed
    SEL_list_s highlight;                                   // of the selected object, while there is one

    // ---- Groups ----
    int group_display = 0;                     // 1: groups are folders of the tree
    int hide_inactive_groups = 0;              // 1: only the active one is shown
    bool group_reorder = false;                // dragging a group reorders; else it nests
    bool reordering = false;                   // that is going on
    std::vector<QDS::UString> expansion_data;  // the names of the open folders

    // ---- The fields ----
    EXP_input_state_t input_state = EXP_input_empty;
    int selected_index = 0;               // the node index of the loaded expression, or EXP_no_index
    std::string name, formula;            // what the fields hold
    std::string cur_name, cur_formula;    // of the loaded expression; the formula also takes references to be inserted
    std::string orig_name, orig_formula;  // the same when it was loaded, to tell edits
    int value_type = 0;                   // an EXP_generic::Type
    int measure_index = 0;                // in the dialog's list of measures, whose first is none
    int unit_index = 0;                   // among the units of that measure; -1 asks for the default one
    int measurement_type = 0;             // of a measurement expression
    std::vector<tag_t> new_measures;      // made for the formula in the field; Reject deletes them
    int object_attribute = 0;             // the loaded attribute expression is an object's, not the part's

    // ---- The caller ----
    EXP_dialog_mode_t mode = EXP_mode_standalone;
    std::string param_name;          // of its parameter, which is listed whatever the filter says
    bool this_param_mode = false;    // the parameter is EXP_this_param in the part
    bool allow_measurement = false;  // it may become a measurement

    // ---- References to other parts ----
    EXP_interpart_step_t interpart_step = EXP_step_create_link;
    bool interpart_flag = false;              // cleared when that step ends
    std::string interpart_name;               // of the interpart expression that is edited
    int override_in_component = 0;            // 1: the reference was made as an override
    QDS::EXP_generic* link_object = nullptr;  // what was overridden, until the fields have taken its units
    EXP_overridden_s overridden;              // the same until the fields are done with; Reject gives its formula back

    // ---- Changes ----
    bool undo_mark_set = false;               // the pending changes have a mark:
    int undo_mark = 0;                        // this one
    bool updating = false;                    // EXP__update_expression_data is running
    QDS::EXP_generic* last_object = nullptr;  // the one made last; null again when the dialog deletes it
    bool deleted_any = false;

    // ---- The dialog ----
    DLG_cb_data_s* dialog = nullptr;  // null while it is closed
    bool dialog_up = false;
    bool requirement_dialog_up = false;
    void (*end_fn)(DLG_cb_data_s*, int response, edit_exp_data_s*) = nullptr;  // refills for another work part
    std::array<CALLBACK_registration, 3> callbacks;                            // removed when it closes
    // Typing into the cells of the tree, where the owner offers it. The second is false for a text that it refuses.
    std::function<bool(QDS::EXP_generic*, long column)> may_edit_cell;
    std::function<bool(QDS::EXP_generic*, long column, const std::string& text)> edit_cell;
};

inline tag_t EXP__ask_record_part(const edit_exp_data_s* data) {
    return data->other_part ? data->other_part : data->part;
}
// The dialog makes or edits one expression, and its caller updates the model.
inline bool EXP__is_for_one_expression(const edit_exp_data_s* data) {
    return data->mode == EXP_mode_parameter || data->mode == EXP_mode_create;
}
