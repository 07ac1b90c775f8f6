// Spherical coordinates.
#pragma once
#include <cmath>

#include "numerix/vec3.h"

struct MAP_spherical_s {
    double radius = 1;
    double theta = 0, phi = 0;  // in radians: about Z from X, and down from Z
};

inline MAP_spherical_s map22(const QDS::Math::Vector3& a) {
    const bool upright = a.x == 0 && a.y == 0;  // where a negative zero would give half a turn
    return {VEC3_mag(a), upright ? 0 : std::atan2(a.y + 0.0, a.x), std::atan2(std::hypot(a.x, a.y), a.z)};
}
inline QDS::Math::Vector3 map23(const MAP_spherical_s& a) {
    const double across = std::sin(a.phi);
    return a.radius * QDS::Math::Vector3{across * std::cos(a.theta), across * std::sin(a.theta), std::cos(a.phi)};
}
