// The filter field of the expressions dialog, the values that it remembers, and the way back to the filter before.
#include "corebase/l10n.h"
#include "filterdesk/partnav.h"
#include "modelstore/context.h"
#include "modelstore/exp_text.h"
#include "src/expressions/exp_private.h"
#include "widgetry/dialogs/mt_combo.h"

using namespace QDS;

// ---- What its value stands for ----
int EXP__get_filter_exp_type_index(const edit_exp_data_s* data) {
    const std::string& value = data->filter_value;
    return EXP_generic_is_type_string(value) ? EXP_generic_map_type_string_to_type_index(value)
                                             : ExpJq::MapDisplayStringToIndex(value);
}

UString EXP__get_filter_feat_type_name(const edit_exp_data_s* data) { return data->filter_value; }

static EXP_filters_t ask_saved_filter_names() {
    EXP_filters_t names;
    for (int i = 0; i < EXP__GetNumSavedFilters(); ++i) names.emplace_back(EXP__GetSavedFilter(i)->GetUserObjectName());
    return names;
}

int EXP__get_filter_pnav_filter_index(const edit_exp_data_s* data) {
    const EXP_filters_t names = ask_saved_filter_names();
    const auto found = std::ranges::find(names, UString(data->filter_value));
    return found == names.end() ? EXP_no_index : static_cast<int>(found - names.begin());
}

// ---- The text that is matched ----
void EXP__set_filter_text(edit_exp_data_s* data, const UString& text, DLG_cb_data_s* dialog) {
    const std::string wanted = text.to_locale();
    if (!data->plain_filter) {
        std::optional<REXP_compiled_pattern_s> pattern;
        if (!text.empty() && !(pattern = REXP_compile(wanted == "*" ? ".*" : wanted))) {
            mtErrorDialog(nat110("Filter"), {wanted, nat110("The filter entered is not a valid regular expression:")});
            data->filter_value = data->filter_text;  // which stays in force
            return EXP__show_item(dialog, EXP_item_filter);
        }
        data->filter_pattern = std::move(pattern);
    }
    data->filter_text = wanted;
    EXP__show_item(dialog, EXP_item_filter);
}

// ---- What it offers ----
static EXP_filters_t* find_recent(EXP_list_kind_t kind) {  // null for a kind that remembers none
    auto& recent = EXP__ask_dialog_state().recent;
    switch (kind) {
        case EXP_list_by_name:
            return &recent.names;
        case EXP_list_by_value:
            return &recent.values;
        case EXP_list_by_formula:
            return &recent.formulas;
        case EXP_list_by_string:
            return &recent.strings;
        case EXP_list_by_comment:
            return &recent.comments;
        case EXP_list_object_parameters:
            return &recent.objects;
        default:
            return nullptr;
    }
}

static void offer(DLG_cb_data_s* dialog, const EXP_filters_t& values) {
    MT_rows rows;
    for (const UString& value : values) rows.push_back(value.to_locale());
    if (dialog) MT_change_combo_list(dialog, EXP_item_filter, rows);
}

void EXP__add_recent_filter(DLG_cb_data_s* dialog, const UString& text, edit_exp_data_s* data) {
    EXP_filters_t* recent = find_recent(data->list_kind);
    if (!recent) return;
    const UString latest = text;  // it may be one of the list
    std::erase(*recent, latest);
    recent->insert(recent->begin(), latest);
    if (recent->size() > EXP_most_recent) recent->resize(EXP_most_recent);
    offer(dialog, *recent);
    if (data->list_kind == EXP_list_object_parameters) data->filter_value.clear();
}

// The user's last choice while it is still offered; at first, the first.
static const std::string& keep_choice(std::string& remembered, const EXP_filters_t& values) {
    if (remembered.empty())
        remembered = values.front().to_locale();
    else if (!std::ranges::count(values, UString(remembered)))
        remembered.clear();
    return remembered;
}

