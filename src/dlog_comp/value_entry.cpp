// What the text of an expression field means, by the type of its value.
#include <cctype>
#include <cstdlib>
#include <utility>

#include "corebase/error.h"
#include "corebase/scope.h"
#include "gaugework/measure.h"
#include "modelstore/exp_circle.h"
#include "modelstore/exp_errors.h"
#include "modelstore/exp_queries.h"
#include "numerix/acom.h"
#include "prefstore/pman.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "scriptrec/expression.h"
#include "src/dlog_comp/expression_field.h"
#include "toolshelf/ap.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_text.h"

using QDS::EXP_generic;
using QDS::Formula;
using QDS::Part::Unit::TypeRef;
using ui_data_t = DLOG__comp_ui_data_t;

// ---- Literals ----
static bool has_type(const ui_data_t* ui) {
    // A field without a type name is reported here, and callers that get false stop before they
    // evaluate anything.
    return ERROR_check(ui->comp_data->type, DLOG_source, "Never condition true: ui_data->comp_data->type == nullptr");
}

// Finds the field's type by name among the four kinds listed. An absent or unknown name gives an
// empty result, so a caller that must not guess asks here and not ask_parsed_type.
std::optional<EXP_generic::Type> DLOG__comp_ask_type(const ui_data_t* ui) {
    // The string_view makes this a comparison of characters, not of addresses. The null test has
    // to come first, because a null pointer has no characters to compare.
    for (const auto type : {EXP_generic::Number, EXP_generic::String, EXP_generic::Boolean, EXP_generic::Integer})
        if (ui->comp_data->type && ui->comp_data->type == std::string_view(EXP_ask_type_name(type))) return type;
    return {};
}
// A field whose type name matches none of the four is parsed as a Number, so its text also gets
// ui->unit.
static EXP_generic::Type ask_parsed_type(const ui_data_t* ui) {
    return DLOG__comp_ask_type(ui).value_or(EXP_generic::Number);
}

bool DLOG_comp_formula_is_complex(const QDS::UString& text) { return Formula(text).is_complex(); }

// Accepts a whole decimal integer and nothing after it: "42" gives 42 and "007" gives 7, while
// "4.5", "12x" and "12 " give an empty result.
static std::optional<int> read_integer(const std::string& text) {
    char* end = nullptr;
    // Read wider than int so that 3000000000 is seen to be out of range. Numbers too large even
    // for long long come back as its limit and fail the same range test.
    const long long number = std::strtoll(text.c_str(), &end, 10);
    if (end == text.c_str() || *end || !std::in_range<int>(number)) return {};
    return static_cast<int>(number);
}

// The blank is allowed because write_number can pad with one. The characters alone would let "5-3"
// through, hence the second test for a formula.
static bool is_number(const std::string& text) {
    return text.find_first_not_of(" -.0123456789") == text.npos && !DLOG_comp_formula_is_complex(text);
}

// A string is literal if its second quote is also its last character. "a" passes, but "a" + "b"
// does not: its second quote is at index 2 and its last character at index 6. A lone quote fails
// too, as no second one is found.
bool DLOG__comp_is_literal(EXP_generic::Type type, const std::string& text) {
    if (type == EXP_generic::String) return text.starts_with('"') && text.find('"', 1) == text.size() - 1;
    if (type == EXP_generic::Integer) return read_integer(text).has_value();
    if (type == EXP_generic::Boolean) return !STR_compare_i(text, "TRUE") || !STR_compare_i(text, "FALSE");
    return !DLOG_comp_formula_is_complex(text);
}

// ---- Values ----
Formula::Value DLOG__comp_evaluate(const ui_data_t* ui, const std::string& text) {
    // Its own name stands for its value. Any other circle is a wrong formula, to be typed again.
    const EXP_generic* expression = ui->comp_data->expression;
    if (expression && text != expression->GetVarName() && EXP_closes_circle(expression, text))
        return Formula::Error{EXP_describe_error(EXP_circular)};
    const EXP_generic::Type type = ask_parsed_type(ui);
    // An expression of the same type evaluates the text as if it had been edited to hold it. Only
    // numbers carry the field's unit; other types pass an empty one.
    if (expression && expression->GetType() == type && !text.empty())
        return EXP_ask_value_if_edited(expression, text, type == EXP_generic::Number ? ui->unit : TypeRef());
    if (type != EXP_generic::Number) return EXP_ask_value_of_exp_str(DLOG__comp_ask_part(ui), text, type);
    // Empty text counts as 0 in the field's unit for numbers only. The other types have already
    // left by the line above.
    if (text.empty()) return Formula::number(0, ui->unit);
    return EXP_ask_value_of_exp_str(DLOG__comp_ask_part(ui), text, type, ui->unit);
}

