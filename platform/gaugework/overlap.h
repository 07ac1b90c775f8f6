// Whether what was measured as a gap is one.
#pragma once
#include "corebase/om.h"

// The expression is a distance that runs through both solids, where a motion has them: they stand in one another.
bool MEASURE_is_in_overlap(tag_t expression);
// Whether the solids do, or those whose faces are given, as the user sees them.
bool MEASURE_stand_in_one_another(tag_t first, tag_t second);
