#include "src/dlog_comp/expression_field.h"

#include <algorithm>
#include <cctype>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "src/dlog_comp/components.h"

using ui_data_t = DLOG__comp_ui_data_t;

MT_TYPE DLOG_EXPRESSION = 0;

int DLOG__comp_ask_text_item(const ui_data_t* ui) { return ui->show_units ? 3 : 2; }

tag_t DLOG__comp_ask_part(const ui_data_t* ui) {
    const QDS::EXP_generic* expression = ui->comp_data->expression;
    return expression ? OM_ask_object_tag(expression->GetPart()) : CONTEXT_ask_work_part();
}

ui_data_t* DLOG__comp_ask_ui_data(DLG_cb_data_s* dialog, int item) {
    void* component = dialog ? MT_ask_component(dialog, item) : nullptr;
    if (!component || !ERROR_check(MT_ask_item_type(dialog, item) == DLOG_EXPRESSION, DLOG_source,
                                   "MT_ask_item_type(dialog_data, item_index) == DLOG_EXPRESSION"))
        return nullptr;
    return static_cast<ui_data_t*>(component);
}

// ---- Its life ----
static ui_data_t* create(DLOG_data_t* data) {
    auto* ui = new ui_data_t;
    ui->comp_data = data;
    ui->show_units = data->show_units;
    ui->units_name_size = data->units_name_size;
    const tag_t part = DLOG__comp_ask_part(ui);
    DLOG__fill_options(&ui->options, part == CONTEXT_ask_work_part() ? NULL_TAG : part);
    DLOG_initialize_record_structure(&ui->completion, true, true, false, nullptr, nullptr, &ui->options);
    DLOG__comp_init_units(ui);
    DLOG__comp_apply_text(ui, data->formula ? data->formula : "");
    if (part) DLOG_initialize_completion_data(&ui->completion);
    return ui;
}

static void destroy(ui_data_t* ui) {
    DLOG__comp_remember_value(ui);
    QDS::GatewayUI::Autocomplete::ClearAutocompleteOptions(ui->options);
    delete ui;
}

static std::string make_name(const std::string& text) {  // "Wall thickness (mm)" becomes "Wall_thickness_mm"
    std::string name;
    for (const unsigned char letter : text)
        if (std::isspace(letter))
            name += '_';
        else if (std::isalnum(letter) || letter & 0x80)
            name += static_cast<char>(letter);
    return name;
}

static void describe(ui_data_t* ui, MT_item_s* item) {
    if (!item->label.empty()) ui->label = item->label;
    for (const MT_attribute& attribute : item->attributes)
        if (attribute.code == MT_WIDTH)
            ui->width = attribute.values.at(0);
        else if (attribute.code == DLOG_item_flag)
            ui->item_flag = attribute.values.at(0);
    const std::string name = ui->comp_data->name ? ui->comp_data->name : "";
    if (const std::string& source = name.empty() ? ui->label : name; !source.empty())
        ui->identifier = make_name(source);
}

// ---- Its items ----
static std::string unit_label(const std::string& label) {
    return label.empty() ? nat110("Unit") : QDS::UString::format(nat110("%s Unit"), label).to_locale();
}

static int pass_on(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    value->text = DLOG__comp_ask_text(ui);
    return MT_pass_on_component_callback(part, ui, value);
}
static int call_text_cb(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    const DLOG_data_t& data = *ui->comp_data;
    return data.text_cb ? data.text_cb(part, data.text_cb_data, value) : 1;
}

