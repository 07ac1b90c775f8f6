// Boxes that are found at once.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<Ruler> loose_box(const Shape& shape);  // around free forms it may be larger than their box()

}  // namespace QDS::Zelt
