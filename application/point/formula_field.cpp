#include "application/point/formula_field.h"

#include <cmath>

#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "numerix/vec3.h"

using namespace QDS;

static std::string write_number(double value) {
    return UString::format("%.12g", std::abs(value) <= VEC3_length_tolerance ? 0 : value).to_locale();
}

// "2.50000000000" is shown as "2.5".
static std::string tidy(const std::string& text) {
    const bool padded = text.find('.') != text.npos && text.find_first_not_of("-.0123456789") == text.npos;
    return padded ? write_number(std::atof(text.c_str())) : text;
}

FormulaField::FormulaField(std::string& text, KQ_UNIT_MEASURE_TYPE_e measure)
    : m_text(text), m_measure(measure), m_formula(tidy(text)) {
    m_data.text = &m_formula;
    m_data.dimensionality = measure;
    m_data.formula_in_field = true;
    DLOG_name_owner(&m_data, "POINT");
}

MT_item_s FormulaField::item(const std::string& label, std::function<void()> changed) {
    const auto take = [this, changed](auto*, auto*) {
        if (m_formula == tidy(m_text) || m_formula == m_text) return;
        m_text = m_formula;
        changed();
    };
    m_data.show_units = Part::Unit::PrefersAnotherType(CONTEXT_ask_work_part(), m_measure);
    return {DLOG_EXPRESSION, label, &m_data, MT_on(MT_ANY_REASON, take)};
}

void FormulaField::show(DLG_cb_data_s* dialog) {
    const std::string shown = tidy(m_text);
    if (shown != m_formula) DLOG_comp_set_formula(dialog, MT_find_item(dialog, &m_data), shown.c_str());
}

void FormulaField::check(DLG_cb_data_s* dialog) const {
    if (dialog->item(MT_find_item(dialog, &m_data)).visible) evaluate(m_text, m_measure, CONTEXT_ask_work_part());
}

static double convert(Part::Unit::TypeRef from, Part::Unit::TypeRef to, double value) {
    return from.IsValid() && to.IsValid() ? Convert(from, to, value) : value;
}

// Expressions are made in the work part, so only its preference counts.
static Part::Unit::TypeRef ask_typed_unit(tag_t part_of_unit, Part::Unit::MeasureRef kind) {
    const tag_t work_part = CONTEXT_ask_work_part();
    return PrefersAnotherType(work_part, kind) ? GetDefaultType(work_part, kind) : GetBaseType(part_of_unit, kind);
}

std::string name_unit_in_doubt(tag_t part_of_unit) {
    const auto name = [](tag_t part) { return GetLocalizedSymbol(ask_typed_unit(part, MEASURE_LENGTH)); };
    return name(CONTEXT_ask_root_part()) == name(CONTEXT_ask_work_part()) ? "" : name(part_of_unit);
}

std::string write_formula(double value, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit) {
    const Part::Unit::MeasureRef kind(measure);
    return write_number(convert(GetBaseType(part_of_unit, kind), ask_typed_unit(part_of_unit, kind), value));
}

double evaluate(const std::string& formula, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit) {
    const Part::Unit::MeasureRef kind(measure);
    const Part::Unit::TypeRef typed_in = ask_typed_unit(part_of_unit, kind);
    const Formula::Value value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), formula, typed_in);
    if (const auto* number = std::get_if<Formula::Number>(&value))
        return convert(typed_in, GetBaseType(part_of_unit, kind), number->value);
    const auto* error = std::get_if<Formula::Error>(&value);
    refuse(formula + ": " + (error ? error->text : "That is no number."));
}

void refuse(const std::string& reason) { throw Error::Exception(0, reason); }

std::string describe_failure(const std::function<void()>& action) {
    try {
        action();
    } catch (const Error::Exception& error) { return error.what(); }
    return "";
}

bool tell_failure(const std::string& title, const std::function<void()>& action) {
    const std::string failure = describe_failure(action);
    if (!failure.empty()) mtErrorDialog(title, {failure});
    return failure.empty();
}