// As a formula of its own, which counts in others as the value did.
static std::string write_constant(const Formula::Value& value) {
    const auto* number = std::get_if<Formula::Number>(&value);
    // A string, or a number with written set, needs the notation of a formula to be read back as
    // the same value. The rest can stand as plain text.
    const bool needs_formula = std::holds_alternative<std::string>(value) || (number && number->written);
    return needs_formula ? Formula::to_formula(value) : Formula::to_text(value);
}

// With 3 decimal places the format is "%5.3f", and 2.5 becomes "2.500". With 0 places it is
// "%2.0f", and 8 becomes " 8" with a leading blank.
static std::string write_number(double number) {
    const int places = acom.decimal_places;
    return QDS::UString::format("%" + std::to_string(places + 2) + "." + std::to_string(places) + "f", number)
        .to_locale();
}

// Fills ui->value and tells whether the text is a literal, a formula or without a value. ui->value
// starts as the text itself, so the early returns and a failed evaluation leave it as typed.
// ui->formula is not changed here.
DLOG__parsed_t DLOG__comp_parse_value(ui_data_t* ui, const std::string& text) {
    ui->value = text;
    // Cleared before the early returns as well, so that text which fails is not parsed again until
    // it is edited.
    ui->value_is_stale = false;
    if (!has_type(ui)) return DLOG__parsed_t::no_value;
    // Without a part there is nothing to evaluate in, so the text is taken for a formula as it
    // stands.
    if (!DLOG__comp_ask_part(ui)) return DLOG__parsed_t::formula;
    if (text.empty()) return DLOG__parsed_t::literal;

    const EXP_generic::Type type = ask_parsed_type(ui);
    const bool is_literal = DLOG__comp_is_literal(type, text);
    // Writes the integer in its plain form, so "007" becomes "7". The result can be dereferenced
    // because the literal test for integers is read_integer itself.
    if (is_literal && type == EXP_generic::Integer) ui->value = std::to_string(*read_integer(text));
    // Literal numbers go on to be evaluated, because their value is shown with the set number of
    // decimal places.
    if (is_literal && type != EXP_generic::Number) return DLOG__parsed_t::literal;

    const Formula::Value value = DLOG__comp_evaluate(ui, text);
    if (std::holds_alternative<Formula::Error>(value)) return DLOG__parsed_t::no_value;
    ui->value =
        type == EXP_generic::Number ? write_number(std::get<Formula::Number>(value).value) : write_constant(value);
    // A string with a quote inside fails the literal test, since its second quote is not its last
    // character. If writing its value gives back the same text, it is a constant all the same.
    const bool only_quotes_a_quote = type == EXP_generic::String && ui->value == text;
    return is_literal || only_quotes_a_quote ? DLOG__parsed_t::literal : DLOG__parsed_t::formula;
}

// ---- Entering ----
static bool shows_formulas(const ui_data_t* ui) {
    // Static, so the preference is read on the first call and a later change to it has no effect
    // in the running program.
    static const bool expert = PMAN_ask_logical("ORVANE_expression_expert_mode");
    return expert || ui->comp_data->formula_in_field;
}

// Typed text is only marked as stale by DLOG__comp_text_changed. The parsing is put off until the
// value is needed, here or in DLOG__comp_remember_value.
void DLOG__comp_display_value(ui_data_t* ui) {
    if (ui->value_is_stale) DLOG__comp_parse_value(ui, ui->formula);
    ui->display = shows_formulas(ui) ? ui->formula : ui->value;
}

// While the field is editable, display holds what was typed. Otherwise it may hold the value
// instead, and the formula has to be asked for.
const std::string& DLOG__comp_ask_text(const ui_data_t* ui) {
    return DLOG__comp_is_editable(ui) ? ui->display : ui->formula;
}

