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
    const bool is_point = std::holds_alternative<QDS::Formula::Point>(value);
    const std::string symbol = is_point ? GetLocalizedSymbol(EXP_ask_unit_to_take_along(&expression)) : "";
    return QDS::Formula::to_text(value) + (symbol.empty() ? "" : " " + symbol);
}
