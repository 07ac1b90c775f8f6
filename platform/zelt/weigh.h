// Solids of several materials as one.
#pragma once
#include <utility>
#include <vector>

#include "zelt/geometry.h"

namespace QDS::Zelt {

// Each solid comes with its density. The amount is the mass, and the moments are those of the mass.
Result<Mass> weigh(const std::vector<std::pair<Shape, double>>& solids);

}  // namespace QDS::Zelt
