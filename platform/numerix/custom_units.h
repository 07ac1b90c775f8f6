// Units that users define. Which of them a part knows is in modelstore/unit_table.h.
#pragma once
#include "numerix/units.h"

namespace QDS::Part::Unit {

// Equal arguments give the same unit, which lasts for the session: whoever holds it, in whatever part or undo step, can
// still convert. The conversion leads to the measure's metric base unit. Empty unless its factor is above zero.
TypeRef GetCustomType(MeasureRef measure, const std::string& name, const std::string& symbol,
                      const ConversionData& conversion);
bool IsUserDefined(TypeRef type);

MeasureRef GetMeasureWithName(std::string_view name);

}  // namespace QDS::Part::Unit
