// Geometry that the graphics of a measurement and its label have in common.
#pragma once
#include <algorithm>
#include <cmath>

#include "viewkit/disp_obj.h"

// About an axis of length 1, by an angle in radians.
inline QDS::Math::Vector3 DLOG__turn(const QDS::Math::Vector3& vector, const QDS::Math::Vector3& axis, double angle) {
    return std::cos(angle) * vector + std::sin(angle) * VEC3_cross(axis, vector) +
           (1 - std::cos(angle)) * VEC3_dot(axis, vector) * axis;
}

inline void DLOG__widen_box(DISP_OBJ_box_s* box, const QDS::Math::Point3& point) {
    using QDS::Math::Point3;
    for (double Point3::*coordinate : {&Point3::x, &Point3::y, &Point3::z}) {
        box->low.*coordinate = std::min(box->low.*coordinate, point.*coordinate);
        box->high.*coordinate = std::max(box->high.*coordinate, point.*coordinate);
    }
}
