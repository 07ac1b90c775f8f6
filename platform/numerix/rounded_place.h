// Whether two spaces stand in the same place. Different ways there, as by turns to and fro, differ by rounding.
#pragma once
#include <array>
#include <cmath>

#include "numerix/transform.h"

namespace QDS::Math {

using RoundedPlace = std::array<long long, 12>;  // to a millionth

inline RoundedPlace round_place(const Transform& place) {
    RoundedPlace rounded;
    auto next = rounded.begin();
    for (const Point3& corner : {Point3{}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
        const auto [x, y, z] = place(corner);
        for (const double number : {x, y, z}) *next++ = std::llround(number * 1e6);
    }
    return rounded;
}

}  // namespace QDS::Math
