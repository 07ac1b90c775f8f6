// Whether what was measured as a gap is one.
#pragma once
#include "corebase/om.h"

// The expression is a distance that runs through both solids, where a motion has them: they stand in one another.
bool MEASURE_is_in_overlap(tag_t expression);
