// When two things count as equal.
#pragma once
#include "numerix/vec3.h"

constexpr double EQ_ask_length_tolerance() { return 1e-8; }

inline double h300(const QDS::Math::Point3& a, const QDS::Math::Point3& b) { return VEC3_mag(a - b); }  // distance
inline bool h302(const QDS::Math::Point3& a, const QDS::Math::Point3& b) {                              // they coincide
    return h300(a, b) <= EQ_ask_length_tolerance();
}
