// Text fields that offer words while the user types.
#include <utility>

#include "corebase/error.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "src/text_fields/components.h"
#include "widgetry/dialogs/mt_text_limit.h"

using namespace QDS::GatewayUI::Autocomplete;

MT_TYPE DLOG_STRING = 0, DLOG_STRING_ITI = 0;

namespace {
struct DLOG__string_ui_data_t : MT_component_s {
    using Value = DLOG_string_data_t;
    DLOG__string_ui_data_t(Value* data, bool international);
    ~DLOG__string_ui_data_t() override { ClearAutocompleteOptions(own_options); }
    void describe(MT_item_s* item) override;
    MT_items items() override;
    void refresh() final;
    void store() override;
    void* ask_property(int id) override;
    void set_property(int id, const void* value) override;
    bool ask_flag() override { return international; }
    const char* ask_text() override;
    void change_label(const char* given) override;

    DLOG_string_data_t* data;
    const bool international;
    std::string text, label;
    AutocompleteOptions own_options;  // unless the caller gave some
    DLOG__completion_data_t completion{};
    int item_flag = 1, width = 0, most_characters = DLOG_most_characters;
};
using ui_data_t = DLOG__string_ui_data_t;

template <bool iti> struct StringField final : ui_data_t {
    explicit StringField(Value* data) : ui_data_t(data, iti) {}
};
}  // namespace

void ui_data_t::refresh() {
    if (!data->buffer)
        text = "";
    else
        text = international ? data->text->to_locale() : data->buffer;
    if (dialog()) mtSetItemValue(dialog(), 0, &text);
}
const char* ui_data_t::ask_text() {
    if (!dialog()) refresh();  // only the caller may have changed it
    return text.c_str();
}
void ui_data_t::store() {
    if (international && !data->text)
        data->text = TEXT_create_string(text);
    else if (international)
        *data->text = TEXT_s(text);
    else if (data->buffer)
        STR_copy_nchars(data->buffer, text, DLOG_string_size);
}

// ---- Its life ----
ui_data_t::DLOG__string_ui_data_t(Value* data, bool international) : data(data), international(international) {
    if (!data->options) DLOG__fill_options(&own_options);
    DLOG_initialize_record_structure(&completion, true, false, false, data->words, data->unit_words,
                                     data->options ? data->options : &own_options);
    if (CONTEXT_ask_work_part()) DLOG_initialize_completion_data(&completion);
    refresh();
}

void ui_data_t::describe(MT_item_s* item) {
    if (!item->label.empty()) label = item->label;
    if (const std::size_t most = item->editing.most_characters; most > 0 && std::in_range<int>(most))
        most_characters = static_cast<int>(most);
    for (MT_attribute& attribute : item->attributes)
        if (attribute.code == DLOG_item_flag)
            item_flag = attribute.values.at(0);
        else if (attribute.code == MT_WIDTH && (width = attribute.values.at(0)) >= MT_SHARED_WIDTH)
            attribute.values[0] = MT_DEFAULT_WIDTH;  // the toolkit sizes the field in its own ways, once
}

// ---- What the user does ----
static bool has_initial_list(const ui_data_t* ui) {
    return ui->completion.options != &ui->own_options && IsInitialListEnabled(*ui->completion.options);
}

static void update_tooltip(DLG_cb_data_s* part, ui_data_t* ui) {
    if (!CONTEXT_ask_work_part() || ui->completion.options->empty()) return;
    const Dictionary* first = (*ui->completion.options->begin())->GetDictionary();
    const DictionaryID id = first ? first->GetDictionaryID() : EXPRESSION;
    if (id == PART_ATTRIBUTE || id == WORK_PART_ATTRIBUTE) return;
    int error = 0;
    const std::string descriptions = DLOG_format_exp_description_list(QDS::UString(ui->text), &error).to_locale();
    MT_set_text_tooltip(part, 0, descriptions.empty() ? ui->text : descriptions);
}

static int text_changed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__search_completion_iti_cb : DLOG__search_completion_cb)(part, &ui->completion, value,
                                                                                      has_initial_list(ui));
    update_tooltip(part, ui);
    return MT_pass_on_component_callback(part, ui, value);
}
static int entered(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    return has_initial_list(ui) ? text_changed(part, ui, value) : MT_pass_on_component_callback(part, ui, value);
}
static int key_pressed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__complete_common_prefix_iti_cb : DLOG__complete_common_prefix_cb)(part, &ui->completion,
                                                                                                value);
    return MT_pass_on_component_callback(part, ui, value);
}
static int word_chosen(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    (ui->international ? DLOG__completion_chosen_iti_cb : DLOG__completion_chosen_cb)(part, &ui->completion, value);
    if (!ui->completion.activate) return 1;
    const QDUI_value_cb_s whole{.kind = MT_TEXT, .text = ui->text};
    return MT_dispatch_component_callback(ui, MT_ACTIVATED, &whole);
}

