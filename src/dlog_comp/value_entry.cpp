// What the text of an expression field means, by the type of its value.
#include "corebase/error.h"
#include "gaugework/measure.h"
#include "numerix/acom.h"
#include "prefstore/pman.h"
#include "scriptrec/expression.h"
#include "src/dlog_comp/expression_field.h"
#include "toolshelf/ap.h"

using QDS::EXP_generic;
using QDS::Formula;
using ui_data_t = DLOG__comp_ui_data_t;

// ---- Parsing ----
EXP_generic::Type DLOG__comp_ask_type(const ui_data_t* ui) {
    for (const auto type : {EXP_generic::String, EXP_generic::Boolean, EXP_generic::Integer})
        if (ui->comp_data->type && ui->comp_data->type == std::string_view(EXP_ask_type_name(type))) return type;
    return EXP_generic::Number;
}

bool DLOG_comp_formula_is_complex(const QDS::UString& text) { return Formula(text).is_complex(); }

bool DLOG__comp_is_formula(const ui_data_t* ui, const std::string& text) {
    const EXP_generic::Type type = DLOG__comp_ask_type(ui);
    if (text.empty()) return false;
    if (DLOG_comp_formula_is_complex(text)) return true;
    if (type == EXP_generic::Number) return false;
    if (type == EXP_generic::Integer && text.find_first_not_of("+-0123456789 ") != text.npos) return true;  // 3.0, 1e3
    return std::holds_alternative<Formula::Error>(EXP_ask_value_of_exp_str(NULL_TAG, text, type));
}

Formula::Value DLOG__comp_evaluate(const ui_data_t* ui, const std::string& text) {
    if (text.empty() && DLOG__comp_ask_type(ui) == EXP_generic::Number) return Formula::number(0, ui->unit);
    return EXP_ask_value_of_exp_str(DLOG__comp_ask_part(ui), text, DLOG__comp_ask_type(ui), ui->unit);
}

// As a formula of its own.
static std::string write_constant(const Formula::Value& value) {
    const auto* text = std::get_if<std::string>(&value);
    if (!text) return Formula::to_text(value);
    std::string result = "\"";
    for (const char letter : *text) result += letter == '"' ? "\\\"" : std::string(1, letter);
    return result + '"';
}

static bool has_type(const ui_data_t* ui) {
    return ERROR_check(ui->comp_data->type, DLOG_source, "Never condition true: ui_data->comp_data->type == nullptr");
}

bool DLOG__comp_parse_value(ui_data_t* ui, const std::string& text) {
    ui->value = text;
    if (!has_type(ui)) return false;
    if (text.empty() || !DLOG__comp_ask_part(ui)) return true;
    const Formula::Value value = DLOG__comp_evaluate(ui, text);
    if (std::holds_alternative<Formula::Error>(value)) return false;
    const auto* number = std::get_if<Formula::Number>(&value);
    ui->value = number && DLOG__comp_ask_type(ui) == EXP_generic::Number
                    ? QDS::UString::format("%." + std::to_string(acom.decimal_places) + "f", number->value).to_locale()
                    : write_constant(value);
    return true;
}

// ---- Entering ----
static bool shows_formulas(const ui_data_t* ui) {
    static const bool expert = PMAN_ask_logical("ORVANE_expression_expert_mode");
    return expert || ui->comp_data->formula_in_field;
}

const std::string& DLOG__comp_ask_text(const ui_data_t* ui) {
    return DLOG__comp_is_editable(ui) ? ui->display : ui->formula;
}

static DLOG_display_state_t ask_lock(const ui_data_t* ui) {
    static constexpr DLOG_display_state_t states[] = {USER_STRING_DISPLAY, LOCKED_EXP_DISPLAY, LOCKED_JQ_DISPLAY,
                                                      TABLE_LOCKED_EXP_DISPLAY};
    return ui->comp_data->expression ? states[ui->comp_data->expression->GetLock()] : USER_STRING_DISPLAY;
}

