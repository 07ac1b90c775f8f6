#include "application/console/values.h"

#include "modelstore/exp_units.h"
#include "numerix/acom.h"
#include "toolshelf/listed_value.h"
#include "userwords/user.h"

std::string write_value(double number, QDS::Part::Unit::TypeRef unit) {
    const std::string symbol = GetLocalizedSymbol(unit);
    const std::string text =
        LISTWIN_keeps_digits(number, GetMeasure(unit))
            ? QDS::UString::format("%." + std::to_string(acom.decimal_places) + "g", number).to_locale()
            : UI_write_number(number);
    return text + (symbol.empty() ? "" : " " + symbol);
}

std::string write_value(const QDS::EXP_generic& expression) {
    const QDS::Formula::Value& value = expression.GetValue();
    if (const auto* number = std::get_if<QDS::Formula::Number>(&value))
        return write_value(number->value, expression.GetUnit());
    const QDS::Part::Unit::TypeRef unit = EXP_ask_unit_to_take_along(&expression);  // of a point's coordinates
    if (!unit.IsValid()) return QDS::Formula::to_text(value);
    if (std::holds_alternative<QDS::Formula::List>(value)) return QDS::Formula::to_formula(value);  // for each number
    return QDS::Formula::to_text(value) + " " + GetLocalizedSymbol(unit);
}
