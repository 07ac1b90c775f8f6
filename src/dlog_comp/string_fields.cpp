// Text fields that offer words while the user types.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "src/dlog_comp/components.h"

using namespace QDS::GatewayUI::Autocomplete;

// Implements two kinds of text field with word completion, which share their functions and differ
// in whether the caller's data holds a plain buffer or a text object. The text travels from the
// caller's data into the component on refresh, is edited there through the dialog item, and goes
// back on store. What the user does passes through the completion code first and then, for most
// events, on to the caller's callback. Both type numbers are zero until DLOG__register_strings has
// run, and the lookups for the dialog find no field before that.
MT_TYPE DLOG_STRING = 0, DLOG_STRING_ITI = 0;

namespace {
// State of one field, from create to destroy. The dialog item holds the address of text, and
// completion may point to own_options, so the object must stay where it was allocated. The
// caller's data is only pointed to and is not deleted with it.
struct DLOG__string_ui_data_t {
    DLOG_string_data_t* data;
    const bool international;
    std::string text{}, label{};
    AutocompleteOptions own_options{};  // unless the caller gave some
    DLOG__completion_data_t completion{};
    int item_flag = 1, width = 0, most_characters = DLOG_most_characters;
};
}  // namespace
using ui_data_t = DLOG__string_ui_data_t;

// A null buffer gives an empty text for both kinds. The dialog item is updated only if the
// component is in a dialog; create calls this for the text alone.
static void refresh(ui_data_t* ui) {
    if (!ui->data->buffer)
        ui->text = "";
    else
        ui->text = ui->international ? ui->data->text->to_locale() : ui->data->buffer;
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui)) mtSetItemValue(part, 0, &ui->text);
}
// Once the field is in a dialog, its text may be ahead of the caller's data, and a refresh would
// lose what was typed. The pointer returned leads into ui->text and holds only until that changes.
static const char* ask_text(ui_data_t* ui) {
    if (!MT_ask_component_dialog_data(ui)) refresh(ui);  // only the caller may have changed it
    return ui->text.c_str();
}
// A missing text object is created and left in the caller's data; an existing one is assigned in
// place, so pointers to it stay good. A plain text is copied with DLOG_string_size as its limit,
// and with a null buffer nothing is stored.
static void store(ui_data_t* ui) {
    if (ui->international && !ui->data->text)
        ui->data->text = TEXT_create_string(ui->text);
    else if (ui->international)
        *ui->data->text = TEXT_s(ui->text);
    else if (ui->data->buffer)
        STR_copy_nchars(ui->data->buffer, ui->text, DLOG_string_size);
}

// ---- Its life ----
template <bool international> static ui_data_t* create(DLOG_string_data_t* data) {
    auto* ui = new ui_data_t{data, international};
    // The field's own options are filled only when the caller gave none. They live inside ui, so
    // the address passed on below is good until destroy.
    if (!data->options) DLOG__fill_options(&ui->own_options);
    DLOG_initialize_record_structure(&ui->completion, true, false, false, data->words, data->unit_words,
                                     data->options ? data->options : &ui->own_options);
    if (CONTEXT_ask_work_part()) DLOG_initialize_completion_data(&ui->completion);
    refresh(ui);
    return ui;
}
static void destroy(ui_data_t* ui) {
    // Only the field's own options are cleared. Those of the caller, or set later from outside,
    // are left to their owner.
    ClearAutocompleteOptions(ui->own_options);
    delete ui;
}

static void describe(ui_data_t* ui, MT_item_s* item) {
    constexpr int special_width = 65534;  // from here on the toolkit sizes the field in its own ways, once
    if (!item->label.empty()) ui->label = item->label;
    // The item can only set a limit below DLOG_string_size; with any other value the default
    // stays.
    if (item->editing.most_characters < DLOG_string_size)
        ui->most_characters = static_cast<int>(item->editing.most_characters);
    // The width is remembered in either case, but a special one is also zeroed in the attribute. A
    // width of 200 leaves 200 in both, while 65535 stays in ui->width for make_items and becomes 0
    // in the attribute. An attribute with no values makes at() throw.
    for (MT_attribute& attribute : item->attributes)
        if (attribute.code == DLOG_item_flag)
            ui->item_flag = attribute.values.at(0);
        else if (attribute.code == MT_WIDTH && (ui->width = attribute.values.at(0)) >= special_width)
            attribute.values[0] = 0;
}

