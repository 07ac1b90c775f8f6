// Angles are in radians, but for those that the user sees.
#pragma once
#include <numbers>

namespace QDS::Math {
constexpr double degree = std::numbers::pi / 180;
}
