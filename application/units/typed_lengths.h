// For a field that takes a length in the work part's preferred unit, and shows no unit itself.
#pragma once
#include "corebase/text.h"
#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "modelstore/part.h"

// The part's own unit goes without saying.
inline std::string label_of_length(const std::string& name) {
    const tag_t part = CONTEXT_ask_work_part();
    if (!QDS::Part::Unit::PrefersAnotherType(part, MEASURE_LENGTH)) return name;
    return name + " (" + GetLocalizedSymbol(QDS::Part::Unit::GetDefaultType(part, MEASURE_LENGTH)) + ")";
}

// What it starts with, in a metric part and in an English one.
inline std::string propose_length(double millimeters, double inches) {
    const tag_t part = CONTEXT_ask_work_part();
    const double length = PART_ask_units(part) == PART_metric ? millimeters : inches;
    return QDS::UString::format("%.4g", QDS::Part::Unit::ToEntryUnit(part, MEASURE_LENGTH, length)).to_locale();
}
