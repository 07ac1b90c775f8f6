// Several objects as one.
#pragma once
#include <vector>

#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Placed {
    Shape shape;
    double density = 1;
    Frame at{};  // where it stands
};
// With densities the amount is a mass, and the moments are those of the mass. Next to solids, what has no volume counts
// for nothing. A shape is weighed once, wherever it stands.
Result<Mass> weigh(const std::vector<Placed>& objects, Matter matter = itself);

}  // namespace QDS::Zelt