static DLOG_display_state_t ask_state(const ui_data_t* ui, bool is_computed) {
    if (const DLOG_display_state_t lock = ask_lock(ui)) return lock;
    if (!is_computed)
        return ui->display_state == UNLOCKED_FORMULA_DISPLAY ? UNLOCKED_FORMULA_DISPLAY : USER_STRING_DISPLAY;
    if (DLOG__comp_is_locked(ui)) return ui->display_state;
    if (MEASURE_ask_of_variable(DLOG__comp_ask_part(ui), ui->formula)) return LOCKED_MEASURE_DISPLAY;
    return shows_formulas(ui) ? UNLOCKED_FORMULA_DISPLAY : LOCKED_FORMULA_DISPLAY;
}

bool DLOG__comp_update_value(ui_data_t* ui) {
    const bool has_value = DLOG__comp_parse_value(ui, ui->formula);
    const bool is_formula = !DLOG__comp_ask_part(ui) || DLOG__comp_is_formula(ui, ui->formula);
    ui->display = has_value && is_formula && !shows_formulas(ui) ? ui->value : ui->formula;
    return has_value && is_formula;
}

void DLOG__comp_apply_text(ui_data_t* ui, const std::string& text) {
    ui->formula = STR_cut(text, MAX_EXP_BUFSIZE - 1, 1024);
    ui->display_state = ask_state(ui, DLOG__comp_update_value(ui));
    ui->plain = ui->display_state != LOCKED_MEASURE_DISPLAY;
    DLOG__comp_show_text(ui);
}

int DLOG__comp_text_changed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    ui->formula = ui->display;
    DLOG__comp_update_tooltip(ui);
    DLOG__comp_update_indicator(ui);
    if (ui->completes) DLOG__search_completion_cb(part, &ui->completion, value, false);
    return MT_pass_on_component_callback(part, ui, value);
}

int DLOG__comp_notify_value(ui_data_t* ui) {
    const QDUI_value_cb_s value{.kind = MT_TEXT, .item = DLOG__comp_ask_text_item(ui), .text = DLOG__comp_ask_text(ui)};
    return MT_dispatch_component_callback(ui, MT_ACTIVATED, &value);
}

void DLOG__comp_insert_text(ui_data_t* ui, const std::string& text) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (!part || ui->display_state != USER_STRING_DISPLAY)
        DLOG__comp_apply_text(ui, text);
    else {
        const std::shared_ptr<void> restored(nullptr, [=](void*) { ui->completes = true; });
        ui->completes = false;
        MT_insert_text(part, DLOG__comp_ask_text_item(ui), text);
    }
    const KQ_UNIT_MEASURE_TYPE_e measure = DLOG__comp_ask_measure(ui);
    DLOG__save_inserted_value(EXP_ask_type_name(DLOG__comp_ask_type(ui)), &measure, text.c_str());
    DLOG__comp_notify_value(ui);
}

void DLOG__comp_make_constant(ui_data_t* ui) {
    if (!has_type(ui)) return;
    const Formula::Value value = DLOG__comp_evaluate(ui, ui->formula);
    if (!std::holds_alternative<Formula::Error>(value)) ui->formula = write_constant(value);
    ui->display = ui->formula;
    ui->display_state = USER_STRING_DISPLAY;
    ui->plain = true;
    DLOG__comp_show_text(ui);
    if (const auto* expression = ui->comp_data->expression)
        JAM_log_failure(OrvaneOpen::Expression.MadeConstant.journalled(expression->tag()));
    DLOG__comp_notify_value(ui);
}

void DLOG__comp_remember_value(const ui_data_t* ui) {
    const std::string& text = DLOG__comp_ask_text(ui);
    const Formula::Value value = DLOG__comp_evaluate(ui, text);
    if (text.empty() || std::holds_alternative<Formula::Error>(value)) return;
    if (AP_ask_application() == DLOG_application_without_menus) return;
    const KQ_UNIT_MEASURE_TYPE_e measure = DLOG__comp_ask_measure(ui);
    DLOG__save_committed_value(EXP_ask_type_name(DLOG__comp_ask_type(ui)), &measure, write_constant(value).c_str(),
                               GetId(ui->unit), text.c_str());
}
