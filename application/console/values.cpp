#include "application/console/values.h"

#include "userwords/user.h"

std::string write_value(const QDS::EXP_generic& expression) {
    const QDS::Formula::Value& value = expression.GetValue();
    const auto* number = std::get_if<QDS::Formula::Number>(&value);
    if (!number) return QDS::Formula::to_text(value);
    const std::string symbol = GetLocalizedSymbol(expression.GetUnit());
    return UI_write_number(number->value) + (symbol.empty() ? "" : " " + symbol);
}