// Empty if there is no expression or its right-hand side is not locked, which lets
// ask_literal_state fall back on a state of its own.
std::optional<DLOG_display_state_t> DLOG__comp_ask_lock(const ui_data_t* ui) {
    const EXP_generic* expression = ui->comp_data->expression;
    if (!expression || !EXP_is_rhs_locked(expression)) return {};
    if (expression->GetLock() == EXP_generic::locked_by_rule) return LOCKED_JQ_DISPLAY;
    return expression->GetLock() == EXP_generic::locked_by_table ? TABLE_LOCKED_EXP_DISPLAY : LOCKED_EXP_DISPLAY;
}

// The order decides: a locked field keeps its state, then comes a formula that names a measure,
// and only then does it matter whether formulas are shown.
static DLOG_display_state_t ask_formula_state(const ui_data_t* ui) {
    if (DLOG__comp_is_locked(ui)) return ui->display_state;
    if (MEASURE_get_so_of_name(DLOG__comp_ask_part(ui), ui->formula)) return LOCKED_MEASURE_DISPLAY;
    return shows_formulas(ui) ? UNLOCKED_FORMULA_DISPLAY : LOCKED_FORMULA_DISPLAY;
}
// A field unlocked for formulas stays so when a constant is typed into it, but a lock on the
// expression goes before both.
static DLOG_display_state_t ask_literal_state(const ui_data_t* ui) {
    const bool stays_unlocked = ui->display_state == UNLOCKED_FORMULA_DISPLAY;
    return DLOG__comp_ask_lock(ui).value_or(stays_unlocked ? UNLOCKED_FORMULA_DISPLAY : USER_STRING_DISPLAY);
}

// The string goes before the character buffer. DLOG__comp_store_formula keeps the same order, so
// what it stores is what is read back here.
std::string DLOG__comp_ask_formula(const DLOG_data_t* data) {
    if (data->text) return *data->text;
    return data->formula ? data->formula : "";
}
// The buffer must have room for MAX_EXP_BUFSIZE characters. If there is neither string nor buffer,
// nothing is stored.
void DLOG__comp_store_formula(const DLOG_data_t* data, const std::string& text) {
    if (data->text)
        *data->text = text;
    else if (data->formula)
        STR_copy_nchars(data->formula, text, MAX_EXP_BUFSIZE);
}

// Only the character buffer has a limit. Text must be shorter than MAX_EXP_BUFSIZE, which leaves
// one place for the terminating null.
bool DLOG__comp_has_room(const ui_data_t* ui, const std::string& text) {
    if (ui->comp_data->text || !ui->comp_data->formula || text.size() < MAX_EXP_BUFSIZE) return true;
    EXP__report_string_too_long(ui->identifier, text);
    return false;
}

// Text without room leaves the field untouched. Otherwise ui->formula must be set before the state
// is chosen, as ask_formula_state looks it up by name. Text without a value is treated like a
// literal, so a wrong formula is displayed as it was typed.
void DLOG__comp_apply_text(ui_data_t* ui, const std::string& text) {
    if (!DLOG__comp_has_room(ui, text)) return;
    ui->formula = text;
    if (DLOG__comp_parse_value(ui, ui->formula) == DLOG__parsed_t::formula) {
        ui->display_state = ask_formula_state(ui);
        DLOG__comp_display_value(ui);
    } else {
        ui->display_state = ask_literal_state(ui);
        ui->display = ui->formula;
    }
    DLOG__comp_show_text(ui);
}

// Takes over the typed text without evaluating it. If there is no work part, the change goes
// straight to the component's callback, with neither tooltip nor completion.
int DLOG__comp_text_changed(DLG_cb_data_s* part, ui_data_t* ui, QDUI_value_cb_s* value) {
    if (DLOG__comp_is_editable(ui)) {
        ui->formula = ui->display;
        ui->value_is_stale = true;
    }
    if (CONTEXT_ask_work_part()) {
        if (!DLOG__comp_is_editable(ui)) return 0;
        DLOG__comp_update_tooltip(ui);
        if (MT_ask_dialog_vis(part) != 0) return 0;
        if (ui->completes) DLOG__search_completion_cb(part, &ui->completion, value, false);
    }
    return MT_pass_on_component_callback(part, ui, value);
}

