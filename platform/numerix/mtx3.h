// Orientations. The rows of a matrix are the X, Y and Z axes of a local space, so a local point lies at
// origin + x * row 0 + y * row 1 + z * row 2. All libraries keep to that.
#pragma once
#include "numerix/vec3.h"

namespace QDS::Math {

struct Matrix3 {
    Vector3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1};
    bool operator==(const Matrix3&) const = default;
    void fields(auto& archive) { archive(x, y, z); }
};

// From the local space to the one in which the axes are given, and back.
constexpr Vector3 operator*(const Vector3& local, const Matrix3& axes) {
    return local.x * axes.x + local.y * axes.y + local.z * axes.z;
}
inline Vector3 operator*(const Matrix3& axes, const Vector3& a) {
    return {VEC3_dot(axes.x, a), VEC3_dot(axes.y, a), VEC3_dot(axes.z, a)};
}

}  // namespace QDS::Math

// Mind the order: the result is b * a. When the axes b are given in the space of the axes a, it is where they truly
// lie.
QDS::Math::Matrix3 MTX3_multiply(const QDS::Math::Matrix3& a, const QDS::Math::Matrix3& b);
// Axes along x, with y on the side of the given one. False, with the matrix as it was, when the two don't span a plane.
bool MTX3_init(QDS::Math::Matrix3& matrix, QDS::Math::Vector3 x, QDS::Math::Vector3 y);
