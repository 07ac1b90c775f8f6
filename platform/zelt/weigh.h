// Several objects as one.
#pragma once
#include <vector>

#include "zelt/geometry.h"

namespace QDS::Zelt {

struct Placed {  // an object where it stands, and what it is made of
    Shape shape;
    Frame at{};
    double density = 1;
};
// With densities the amount is a mass, and the moments are those of the mass. Next to solids, what has no volume counts
// for nothing. A shape is weighed once, wherever it stands.
Result<Mass> weigh(const std::vector<Placed>& objects, Matter matter = itself);

}  // namespace QDS::Zelt
