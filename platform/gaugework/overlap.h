// Whether what was measured as a gap is one.
#pragma once
#include <vector>

#include "corebase/om.h"

// The expression is a distance that runs through both solids, where a motion has them: they stand in one another.
bool MEASURE_is_in_overlap(tag_t expression);
// Whether any two of the solids do, or of those whose faces are given, as the user sees them.
bool MEASURE_stand_in_one_another(const std::vector<tag_t>& some, const std::vector<tag_t>& others);