static void make_items(ui_data_t* ui, MT_item_s* items) {
    const auto identifier = [ui](const char* item) {
        return DLOG__make_identifier(item, ui->comp_data->sid_compute_cb, ui->comp_data->sid_data);
    };
    items[0] = {MT_START_CB, [](auto*, ui_data_t* ui, auto*) { DLOG__comp_show_text(ui); }, ui};
    items[DLOG_indicator_item] = {MT_PULLDOWN, "", MT_on(MT_ACTIVATED, DLOG__comp_open_menu, ui),
                                  identifier("DLOG_COMP_PULLDOWN_ITEM"), MT_attribute(MT_BESIDE)};
    if (ui->show_units)
        items[DLOG_units_item] = {MT_OPTION_MENU,
                                  unit_label(ui->label),
                                  &ui->unit_index,
                                  DLOG__comp_build_unit_list(ui),
                                  MT_on(MT_ACTIVATED, DLOG__comp_unit_changed, ui),
                                  identifier(ui->units_menu ? "DLOG_COMP_UNITS_ITEM" : "DLOG_COMP_NO_MENU_UNITS_ITEM"),
                                  MT_attribute(MT_VISIBLE, DLOG__comp_has_units(ui)),
                                  MT_attribute(MT_EDITABLE, ui->units_menu),
                                  MT_attribute(MT_WIDTH, ui->units_name_size),
                                  MT_attribute(MT_BESIDE)};
    items[DLOG__comp_ask_text_item(ui)] = {
        MT_TEXT,
        ui->label,
        &ui->display,
        MT_on(MT_CHANGED, DLOG__comp_text_changed, ui),
        MT_on(MT_ENTERED, pass_on, ui),
        MT_on(MT_ACTIVATED, pass_on, ui),
        MT_on(MT_LEFT, pass_on, ui),
        MT_on(MT_MENU_REQUESTED, DLOG__comp_open_menu, ui),
        MT_on(MT_KEY, DLOG__complete_common_prefix_cb, &ui->completion),
        MT_on(MT_COMPLETION_CHOSEN, DLOG__completion_chosen_cb, &ui->completion),
        MT_on(MT_COMPLETION_HIGHLIGHTED, DLOG__completion_chosen_cb, &ui->completion),
        MT_on(53, call_text_cb, ui),
        identifier("DLOG_COMP_STRING_ITEM"),
        MT_attribute(DLOG_item_flag, ui->item_flag),
        MT_attribute(MT_WIDTH, ui->width),
        MT_attribute(MT_MOST_CHARACTERS, DLOG_most_characters)};
}

void DLOG__comp_set_label(ui_data_t* ui, const std::string& label) {
    ui->label = label;
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    mtChangeItemLabel(part, DLOG__comp_ask_text_item(ui), label);
    if (ui->show_units) mtChangeItemLabel(part, DLOG_units_item, unit_label(label));
}

// ---- What the toolkit asks for ----
static void refresh(ui_data_t* ui) {
    const char* formula = ui->comp_data->formula;
    if (formula && !DLOG__comp_is_locked(ui) && formula != ui->formula) DLOG__comp_apply_text(ui, formula);
}
static void store(ui_data_t* ui) {
    if (ui->comp_data->formula) STR_copy_nchars(ui->comp_data->formula, DLOG__comp_ask_text(ui), MAX_EXP_BUFSIZE, 1024);
}
static void set_text(ui_data_t* ui, const std::string* text) {
    if (DLOG__comp_is_locked(ui)) return;
    ui->display = ui->formula = *text;
    DLOG__comp_show_text(ui);
}

static void update_sensitivity(ui_data_t* ui) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    mtChangeItemSensitivity(part, DLOG__comp_ask_text_item(ui), ui->sensitive);
    if (ui->show_units) mtChangeItemSensitivity(part, DLOG_units_item, ui->sensitive);
    mtChangeItemSensitivity(part, DLOG_indicator_item, ui->sensitive && ui->editable);
    DLOG__comp_update_indicator(ui);
}
static void set_sensitive(ui_data_t* ui, bool sensitive) { ui->sensitive = sensitive, update_sensitivity(ui); }
static void set_editable(ui_data_t* ui, bool editable) { ui->editable = editable, update_sensitivity(ui); }

void DLOG__register_expression() {
    std::vector<MT_component_function_t> functions{
        {MT_fn_create, create},
        {MT_fn_destroy, destroy},
        {MT_fn_describe, describe},
        {MT_fn_count, +[](ui_data_t* ui) { return DLOG__comp_ask_text_item(ui) + 1; }},
        {MT_fn_items, make_items},
        {MT_fn_refresh, refresh},
        {MT_fn_store, store},
        {MT_fn_ask_property, DLOG__comp_ask_property},
        {MT_fn_set_property, DLOG__comp_set_property},
        {MT_fn_main_item, DLOG__comp_ask_text_item},
        {MT_fn_ask_text, +[](ui_data_t* ui) { return DLOG__comp_ask_text(ui).c_str(); }},
        {MT_fn_set_text, set_text},
        {MT_fn_label, +[](ui_data_t* ui, const char* label) { DLOG__comp_set_label(ui, label); }},
        {MT_fn_sensitivity, set_sensitive},
        {MT_fn_editability, set_editable}};
    std::ranges::copy(DLOG__comp_ask_designer_functions(), std::back_inserter(functions));
    functions.emplace_back(0, nullptr);
    DLOG_EXPRESSION = MT_register_component("{B5EB9B15-859C-4491-BD79-FCA9E3B9F748}", "DLOG_EXPRESSION", MT_TEXT,
                                            functions.data(), DLOG__comp_ask_properties());
}