// ---- What the user does ----
static bool has_initial_list(const ui_data_t* ui) {
    // The field's own options never open a list at the start: the addresses are compared, so
    // options set later from outside count as the caller's.
    return ui->completion.options != &ui->own_options && IsInitialListEnabled(*ui->completion.options);
}

static void update_tooltip(DLG_cb_data_s* part, ui_data_t* ui) {
    if (!CONTEXT_ask_work_part() || ui->completion.options->empty()) return;
    // The first entry alone decides which kind of words the field offers; the test for empty
    // options above makes begin() usable. An entry without a dictionary counts as EXPRESSION, and
    // the two attribute kinds get no tooltip from here.
    const Dictionary* first = (*ui->completion.options->begin())->GetDictionary();
    const DictionaryID id = first ? first->GetDictionaryID() : EXPRESSION;
    if (id == PART_ATTRIBUTE || id == WORK_PART_ATTRIBUTE) return;
    int error = 0;
    const std::string descriptions = DLOG_format_exp_description_list(QDS::UString(ui->text), &error).to_locale();
    // Without descriptions the tooltip shows the field's text itself.
    MT_set_text_tooltip(part, 0, descriptions.empty() ? ui->text : descriptions);
}

// Searches for completions, then renews the tooltip, and calls the caller's callback last; its
// result is the one returned.
static int text_changed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__search_completion_iti_cb : DLOG__search_completion_cb)(part, &ui->completion, value,
                                                                                      has_initial_list(ui));
    update_tooltip(part, ui);
    return MT_pass_on_component_callback(part, ui, value);
}
static int entered(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    // Entering is treated as a change of text, which makes the search run before anything is
    // typed.
    return has_initial_list(ui) ? text_changed(part, ui, value) : MT_pass_on_component_callback(part, ui, value);
}
static int key_pressed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__complete_common_prefix_iti_cb : DLOG__complete_common_prefix_cb)(part, &ui->completion,
                                                                                                value);
    return MT_pass_on_component_callback(part, ui, value);
}
static int word_chosen(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__completion_chosen_iti_cb : DLOG__completion_chosen_cb)(part, &ui->completion, value);
    // Both choosing and highlighting a word arrive here. Only a chosen word with the activate flag
    // on goes further, as if the user had activated the field.
    if (value->reason != MT_COMPLETION_CHOSEN || !ui->completion.activate) return 1;
    // The caller gets the field's whole text, not the value that came with the chosen word.
    const QDUI_value_cb_s whole{.kind = MT_TEXT, .text = ui->text};
    return MT_dispatch_component_callback(ui, MT_ACTIVATED, &whole);
}

static void make_items(ui_data_t* ui, MT_item_s* items) {
    const char* identifier = ui->international ? "DLOG_ITI_STRING_ITEM" : "DLOG_STRING_ITEM";
    // The component has this one item, hence the 0 wherever the label or the value is changed. It
    // is given the address of ui->text, so the dialog and the component share one string.
    items[0] = {ui->data->wide ? MT_WIDE_TEXT : MT_TEXT,
                ui->label,
                &ui->text,
                MT_on(MT_CHANGED, text_changed, ui),
                MT_on(MT_ENTERED, entered, ui),
                MT_on(MT_ACTIVATED, MT_pass_on_component_callback, (void*)ui),
                MT_on(MT_LEFT, MT_pass_on_component_callback, (void*)ui),
                MT_on(MT_KEY, key_pressed, ui),
                MT_on(MT_COMPLETION_CHOSEN, word_chosen, ui),
                MT_on(MT_COMPLETION_HIGHLIGHTED, word_chosen, ui),
                MT_on(54, MT_pass_on_component_callback, (void*)ui),
                DLOG__make_identifier(identifier, ui->data->sid_compute_cb, ui->data->sid_data),
                MT_attribute(DLOG_item_flag, ui->item_flag),
                MT_attribute(MT_WIDTH, ui->width),
                MT_attribute(MT_MOST_CHARACTERS, ui->most_characters)};
}

