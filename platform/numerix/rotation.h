// Rotations about an axis through the origin.
#pragma once
#include <cmath>

#include "numerix/mtx3.h"

// matrix * vector turns the vector about the axis, of length 1, by the right-hand rule.
inline QDS::Math::Matrix3 MTX3_rot_about_axis(const QDS::Math::Vector3& axis, double angle) {
    const double c = std::cos(angle), s = std::sin(angle);
    const auto row = [&](const QDS::Math::Vector3& unit) {
        return c * unit + s * VEC3_cross(unit, axis) + (1 - c) * VEC3_dot(axis, unit) * axis;
    };
    return {row({1, 0, 0}), row({0, 1, 0}), row({0, 0, 1})};
}
