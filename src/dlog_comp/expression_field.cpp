#include "src/dlog_comp/expression_field.h"

#include <cctype>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "src/text_fields/components.h"
#include "widgetry/dialogs/mt_quotes.h"
#include "widgetry/dialogs/mt_text_limit.h"

using ui_data_t = DLOG__comp_ui_data_t;

MT_TYPE DLOG_EXPRESSION = 0;

int DLOG__comp_ask_text_item(const ui_data_t* ui) { return ui->show_units ? 3 : 2; }

tag_t DLOG__comp_ask_part(const ui_data_t* ui) {
    const QDS::EXP_generic* expression = ui->comp_data->expression;
    return expression ? OM_ask_object_tag(expression->GetPart()) : CONTEXT_ask_work_part();
}

ui_data_t* DLOG__comp_ask_ui_data(DLG_cb_data_s* dialog, int item) {
    MT_component_s* component = dialog ? MT_ask_component(dialog, item) : nullptr;
    if (!component || !ERROR_check(MT_ask_item_type(dialog, item) == DLOG_EXPRESSION, DLOG_source,
                                   "MT_ask_item_type(dialog_data, item_index) == DLOG_EXPRESSION"))
        return nullptr;
    return static_cast<ui_data_t*>(component);
}

// ---- Its life ----
DLOG__comp_ui_data_t::DLOG__comp_ui_data_t(DLOG_data_t* data) : comp_data(data) {
    show_units = data->show_units;
    units_name_size = data->units_name_size;
    const tag_t part = DLOG__comp_ask_part(this);
    DLOG__fill_options(&options, part == CONTEXT_ask_work_part() ? NULL_TAG : part);
    DLOG_initialize_record_structure(&completion, true, true, false, nullptr, nullptr, &options);
    DLOG__comp_init_units(this);
    DLOG__comp_apply_text(this, DLOG__comp_ask_formula(data));
    if (part) DLOG_initialize_completion_data(&completion);
}

