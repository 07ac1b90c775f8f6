/*
 * Inverts and checks transforms, and turns them into 4x4 matrices and back. The inverse relies on
 * what is_sound tests: axes of length 1 at right angles and a scale above zero.
 */
#include "numerix/transform.h"

#include <cmath>

namespace QDS::Math {

Transform Transform::inverse() const {
    // For such axes the transpose undoes the rotation.
    const Matrix3 back{{axes.x.x, axes.y.x, axes.z.x}, {axes.x.y, axes.y.y, axes.z.y}, {axes.x.z, axes.y.z, axes.z.z}};
    // An origin of (10, 0, 0) with scale 2 and plain axes gives (-5, 0, 0) with scale 0.5.
    return {Point3() + (1 / scale) * ((Point3() - origin) * back), back, 1 / scale};
}

bool Transform::is_sound() const {
    constexpr double tolerance = 1e-6;
    // Comparing with NaN is false, so NaN fails too.
    const auto is = [](double value, double wanted) { return std::abs(value - wanted) < tolerance; };
    const auto& [x, y, z] = axes;
    return std::isfinite(VEC3_mag(origin - Point3())) && std::isfinite(scale) && scale > 0 && is(VEC3_mag(x), 1) &&
           is(VEC3_mag(y), 1) && is(VEC3_mag(z), 1) && is(VEC3_dot(x, y), 0) && is(VEC3_dot(y, z), 0) &&
           is(VEC3_dot(z, x), 0);
}

std::array<double, 16> Transform::to_4x4() const {
    const Vector3 x = scale * axes.x, y = scale * axes.y, z = scale * axes.z;
    return {x.x, y.x, z.x, origin.x, x.y, y.y, z.y, origin.y, x.z, y.z, z.z, origin.z, 0, 0, 0, 1};
}

Transform Transform::from_4x4(const double m[16]) {
    const Vector3 x{m[0], m[4], m[8]}, y{m[1], m[5], m[9]}, z{m[2], m[6], m[10]};
    // The x column alone sets the scale, so the columns must be equally long. A zero column fails
    // is_sound later.
    const double scale = VEC3_mag(x);
    return {{m[3], m[7], m[11]}, {(1 / scale) * x, (1 / scale) * y, (1 / scale) * z}, scale};
}

}  // namespace QDS::Math
