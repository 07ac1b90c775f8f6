// Points and vectors of the model's space. They are three doubles in a row, as records and raw arrays have them.
#pragma once

namespace QDS::Math {

struct Vector3 {
    double x = 0, y = 0, z = 0;
    bool operator==(const Vector3&) const = default;
    void fields(auto& archive) { archive(x, y, z); }
};
struct Point3 {
    double x = 0, y = 0, z = 0;
    bool operator==(const Point3&) const = default;
    void fields(auto& archive) { archive(x, y, z); }
};

constexpr Vector3 operator+(const Vector3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Vector3 operator-(const Vector3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Vector3 operator-(const Vector3& a) { return {-a.x, -a.y, -a.z}; }
constexpr Vector3 operator*(double s, const Vector3& a) { return {s * a.x, s * a.y, s * a.z}; }
constexpr Vector3 operator-(const Point3& a, const Point3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
constexpr Point3 operator+(const Point3& a, const Vector3& b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
constexpr Point3 operator-(const Point3& a, const Vector3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }

}  // namespace QDS::Math

constexpr double VEC3_length_tolerance = 1e-10;  // what is no longer has no direction

double VEC3_dot(const QDS::Math::Vector3& a, const QDS::Math::Vector3& b);
QDS::Math::Vector3 VEC3_cross(const QDS::Math::Vector3& a, const QDS::Math::Vector3& b);
double VEC3_mag(const QDS::Math::Vector3& a);
// Answers the former length; 0, with the vector as it was, when that isn't above the tolerance.
double VEC3_unitize(QDS::Math::Vector3& a, double tolerance = VEC3_length_tolerance);
// From one vector to the other about an axis at right angles to both: above -pi, up to pi.
double VEC3_angle_between(const QDS::Math::Vector3& from, const QDS::Math::Vector3& to, const QDS::Math::Vector3& axis);
// The tolerance is an angle. Opposite vectors are parallel, too.
bool VEC3_is_parallel(const QDS::Math::Vector3& a, const QDS::Math::Vector3& b, double tolerance);
bool VEC3_is_perpendicular(const QDS::Math::Vector3& a, const QDS::Math::Vector3& b, double tolerance);
