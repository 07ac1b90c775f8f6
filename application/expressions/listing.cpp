// The user changes what the "Expressions" dialog lists.
#include "application/expressions/expressions_dialog.h"
#include "qdutilsint/expressions/exp_tree.h"

static void list_anew(edit_exp_data_s* data) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    // This has to be a copy, since making the list anew changes the state it is taken from.
    // Entering the same filter twice adds no second step to the history.
    const EXP_previous_filter_s left = state.listed;
    EXP__regen_exp_list(data, true);
    if (state.listed != left) state.history.push_back(left);
}

void list_kind_chosen(edit_exp_data_s* data) {
    // An object picked earlier has no part in the new kind of list, so its highlight and its tag
    // go before the list is made.
    SEL_free_list(&data->highlight);
    data->selected_object = NULL_TAG;
    EXP__refresh_filter_field(data);
    list_anew(data);
}

void object_picked(edit_exp_data_s* data, tag_t object) {
    // The former highlight goes first, so that only the object picked last is highlighted.
    SEL_free_list(&data->highlight);
    SEL_add_tag_to_list(&data->highlight, object);
    SEL_highlight_list(&data->highlight);
    data->selected_object = object;
    data->list_kind = EXP_list_object_parameters;
    mtSetItemValue(data->dialog, EXP_item_list_kind, nullptr);
    EXP__refresh_filter_field(data);
    list_anew(data);
}

static bool is_pattern(const edit_exp_data_s* data, const std::string& text) {
    // A lone star and an empty text pass before the compiler sees them, and a plain filter is not
    // compiled at all.
    return data->plain_filter || text.empty() || text == "*" || REXP_compile(text);
}

// The kinds with a fixed choice keep it in the dialog's state. The others take text, which has to
// be a usable pattern before it reaches the list.
void filter_entered(edit_exp_data_s* data) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    if (data->list_kind == EXP_list_by_type) {
        state.type_index = EXP__get_filter_exp_type_index(data);
    } else if (data->list_kind == EXP_list_by_feature_type) {
        state.feature_type = data->filter_value;
    } else if (data->list_kind == EXP_list_by_navigator_filter) {
        state.navigator_filter = data->filter_value;
    } else {
        if (data->filter_value.empty()) data->filter_value = "*";
        const std::string entered = data->filter_value;
        EXP__set_filter_text(data, entered, data->dialog);
        // A text that does not compile stays in the field to be corrected; the list, its history
        // and the recent filters do not change.
        if (!is_pattern(data, entered)) return;
        EXP__add_recent_filter(data->dialog, data->filter_value, data);
        return list_anew(data);
    }
    EXP__regen_exp_list(data, true);  // no step of the history: these kinds come back with the last choice
}

void group_display_toggled(edit_exp_data_s* data) {
    mtChangeItemSensitivity(data->dialog, EXP_item_active_group_only, data->group_display);
    EXP__ToggleGroupDisplay(data);
    EXP__regen_exp_list(data, true);
    // This opens a folder, which is to stay open.
    if (data->selected_index == EXP_no_index) EXP__ask_dialog_app()->RebuildTree();
    // Saved last, so that it covers what the lines above have opened.
    EXP__SaveExpansionData(EXP__ask_dialog_app());
}
