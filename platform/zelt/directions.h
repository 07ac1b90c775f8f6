// Directions of length 1.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

// What is no longer than 1e-10 has no direction, and gives the other one.
inline Vec3 unit(Vec3 a, Vec3 otherwise = {}) {
    const double size = length(a);
    return size > 1e-10 ? 1 / size * a : otherwise;
}

}  // namespace QDS::Zelt
