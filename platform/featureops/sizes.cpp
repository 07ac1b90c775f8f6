#include "featureops/sizes.h"

#include "corebase/quote.h"
#include "featureops/modl.h"
#include "numerix/angles.h"

using namespace QDS;
using Zelt::Failure;

static double ask_size(const EXP_generic& expression, const char* kind, Part::Unit::MeasureRef measure) {
    const Formula::Value& value = expression.GetValue();
    const auto* number = std::get_if<Formula::Number>(&value);
    if (number && number->dimensions == Part::Unit::Dimensions()) return number->value;
    if (!number || number->dimensions != GetDimensions(measure))
        throw Failure{Zelt::unsuitable,
                      STR_quote(expression.GetVarName()) + " is no " + kind + ": " + Formula::to_text(value)};
    const auto system = static_cast<Part::Unit::System>(PART_ask_units(PART_ask_part_of_object(expression.tag())));
    return Convert(number->scale, GetScale(GetBaseType(system, measure)), number->value);
}
double MODL_ask_length(const EXP_generic& expression) {
    return ask_size(expression, "length", Part::Unit::MeasureRef(MEASURE_LENGTH));
}
double MODL_ask_angle(const EXP_generic& expression) {
    return Math::degree * ask_size(expression, "angle", Part::Unit::MeasureRef(MEASURE_ANGLE));
}

EXP_generic* MODL_feature::GetExpression(const std::string& role) const {
    for (const auto& [its_role, tag] : m_parameters.get())
        if (auto* expression = TAG_ask<EXP_generic>(tag); expression && its_role == role) return expression;
    return nullptr;
}
std::optional<double> MODL_feature::GetParameter(const std::string& role) const try {
    const EXP_generic* expression = GetExpression(role);
    return expression ? std::optional(MODL_ask_length(*expression)) : std::nullopt;
} catch (const Failure&) { return {}; }
