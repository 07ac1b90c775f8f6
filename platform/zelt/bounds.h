// Boxes that are found at once.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

Result<Ruler> loose_box(const Shape& shape);           // around free forms it may be larger than their box()
bool are_apart(const Ruler& one, const Ruler& other);  // of two boxes

}  // namespace QDS::Zelt
