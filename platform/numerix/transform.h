// Transforms: where one space stands in another, and how long its unit is there.
#pragma once
#include <array>

#include "numerix/mtx3.h"

namespace QDS::Math {

struct Transform {
    Point3 origin{};
    Matrix3 axes{};  // of length 1, at right angles
    double scale = 1;

    constexpr Point3 operator()(const Point3& local) const { return origin + scale * ((local - Point3()) * axes); }
    constexpr Vector3 operator()(const Vector3& direction) const { return direction * axes; }  // keeps its length
    constexpr Matrix3 operator()(const Matrix3& a) const { return {a.x * axes, a.y * axes, a.z * axes}; }
    // First the inner one, then this one.
    constexpr Transform operator()(const Transform& inner) const {
        return {(*this)(inner.origin), (*this)(inner.axes), scale * inner.scale};
    }
    Transform inverse() const;
    bool is_sound() const;  // finite, with a scale above zero and axes as they should be

    // As callers from outside have it: 4x4 by rows, with the origin in the last column.
    std::array<double, 16> to_4x4() const;
    static Transform from_4x4(const double matrix[16]);

    bool operator==(const Transform&) const = default;
    void fields(auto& archive) { archive(origin, axes, scale); }
};

}  // namespace QDS::Math
