#include "numerix/vec3.h"

#include <cmath>

using QDS::Math::Vector3;

double VEC3_dot(const Vector3& a, const Vector3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
Vector3 VEC3_cross(const Vector3& a, const Vector3& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}
double VEC3_mag(const Vector3& a) { return std::hypot(a.x, a.y, a.z); }

double VEC3_unitize(Vector3& a, double tolerance) {
    const double length = VEC3_mag(a);
    if (!(length > tolerance)) return 0;
    a = {a.x / length, a.y / length, a.z / length};
    return length;
}

double VEC3_angle_between(const Vector3& from, const Vector3& to, const Vector3& axis) {
    const Vector3 across = VEC3_cross(from, to);
    const double angle = std::atan2(VEC3_mag(across), VEC3_dot(from, to));
    return VEC3_dot(across, axis) < 0 ? -angle : angle;
}

bool VEC3_is_parallel(const Vector3& a, const Vector3& b, double tolerance) {
    return VEC3_mag(VEC3_cross(a, b)) <= tolerance * VEC3_mag(a) * VEC3_mag(b);
}
bool VEC3_is_perpendicular(const Vector3& a, const Vector3& b, double tolerance) {
    return std::abs(VEC3_dot(a, b)) <= tolerance * VEC3_mag(a) * VEC3_mag(b);
}
