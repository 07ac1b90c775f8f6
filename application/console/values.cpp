#include "application/console/values.h"

#include <cmath>

#include "modelstore/exp_units.h"
#include "numerix/acom.h"
#include "toolshelf/listed_value.h"
#include "userwords/user.h"

// 0.000004 m is more than nothing: it is 0.004 mm.
static bool is_little_of_much(double number, QDS::Part::Unit::TypeRef unit) {
    constexpr double much = 100;  // of the measure's first unit
    return unit.data().factor > much && std::abs(number) < 1 &&
           UI_write_number(number * unit.data().factor) != UI_write_number(0);
}

std::string write_value(double number, QDS::Part::Unit::TypeRef unit) {
    const std::string symbol = GetLocalizedSymbol(unit);
    const std::string text =
        LISTWIN_keeps_digits(number, GetMeasure(unit)) || is_little_of_much(number, unit)
            ? QDS::UString::format("%." + std::to_string(acom.decimal_places) + "g", number).to_locale()
            : UI_write_number(number);
    return text + (symbol.empty() ? "" : " " + symbol);
}

std::string write_value(const QDS::EXP_generic& expression) {
    const QDS::Formula::Value& value = expression.GetValue();
    if (const auto* number = std::get_if<QDS::Formula::Number>(&value))
        return write_value(number->value, expression.GetUnit());
    const QDS::Part::Unit::TypeRef unit = EXP_ask_unit_to_take_along(&expression);  // of a point's coordinates
    const bool has_coordinates =
        std::holds_alternative<QDS::Formula::Point>(value) || std::holds_alternative<QDS::Formula::Vector>(value);
    if (!unit.IsValid() || !has_coordinates) return QDS::Formula::to_text(value);
    return QDS::Formula::to_text(value) + " " + GetLocalizedSymbol(unit);
}
