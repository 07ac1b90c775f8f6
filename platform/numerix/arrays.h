// Points and orientations in arrays of numbers, as older functions hand them over.
#pragma once
#include "numerix/mtx3.h"

namespace QDS::Math {

constexpr Point3 read_point(const double xyz[3]) { return {xyz[0], xyz[1], xyz[2]}; }
constexpr Vector3 read_vector(const double xyz[3]) { return {xyz[0], xyz[1], xyz[2]}; }
constexpr Matrix3 read_matrix(const double rows[9]) {
    return {read_vector(rows), read_vector(rows + 3), read_vector(rows + 6)};
}

constexpr void write(const Vector3& from, double xyz[3]) {
    xyz[0] = from.x;
    xyz[1] = from.y;
    xyz[2] = from.z;
}
constexpr void write(const Point3& from, double xyz[3]) { write(from - Point3(), xyz); }
constexpr void write(const Matrix3& from, double rows[9]) {
    write(from.x, rows);
    write(from.y, rows + 3);
    write(from.z, rows + 6);
}

}  // namespace QDS::Math