// ---- Properties ----
static const MT_component_property_s properties[] = {{DLOG_comp_functions, "Functions?", "General", 4, 0, nullptr},
                                                     {DLOG_comp_highlight, "Highlight?", "General", 4, 0, nullptr},
                                                     {DLOG_comp_label, "Label", "General", 1, 0, nullptr},
                                                     {DLOG_comp_activate, "Activate?", "General", 4, 0, nullptr},
                                                     {-1, nullptr, nullptr, 0, 0, nullptr}};

static int ask_completion_flag(int property) {  // 0: it is none
    // Up to DLOG_comp_highlight the property numbers serve as flag numbers too; activate has a
    // number of its own and needs translating.
    return property == DLOG_comp_activate ? DLOG_activate : property <= DLOG_comp_highlight ? property : 0;
}
static bool* find_flag(ui_data_t* ui, int property) {
    bool* flag = DLOG__completion_flag_address(&ui->completion, ask_completion_flag(property));
    ERROR_check(flag, DLOG_source, "false");
    return flag;
}
static void change_label(ui_data_t* ui, const char* label) {
    // A null label counts as empty. The label is kept even without a dialog, and make_items uses
    // it later.
    ui->label = label ? label : "";
    if (DLG_cb_data_s* part = MT_ask_component_dialog_data(ui)) mtChangeItemLabel(part, 0, ui->label);
}
static void* ask_property(ui_data_t* ui, int id) {
    // The label is returned as a new copy, a flag as an address inside the component, so the
    // caller must treat the two differently.
    return id == DLOG_comp_label ? static_cast<void*>(SM_string_copy(ui->label.c_str())) : find_flag(ui, id);
}
// The id decides how value is read: as characters for the label, otherwise as a pointer to a bool.
static void set_property(ui_data_t* ui, int id, const void* value) {
    if (id == DLOG_comp_label)
        change_label(ui, static_cast<const char*>(value));
    else if (bool* flag = find_flag(ui, id))
        *flag = *static_cast<const bool*>(value);
}

void DLOG__register_strings() {
    // Builds the same table for both kinds, with only create differing. The vector lasts no longer
    // than the registration call it is built for.
    const auto functions = [](auto create) {
        return std::vector<MT_component_function_t>{{MT_fn_create, create},
                                                    {MT_fn_destroy, destroy},
                                                    {MT_fn_describe, describe},
                                                    {MT_fn_count, +[](ui_data_t*) { return 1; }},
                                                    {MT_fn_items, make_items},
                                                    {MT_fn_refresh, refresh},
                                                    {MT_fn_store, store},
                                                    {MT_fn_ask_property, ask_property},
                                                    {MT_fn_set_property, set_property},
                                                    {MT_fn_ask_text, ask_text},
                                                    {MT_fn_label, change_label},
                                                    {4, +[](ui_data_t* ui, char* flag) { *flag = ui->international; }},
                                                    {0, nullptr}};
    };
    DLOG_STRING = MT_register_component("{D2C8B8D6-3D5C-4260-9FA5-CEA38E12DA07}", "DLOG_STRING", MT_TEXT,
                                        functions(create<false>).data(), properties);
    DLOG_STRING_ITI = MT_register_component("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA08}", "DLOG_STRING_ITI", MT_TEXT,
                                            functions(create<true>).data(), properties);
}

// ---- For the dialog ----
static ui_data_t* find(DLG_cb_data_s* dialog, int item) {
    const int type = dialog ? MT_ask_item_type(dialog, item) : 0;
    // The test for zero matters before registration, when both type numbers are still 0 and would
    // match an item without a type. The cast below relies on this check.
    const bool is_string = type && (type == DLOG_STRING || type == DLOG_STRING_ITI);
    return is_string ? static_cast<ui_data_t*>(MT_ask_component(dialog, item)) : nullptr;
}
void DLOG_string_hijack_autocomplete_options(DLG_cb_data_s* dialog, int item, AutocompleteOptions* options) {
    // Only the pointer is kept, so the options must not be null and must outlive the field's use
    // of them. Items of another type are ignored.
    if (ui_data_t* ui = find(dialog, item)) ui->completion.options = options;
}
void DLOG_string_set_allow_activate(DLG_cb_data_s* dialog, int item, bool on) {
    if (ui_data_t* ui = find(dialog, item)) set_property(ui, DLOG_comp_activate, &on);
}
