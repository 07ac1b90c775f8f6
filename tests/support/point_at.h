// Comparing a point with coordinates.
#pragma once
#include <gmock/gmock.h>

#include <cmath>

MATCHER_P3(IsAt, x, y, z, "") {
    *result_listener << "which is (" << arg.x << ", " << arg.y << ", " << arg.z << ")";
    return std::hypot(arg.x - x, arg.y - y, arg.z - z) < 1e-6;
}
