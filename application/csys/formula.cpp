/*
 * Keeps the text of one dialog field in step with its value and with an expression in the part.
 * Text set by the program passes through show(), which fills m_formula and m_known together and
 * then the dialog, so that the callback of item() reports later edits alone. AskValue evaluates
 * the present text, whether or not store() has put it into an expression yet. The text is in the
 * field's unit, while values come out in the base unit.
 */
#include "application/csys/formula.h"

#include "corebase/error.h"
#include "corebase/numbers.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "spacework/so.h"

using QDS::EXP_generic;

CsysFormula::CsysFormula(const char* label, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part, const std::string& formula)
    : m_label(label), m_part(part), m_data{.dimensionality = measure, .formula_in_field = true, .text = &m_formula} {
    m_data.unit_type = AskObject(GetDefaultType(part, m_data.dimensionality));
    m_data.show_units = true;  // an edited coordinate system keeps those of its formulas
    DLOG_name_owner(&m_data, "COORDINATE_SYSTEM");
    // Has to come last, because the conversion in SetText reads the unit set above.
    SetText(formula);
}

MT_item_s CsysFormula::item(std::function<void()> changed) {
    const auto take = [this, changed](auto*, auto*) {
        if (std::exchange(m_known, m_formula) != m_formula) changed();
    };
    return {DLOG_EXPRESSION, m_label, &m_data, MT_on(MT_ANY_REASON, take)};
}

double CsysFormula::AskValue() const {
    const auto* own = TAG_ask<EXP_generic>(m_expression);
    const QDS::Formula::Value value = own ? EXP_ask_value_if_edited(own, m_formula, ask_unit())
                                          : EXP_ask_value_of_exp_str(m_part, m_formula, ask_unit());
    if (const auto* number = std::get_if<QDS::Formula::Number>(&value))
        return Convert(ask_unit(), ask_base_unit(), number->value);
    const auto* error = std::get_if<QDS::Formula::Error>(&value);
    throw QDS::Error::Exception(SO_parent_out_of_date, m_label + (": " + (error ? error->text : "That is no number.")));
}

void CsysFormula::SetText(const std::string& formula) {
    const std::optional number = STR_read_number<double>(STR_trim(formula));
    // With a field in millimetres and a base unit of inches, a bare 2 is shown as 50.8; a text
    // such as 2*3 is no bare number and stays as it is, in the field's unit.
    if (!number || ask_unit() == ask_base_unit()) return show(formula);
    show(EXP_format_value(Convert(ask_base_unit(), ask_unit(), *number)));
}

void CsysFormula::keep_value() {
    // AskValue throws before SetText runs, so a formula without a value stays in the field.
    if (!STR_read_number<double>(STR_trim(m_formula))) SetText(EXP_format_value(AskValue()));
}

void CsysFormula::adopt(tag_t tag) {
    const auto* expression = TAG_ask<EXP_generic>(m_expression = tag);
    if (!expression) return;
    const QDS::Part::Unit::TypeRef unit = expression->GetUnit().IsValid() ? expression->GetUnit() : ask_base_unit();
    if (unit == ask_base_unit() && unit == ask_unit()) return;
    m_data.unit_type = AskObject(unit);
    DLOG_comp_set_unit_type(m_dialog, MT_find_item(m_dialog, &m_data), m_data.unit_type->tag());
    // The formula is in the expression's unit already; SetText would take a bare number for one in
    // the base unit and convert it.
    show(expression->GetFormula());
}

void CsysFormula::show(const std::string& formula) {
    m_known = m_formula = formula;
    if (m_dialog) DLOG_comp_set_formula(m_dialog, MT_find_item(m_dialog, &m_data), formula.c_str());
}

tag_t CsysFormula::store() {
    auto* expression = TAG_ask<EXP_generic>(m_expression);
    if (expression && EXP_GetRhsString(expression) == m_formula) return m_expression;
    const int error = expression ? EXP_edit_exp(m_part, expression, m_formula)
                                 : EXP_create_sys_exp_with_units(m_part, m_formula, ask_unit(), &expression);
    if (error) ERROR_raise(error, "formula", __LINE__, m_label + (": " + EXP_describe_error(error)));
    return m_expression = expression->tag();
}

void CsysFormula::drop_if_unused() {
    // The tag is forgotten even when the expression stays, so a later store() makes a new one.
    auto* expression = TAG_ask<EXP_generic>(std::exchange(m_expression, NULL_TAG));
    if (expression && !EXP_is_user_defined(expression))
        std::ignore = EXP_delete_exp(expression);  // refused while in use
}