MT_items ui_data_t::items() {
    const char* identifier = international ? "DLOG_ITI_STRING_ITEM" : "DLOG_STRING_ITEM";
    const std::string computed =
        MT_is_macro_in_action() ? DLOG__compute_identifier(data->sid_compute_cb, data->sid_data) : "";
    MT_item_s item{data->wide ? MT_WIDE_TEXT : MT_TEXT,
                   label,
                   &text,
                   MT_on(MT_CHANGED, text_changed, this),
                   MT_on(MT_ENTERED, entered, this),
                   pass_on(MT_ACTIVATED),
                   pass_on(MT_LEFT),
                   MT_on(MT_KEY, key_pressed, this),
                   MT_on(MT_COMPLETION_CHOSEN, word_chosen, this),
                   DLOG__make_identifier(identifier, computed),
                   MT_attribute(DLOG_item_flag, item_flag != 0),
                   MT_attribute(MT_WIDTH, width),
                   MT_attribute(MT_MOST_CHARACTERS, most_characters)};
    if (!international) {
        item.attributes.push_back(MT_attribute(MT_MOST_BYTES, DLOG_string_size - 1));
        item.callbacks.push_back(pass_on(MT_STRING_EVENT));
    }
    return {item};
}

// ---- Properties ----
static const MT_component_property_s properties[] = {{DLOG_comp_functions, "Functions?", "General", MT_prop_logical},
                                                     {DLOG_comp_highlight, "Highlight?", "General", MT_prop_logical},
                                                     {DLOG_comp_label, "Label", "General", MT_prop_text},
                                                     {DLOG_comp_activate, "Activate?", "General", MT_prop_logical},
                                                     MT_no_more_properties};

static int ask_completion_flag(int property) {  // 0: it is none
    return property == DLOG_comp_activate ? DLOG_activate : property <= DLOG_comp_highlight ? property : 0;
}
static bool* find_flag(ui_data_t* ui, int property) {
    bool* flag = DLOG__completion_flag_address(&ui->completion, ask_completion_flag(property));
    ERROR_check(flag, DLOG_source, "false");
    return flag;
}
void ui_data_t::change_label(const char* given) {
    label = given ? given : "";
    if (dialog()) mtChangeItemLabel(dialog(), 0, label);
}
void* ui_data_t::ask_property(int id) {
    return id == DLOG_comp_label ? static_cast<void*>(DLOG__copy_property(label)) : find_flag(this, id);
}
void ui_data_t::set_property(int id, const void* value) {
    if (id == DLOG_comp_label)
        change_label(static_cast<const char*>(value));
    else if (bool* flag = find_flag(this, id))
        *flag = *static_cast<const bool*>(value);
}

void DLOG__register_strings() {
    DLOG_STRING = MT_register_component<StringField<false>>("{D2C8B8D6-3D5C-4260-9FA5-CEA38E12DA07}", "DLOG_STRING",
                                                            MT_TEXT, properties);
    DLOG_STRING_ITI = MT_register_component<StringField<true>>("{E2C8B8D6-3D5C-4260-9FA5-CEA38E12DA08}",
                                                               "DLOG_STRING_ITI", MT_TEXT, properties);
}

// ---- For the dialog ----
static ui_data_t* find(DLG_cb_data_s* dialog, int item) {
    const int type = dialog ? MT_ask_item_type(dialog, item) : 0;
    const bool is_string = type && (type == DLOG_STRING || type == DLOG_STRING_ITI);
    return is_string ? static_cast<ui_data_t*>(MT_ask_component(dialog, item)) : nullptr;
}
void DLOG_string_hijack_autocomplete_options(DLG_cb_data_s* dialog, int item, AutocompleteOptions* options) {
    if (ui_data_t* ui = find(dialog, item)) ui->completion.options = options ? options : &ui->own_options;
}
void DLOG_string_set_allow_activate(DLG_cb_data_s* dialog, int item, bool on) {
    if (ui_data_t* ui = find(dialog, item)) ui->set_property(DLOG_comp_activate, &on);
}
