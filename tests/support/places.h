// Comparing where things are.
#pragma once
#include <gmock/gmock.h>

#include "numerix/transform.h"

namespace QDS::Math {
inline void PrintTo(const Transform& at, std::ostream* out) {
    for (const Vector3& v : {at.origin - Point3(), at.axes.x, at.axes.y, at.axes.z})
        *out << "(" << v.x << ", " << v.y << ", " << v.z << ") ";
}
}  // namespace QDS::Math

// Of a Transform. X and Y need not have length 1; Z has to make them right-handed.
MATCHER_P3(IsPlacedAt, origin, x, y,
           ("is at " + testing::PrintToString(QDS::Math::Transform{origin, {x, y, VEC3_cross(x, y)}}))) {
    QDS::Math::Matrix3 axes;
    const auto is_nil = [](const QDS::Math::Vector3& difference) { return VEC3_mag(difference) < 1e-6; };
    return MTX3_init(axes, x, y) && is_nil(arg.origin - origin) && is_nil(arg.axes.x - axes.x) &&
           is_nil(arg.axes.y - axes.y) && is_nil(arg.axes.z - axes.z);
}
inline auto IsAt(QDS::Math::Point3 origin, QDS::Math::Vector3 x = {1, 0, 0}, QDS::Math::Vector3 y = {0, 1, 0}) {
    return IsPlacedAt(origin, x, y);
}