DLOG__comp_ui_data_t::~DLOG__comp_ui_data_t() {
    ERROR_contain([this] { DLOG__comp_remember_value(this); });
    QDS::GatewayUI::Autocomplete::ClearAutocompleteOptions(options);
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

void ui_data_t::describe(MT_item_s* item) {
    if (!item->label.empty()) label = item->label;
    for (const MT_attribute& attribute : item->attributes)
        if (attribute.code == MT_WIDTH)
            width = attribute.values.at(0);
        else if (attribute.code == DLOG_item_flag && !item->label.empty())
            item_flag = attribute.values.at(0);
    const std::string name = comp_data->name ? comp_data->name : "";
    if (const std::string& source = name.empty() ? label : name; !source.empty()) identifier = make_name(source);
}

// ---- Its items ----
static std::string unit_label(const std::string& label) {
    return label.empty() ? nat110("Unit") : QDS::UString::format(nat110("%s Unit"), label).to_locale();
}

static int pass_on_text(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    value->text = ui->formula;
    return MT_pass_on_component_callback(part, ui, value);
}
static int call_text_cb(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    const DLOG_data_t& data = *ui->comp_data;
    return data.text_cb ? data.text_cb(part, data.text_cb_data, value) : 1;
}

MT_items ui_data_t::items() {
    if (const auto lock = DLOG__comp_ask_lock(this)) display_state = *lock;  // also over a formula
    std::string computed;
    if (MT_is_macro_in_action() || HasVisualAssistContent())
        computed =
            DLOG__compute_identifier(comp_data->sid_data ? comp_data->sid_compute_cb : nullptr, comp_data->sid_data);
    const auto identifier = [&](const char* item) { return DLOG__make_identifier(item, computed); };
    MT_items items(main_item() + 1);
    items[0] = {MT_START_CB, [this](auto*, auto*) { DLOG__comp_show_text(this); }};
    items[DLOG_indicator_item] = {MT_PULLDOWN, "", MT_on(MT_ACTIVATED, DLOG__comp_open_menu, this),
                                  identifier("DLOG_COMP_PULLDOWN_ITEM"), MT_attribute(MT_BESIDE)};
    if (show_units)
        items[DLOG_units_item] = {MT_OPTION_MENU,
                                  unit_label(label),
                                  &unit_index,
                                  DLOG__comp_build_unit_list(this),
                                  MT_on(MT_ACTIVATED, DLOG__comp_unit_changed, this),
                                  identifier(units_menu ? "DLOG_COMP_UNITS_ITEM" : "DLOG_COMP_NO_MENU_UNITS_ITEM"),
                                  MT_attribute(MT_VISIBLE, DLOG__comp_has_units(this)),
                                  MT_attribute(MT_EDITABLE, units_menu),
                                  MT_attribute(MT_WIDTH, units_name_size),
                                  MT_attribute(MT_BESIDE)};
    items[DLOG__comp_ask_text_item(this)] = {MT_TEXT,
                                             label,
                                             &display,
                                             MT_on(MT_CHANGED, DLOG__comp_text_changed, this),
                                             MT_on(MT_ENTERED, pass_on_text, this),
                                             MT_on(MT_ACTIVATED, pass_on_text, this),
                                             MT_on(MT_LEFT, pass_on_text, this),
                                             MT_on(MT_MENU_REQUESTED, DLOG__comp_open_menu, this),
                                             MT_on(MT_KEY, DLOG__complete_common_prefix_cb, &completion),
                                             MT_on(MT_COMPLETION_CHOSEN, DLOG__completion_chosen_cb, &completion),
                                             MT_on(MT_COMPLETION_HIGHLIGHTED, DLOG__completion_chosen_cb, &completion),
                                             MT_on(MT_TEXT_EVENT, call_text_cb, this),
                                             identifier("DLOG_COMP_STRING_ITEM"),
                                             MT_attribute(DLOG_item_flag, item_flag),
                                             MT_attribute(MT_WIDTH, width),
                                             MT_attribute(MT_MOST_CHARACTERS, DLOG_most_characters)};
    if (!comp_data->text) items.back().attributes.push_back(MT_attribute(MT_MOST_BYTES, MAX_EXP_BUFSIZE - 1));
    MT_take_quotes(items.back(), DLOG__comp_ask_type(this) == QDS::EXP_generic::String);
    return items;
}

void DLOG__comp_set_label(ui_data_t* ui, const std::string& label) {
    ui->label = label;
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    mtChangeItemLabel(part, DLOG__comp_ask_text_item(ui), label);
    if (ui->show_units) mtChangeItemLabel(part, DLOG_units_item, unit_label(label));
}

// ---- What the toolkit asks for ----
void ui_data_t::refresh() {
    if ((!comp_data->formula && !comp_data->text) || DLOG__comp_is_locked(this)) return;
    if (const std::string text = DLOG__comp_ask_formula(comp_data); text != formula) DLOG__comp_apply_text(this, text);
}
void ui_data_t::store() { DLOG__comp_store_formula(comp_data, DLOG__comp_ask_text(this)); }
int ui_data_t::main_item() { return DLOG__comp_ask_text_item(this); }
const char* ui_data_t::ask_text() { return formula.c_str(); }
void ui_data_t::change_label(const char* text) { DLOG__comp_set_label(this, text); }
void ui_data_t::set_value(const MT_data_t& from) {
    if (!ERROR_check(MT_is_variable(from), DLOG_source, "MT_is_variable(from)") || DLOG__comp_is_locked(this)) return;
    display = formula = MT_read(from);
    value_is_stale = true;
    DLOG__comp_refresh_text_item(this);
    DLOG__comp_update_tooltip(this);
}

static void update_sensitivity(ui_data_t* ui) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part) return;
    mtChangeItemSensitivity(part, DLOG__comp_ask_text_item(ui), ui->sensitive);
    if (ui->show_units) mtChangeItemSensitivity(part, DLOG_units_item, ui->sensitive);
    mtChangeItemSensitivity(part, DLOG_indicator_item, ui->sensitive && ui->editable);
    DLOG__comp_update_editability(ui);
}
void ui_data_t::change_sensitivity(bool on) {
    sensitive = on;
    update_sensitivity(this);
}
void ui_data_t::change_editability(bool on) {
    editable = on;
    update_sensitivity(this);
}

static void register_expression() {
    DLOG_EXPRESSION =
        MT_register_component<ui_data_t>("{B5EB9B15-859C-4491-BD79-FCA9E3B9F748}", "DLOG_EXPRESSION", MT_TEXT,
                                         DLOG__comp_ask_properties(), DLOG__comp_ask_designer_functions());
}

void DLOG_register_ui_component() {
    register_expression();
    DLOG__register_strings();
    DLOG__register_buttons();
}