int DLOG__comp_notify_value(ui_data_t* ui) {
    const QDUI_value_cb_s value{.kind = MT_TEXT, .item = DLOG__comp_ask_text_item(ui), .text = ui->formula};
    return MT_dispatch_component_callback(ui, MT_ACTIVATED, &value);
}

// Nothing can follow a constant: "8" and "width" would become "8width".
static void select_constant(DLG_cb_data_s* part, const ui_data_t* ui, const std::string& text) {
    const MT_editing_s& editing = part->item(DLOG__comp_ask_text_item(ui)).editing;
    // The cast keeps characters above 127 from becoming negative, which isalnum does not allow.
    // Text such as "*2" begins no value, so it may follow "8" and give "8*2".
    const bool begins_value = !text.empty() && (std::isalnum(static_cast<unsigned char>(text[0])) || text[0] == '"');
    // Where something is already selected, that selection is left as it is. Only a bare caret
    // needs the whole constant selected.
    const bool goes_over_it = begins_value && editing.selection_start == editing.selection_end;
    if (goes_over_it && DLOG__comp_is_literal(ask_parsed_type(ui), ui->display))
        MT_text_set_selection(part, DLOG__comp_ask_text_item(ui), 0, ui->display.size());
}

void DLOG__comp_insert_text(ui_data_t* ui, const std::string& text) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    // Only a field in USER_STRING_DISPLAY with an open dialog takes the text at its caret. In the
    // other cases the text replaces the whole formula.
    if (!part || ui->display_state != USER_STRING_DISPLAY) {
        DLOG__comp_apply_text(ui, text);
    } else {
        // Keeps DLOG__comp_text_changed from starting a completion search for inserted text. The
        // old setting returns at the end of the block.
        const QDS::Meanwhile restored(ui->completes, false);
        MT_insert_text(part, DLOG__comp_ask_text_item(ui), text);
        DLOG__comp_parse_value(ui, ui->formula);
    }
    DLOG__save_inserted_value(ui->comp_data->type, &ui->measure, text.c_str());
    DLOG__comp_notify_value(ui);
}

// The constant must be selected before the insertion, which then goes over it.
void DLOG__comp_insert_value(ui_data_t* ui, const std::string& text) {
    DLG_cb_data_s* part = MT_ask_component_dialog_data(ui);
    if (part && ui->display_state == USER_STRING_DISPLAY) select_constant(part, ui, text);
    DLOG__comp_insert_text(ui, text);
}

// Replaces the formula by its present value. A constant without room changes nothing, whereas an
// error is shown in the status area and leaves the formula text in the field.
void DLOG__comp_make_constant(ui_data_t* ui) {
    if (!has_type(ui)) return;
    const Formula::Value value = DLOG__comp_evaluate(ui, ui->formula);
    if (const auto* error = std::get_if<Formula::Error>(&value))
        mtStatusAreaImmediate(error->text);
    else if (const std::string constant = write_constant(value); DLOG__comp_has_room(ui, constant))
        ui->formula = constant;
    else
        return;
    ui->display = ui->formula;
    ui->display_state = USER_STRING_DISPLAY;
    DLOG__comp_show_text(ui);
    if (const auto* expression = ui->comp_data->expression)
        JAM_log_failure(OrvaneOpen::Expression.MadeConstant.journalled(expression->tag()));
    DLOG__comp_notify_value(ui);
}

void DLOG__comp_remember_value(ui_data_t* ui) {
    if (AP_ask_application() == DLOG_application_without_menus) return;
    if (ui->value_is_stale) DLOG__comp_parse_value(ui, ui->formula);
    // Asks for the type without the fallback to Number, so a field of unknown type is not held to
    // the rule for units.
    const bool gets_unit = DLOG__comp_ask_type(ui) == EXP_generic::Number && ui->unit.IsValid();
    // With a unit, only a plain number is remembered, as ui->value still holds the typed text if
    // it could not be evaluated.
    if (gets_unit && !is_number(ui->value)) return;
    // A copy, so that the field itself keeps MEASURE_UNKNOWN.
    const KQ_UNIT_MEASURE_TYPE_e measure = ui->measure == MEASURE_UNKNOWN ? MEASURE_UNITLESS : ui->measure;
    DLOG__save_committed_value(ui->comp_data->type, &measure, ui->value.c_str(), GetId(ui->unit), ui->formula.c_str());
}
