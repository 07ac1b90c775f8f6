#include "tracer/nearest.h"

#include <algorithm>
#include <cmath>

#include "tracer/evc.h"

using QDS::Math::Point3;

// The nearest of evenly spread places, then the same again between its neighbours.
std::optional<double> em17a(tag_t curve, const Point3& point) {
    constexpr int steps = 64, rounds = 6;
    double limits[2];
    if (EVC_ask_curve_limits(curve, limits)) return std::nullopt;
    double low = limits[0], high = limits[1], nearest = low, least = INFINITY;
    for (int round = 0; round < rounds; ++round) {
        const double step = (high - low) / steps;
        for (int i = 0; i <= steps; ++i) {
            const double parameter = low + i * step;
            Point3 at;
            if (EVC_evaluate(curve, parameter, &at)) return std::nullopt;
            const double distance = std::hypot(at.x - point.x, at.y - point.y, at.z - point.z);
            if (distance >= least) continue;
            least = distance;
            nearest = parameter;
        }
        low = std::max(limits[0], nearest - step);
        high = std::min(limits[1], nearest + step);
    }
    return nearest;
}
