/*
 * Adds the symbol of the work part's length unit, raised to the power, where that unit isn't a
 * usual one.
 */
#include "shapeaid/unit_label.h"

#include "modelstore/entry_unit.h"

using namespace QDS::Part::Unit;

std::string UI_label_length(const std::string& label, int power) {
    const TypeRef own = GetBaseType(CONTEXT_ask_work_part(), MEASURE_LENGTH);
    if (power == 0 || IsUsualType(own)) return label;
    return label + " (" + GetSymbolOfPower(own, power) + ")";
}
