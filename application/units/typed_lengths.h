// For a field that takes a length in the work part's preferred unit, and shows no unit itself.
#pragma once
#include "corebase/text.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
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
