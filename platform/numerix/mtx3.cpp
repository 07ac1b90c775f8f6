/*
 * Chains orientations and builds right-handed ones from two directions.
 */
#include "numerix/mtx3.h"

using QDS::Math::Matrix3;
using QDS::Math::Vector3;

Matrix3 MTX3_multiply(const Matrix3& a, const Matrix3& b) { return {b.x * a, b.y * a, b.z * a}; }

bool MTX3_init(Matrix3& matrix, Vector3 x, Vector3 y) {
    if (!VEC3_unitize(x) || !VEC3_unitize(y)) return false;
    Vector3 z = VEC3_cross(x, y);
    // Parallel directions have a zero cross product, which can't be unitized.
    if (!VEC3_unitize(z)) return false;
    // The given y may be slanted, so the cross product of z and x replaces it.
    matrix = {x, VEC3_cross(z, x), z};
    return true;
}
