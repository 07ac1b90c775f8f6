// For a field that takes a length in the work part's preferred unit, and shows no unit itself, such as a BLK_LinearDim.
#pragma once
#include <optional>

#include "corebase/text.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp.h"
#include "modelstore/part.h"

inline std::string label_of_length(const std::string& name) {
    const auto unit = QDS::Part::Unit::GetDefaultType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
    return name + " (" + GetLocalizedSymbol(unit) + ")";
}

// What it starts with, in a metric part and in an English one.
inline std::string propose_length(double millimeters, double inches) {
    const tag_t part = CONTEXT_ask_work_part();
    const double length = PART_ask_units(part) == PART_metric ? millimeters : inches;
    return QDS::UString::format("%.4g", QDS::Part::Unit::ToEntryUnit(part, MEASURE_LENGTH, length)).to_locale();
}

// What its formula comes to, in the unit of the work part's geometry. None where that is no length. The way back is
// ToEntryUnit.
inline std::optional<double> ask_typed_length(const std::string& formula) {
    const tag_t part = CONTEXT_ask_work_part();
    const auto typed = QDS::Part::Unit::GetDefaultType(part, MEASURE_LENGTH);
    const QDS::Formula::Value value = EXP_ask_value_of_exp_str(part, formula, typed);
    const auto* number = std::get_if<QDS::Formula::Number>(&value);
    if (!number) return std::nullopt;
    return Convert(typed, QDS::Part::Unit::GetBaseType(part, MEASURE_LENGTH), number->value);
}
