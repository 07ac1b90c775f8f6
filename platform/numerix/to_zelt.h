// Between the application's numbers and those of the geometric kernel.
#pragma once
#include "numerix/transform.h"
#include "zelt/geometry.h"

namespace QDS::Math {

constexpr Zelt::Vec3 to_zelt(const Point3& a) { return {a.x, a.y, a.z}; }
constexpr Zelt::Vec3 to_zelt(const Vector3& a) { return {a.x, a.y, a.z}; }
constexpr Zelt::Frame to_zelt(const Point3& origin, const Matrix3& axes) {
    return {to_zelt(origin), to_zelt(axes.x), to_zelt(axes.y), to_zelt(axes.z)};
}
// The frame takes an origin and three axes but no scale, so the scale goes into the axes: at 25.4,
// each becomes 25.4 long.
constexpr Zelt::Frame to_zelt(const Transform& at) {
    return to_zelt(at.origin, {at.scale * at.axes.x, at.scale * at.axes.y, at.scale * at.axes.z});
}
constexpr Point3 to_point(const Zelt::Vec3& a) { return {a.x, a.y, a.z}; }
constexpr Vector3 to_vector(const Zelt::Vec3& a) { return {a.x, a.y, a.z}; }
// Takes the axes as they are, so a frame that was made from a scaled transform gives axes of that
// length.
constexpr Matrix3 to_matrix(const Zelt::Frame& at) { return {to_vector(at.x), to_vector(at.y), to_vector(at.z)}; }

}  // namespace QDS::Math
