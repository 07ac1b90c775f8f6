// Whether what was measured as a gap is one.
#pragma once
#include <vector>

#include "proofline/check.h"

// Whether the expression is a distance between solids that stand in one another there, where a motion has them.
MQC_overlap_e MEASURE_ask_overlap(tag_t expression);
// Whether any two of the solids do, or of those whose faces are given, as the user sees them.
MQC_overlap_e MEASURE_ask_overlap_of_solids(const std::vector<tag_t>& some, const std::vector<tag_t>& others);
