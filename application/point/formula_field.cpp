/*
 * Ties a dialog field to a text that belongs to someone else, and turns formulas into numbers and
 * back. What the user enters goes from the field into the text, then `changed` runs; show() takes
 * the other way when the text was changed elsewhere. Failures travel as exceptions, which
 * describe_failure turns into a text and tell_failure into a message.
 */
#include "application/point/formula_field.h"

#include <cmath>

#include "corebase/error.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_units.h"
#include "numerix/vec3.h"

using namespace QDS;

// Values within the tolerance become a plain 0, so that neither "-0" nor a rounding remainder is
// shown. Twelve digits hide the remainder in others: 0.1 + 0.2 gives "0.3".
static std::string write_number(double value) {
    return UString::format("%.12g", std::abs(value) <= VEC3_length_tolerance ? 0 : value).to_locale();
}

// "2.50000000000" is shown as "2.5".
static std::string tidy(const std::string& text) {
    // Only a text of digits, points and minus signs is rewritten; "width/2.0" stays as the user
    // wrote it.
    const bool padded = text.find('.') != text.npos && text.find_first_not_of("-.0123456789") == text.npos;
    return padded ? write_number(std::atof(text.c_str())) : text;
}

FormulaField::FormulaField(std::string& text, KQ_UNIT_MEASURE_TYPE_e measure, std::function<tag_t()> ask_part)
    : m_text(text), m_measure(measure), m_ask_part(std::move(ask_part)), m_formula(tidy(text)) {
    // m_data points into this object, and the dialog's item points to m_data. So the field can't
    // be copied and has to outlive its dialog.
    m_data.text = &m_formula;
    m_data.dimensionality = measure;
    m_data.unit_type = ask_unit();
    m_data.formula_in_field = true;
    DLOG_name_owner(&m_data, "POINT");
}

Part::Unit::Type* FormulaField::ask_unit() const {
    return AskObject(Part::Unit::GetTypedType(m_ask_part(), m_measure));
}

// Then all fields name theirs, and so does one whose space may change.
static bool is_unit_in_doubt(Part::Unit::MeasureRef measure) {
    using namespace Part::Unit;
    const tag_t work_part = CONTEXT_ask_work_part();
    return PrefersAnotherType(work_part, measure) || !IsUsualType(GetTypedType(work_part, measure)) ||
           !IsUsualType(GetTypedType(CONTEXT_ask_root_part(), measure));
}

MT_item_s FormulaField::item(const std::string& label, std::function<void()> changed) {
    const auto take = [this, changed](auto*, auto*) {
        // The field may show a shorter text than m_text holds. Leaving "2.5" as it is must not
        // count as a change, or "2.50000000000" would be replaced and `changed` would run for
        // nothing.
        if (m_formula == tidy(m_text) || m_formula == m_text) return;
        m_text = m_formula;
        changed();
    };
    m_data.show_units = is_unit_in_doubt(m_measure);
    return {DLOG_EXPRESSION, label, &m_data, MT_on(MT_ANY_REASON, take)};
}

void FormulaField::show(DLG_cb_data_s* dialog) {
    // The unit is asked for anew each time, since m_ask_part may give another part by now. The
    // item is found by the address of m_data.
    if (const auto* unit = ask_unit(); unit && unit != m_data.unit_type)
        DLOG_comp_set_unit_type(dialog, MT_find_item(dialog, &m_data), unit->tag());
    const std::string shown = tidy(m_text);
    if (shown != m_formula) DLOG_comp_set_formula(dialog, MT_find_item(dialog, &m_data), shown.c_str());
}

void FormulaField::check(DLG_cb_data_s* dialog) const {
    // A hidden field may hold anything. The value is dropped: what matters is the exception that
    // evaluate() throws for a bad formula.
    if (dialog->item(MT_find_item(dialog, &m_data)).visible) evaluate(m_text, m_measure, CONTEXT_ask_work_part());
}

static double convert(Part::Unit::TypeRef from, Part::Unit::TypeRef to, double value) {
    return from.IsValid() && to.IsValid() ? Convert(from, to, value) : value;
}

std::string write_formula(double value, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit) {
    return write_number(Part::Unit::ToTypedUnit(part_of_unit, measure, value));
}

// The formula is worked out in the work part, but its unit comes from `part_of_unit`, and the
// result is converted to the unit stored there. With inches typed and millimetres stored, "2"
// gives 50.8.
double evaluate(const std::string& formula, KQ_UNIT_MEASURE_TYPE_e measure, tag_t part_of_unit, tag_t stored) {
    const EXP_written_in units(TAG_ask<EXP_generic>(stored), formula);
    const Part::Unit::MeasureRef kind(measure);
    const Part::Unit::TypeRef typed_in = GetTypedType(part_of_unit, kind);
    const Formula::Value value = EXP_ask_value_of_exp_str(CONTEXT_ask_work_part(), formula, typed_in);
    if (const auto* number = std::get_if<Formula::Number>(&value))
        return convert(typed_in, GetBaseType(part_of_unit, kind), number->value);
    const auto* error = std::get_if<Formula::Error>(&value);
    refuse(formula + ": " + (error ? error->text : "That is no number."));
}

void refuse(const std::string& reason) { throw Error::Exception(0, reason); }

// An empty result stands for success, so exceptions need a text that isn't empty. Other types than
// Error::Exception pass through.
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
