// What two solids share that stand in one another.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

struct SharedSpace {
    double volume = 0, surface = 0;  // both 0 where they are apart or only touch
};
Result<SharedSpace> shared_space(const Shape& one, const Shape& other);

}  // namespace QDS::Zelt
