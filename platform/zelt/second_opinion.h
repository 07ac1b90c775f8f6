// The kernel's own search for the nearest points, to hold ours against. It is slower, and misses more on round faces.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {
Result<Ruler> distance_by_kernel(const Shape& a, const Shape& b);
}
