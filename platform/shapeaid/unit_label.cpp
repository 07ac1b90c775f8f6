#include "shapeaid/unit_label.h"

#include <cstdlib>

#include "modelstore/context.h"
#include "modelstore/entry_unit.h"
#include "modelstore/part.h"

using namespace QDS::Part::Unit;

std::string UI_label_length(const std::string& label, int power) {
    const tag_t part = CONTEXT_ask_work_part();
    const bool is_seen_otherwise = PART_ask_units(part) != PART_ask_units(CONTEXT_ask_root_part());
    if (power == 0 || (!is_seen_otherwise && !PrefersAnotherType(part, MEASURE_LENGTH))) return label;
    std::string unit(GetLocalizedSymbol(GetBaseType(part, MEASURE_LENGTH)));
    if (power < 0) unit = "1/" + unit;
    if (std::abs(power) > 1) unit += "^" + std::to_string(std::abs(power));
    return label + " (" + unit + ")";
}