void EXP__set_filter_field(edit_exp_data_s* data, const EXP_filters_t& given) {
    EXP_dialog_state_s& state = EXP__ask_dialog_state();
    const EXP_filters_t values = given.empty() ? EXP_filters_t{""} : given;
    std::string first = values.front().to_locale();
    switch (data->list_kind) {
        case EXP_list_by_type:
            data->filter_value = ExpJq::MapIndexToDisplayString(state.type_index);
            break;
        case EXP_list_by_feature_type:
            data->filter_value = keep_choice(state.feature_type, values);
            break;
        case EXP_list_by_navigator_filter:
            data->filter_value = keep_choice(state.navigator_filter, values);
            break;
        default:
            if (!data->plain_filter && !first.empty() && !REXP_compile(first)) first = "*";  // it had wildcards
            data->filter_value = first;
    }
    EXP__set_filter_text(data, first, nullptr);
    offer(data->dialog, values);
    EXP__enable_items(data->dialog, {EXP_item_filter}, true);
    EXP__show_item(data->dialog, EXP_item_filter);
}

static std::optional<EXP_filters_t> find_choices(EXP_list_kind_t kind) {  // for the kinds that take no other value
    EXP_filters_t choices;
    if (kind == EXP_list_by_type)
        for (int type = 0; type < EXP_type_count; ++type) choices.emplace_back(ExpJq::MapIndexToDisplayString(type));
    else if (kind == EXP_list_by_feature_type)
        EXP__GetFeatureTypes(CONTEXT_ask_work_part(), choices);
    else if (kind == EXP_list_by_navigator_filter)
        choices = ask_saved_filter_names();
    else
        return std::nullopt;
    return choices;
}

// Measurements and attributes are all locked, so their lists would be empty without.
static void refresh_show_locked(edit_exp_data_s* data) {
    std::optional<int>& users = EXP__ask_dialog_state().users_show_locked;
    const bool forced = data->list_kind == EXP_list_measurements || data->list_kind == EXP_list_attributes;
    if (forced) {
        users = users.value_or(data->show_locked);
        data->show_locked = 1;
    } else if (users) {
        data->show_locked = *std::exchange(users, std::nullopt);
    }
    EXP__enable_items(data->dialog, {EXP_item_show_locked}, !forced);
    EXP__show_item(data->dialog, EXP_item_show_locked);
}

void EXP__refresh_filter_field(edit_exp_data_s* data) {
    const EXP_list_kind_t kind = data->list_kind;
    const std::optional<EXP_filters_t> choices = find_choices(kind);
    if (data->dialog) MT_set_combo_editable(data->dialog, EXP_item_filter, !choices);
    if (choices) {
        EXP__set_filter_field(data, *choices);
    } else if (kind >= EXP_list_by_name && kind <= EXP_list_by_comment) {
        EXP__set_filter_field(data, *find_recent(kind));
    } else if (kind != EXP_list_current_feature && kind != EXP_list_checked) {
        data->filter_text = "*";
        data->filter_value.clear();
        offer(data->dialog, {});
        EXP__enable_items(data->dialog, {EXP_item_filter}, false);
        EXP__show_item(data->dialog, EXP_item_filter);
    }
    refresh_show_locked(data);
}

// ---- The filter before ----
bool EXP__has_previous_filter() { return !EXP__ask_dialog_state().history.empty(); }

static bool is_in_work_part(tag_t object) {
    const auto* member = TAG_ask<PART_member>(object);
    return member && OM_ask_object_tag(member->GetPart()) == CONTEXT_ask_work_part();
}

void EXP__pop_previous_filter(edit_exp_data_s* data, bool discard_objects) {
    for (auto& history = EXP__ask_dialog_state().history; !history.empty();) {
        const EXP_previous_filter_s previous = std::move(history.back());
        history.pop_back();
        if (previous.list_kind == EXP_list_object_parameters && (discard_objects || !is_in_work_part(previous.object)))
            continue;
        data->list_kind = previous.list_kind;
        data->filter_value = previous.value;
        data->selected_object = previous.object;
        EXP__show_item(data->dialog, EXP_item_list_kind);
        return;
    }
}

void EXP__previous_filter(edit_exp_data_s* data) {
    if (!EXP__has_previous_filter()) return;
    EXP__pop_previous_filter(data, false);
    SEL_free_list(&data->highlight);
    if (data->list_kind == EXP_list_object_parameters && data->selected_object) {
        SEL_add_tag_to_list(&data->highlight, data->selected_object);
        SEL_highlight_list(&data->highlight);
    }
    EXP__add_recent_filter(data->dialog, data->filter_value, data);
    EXP__refresh_filter_field(data);
    EXP__regen_exp_list(data, true);
}
