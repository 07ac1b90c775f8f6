#include "gaugework/properties.h"

#include <algorithm>
#include <cmath>

#include "modelstore/context.h"
#include "modelstore/unit.h"

using namespace QDS;
using namespace QDS::Part::Unit;

int JAUTL_MEASURE_FACES_calculate_properties(const DLOG__ja_data_t* data, double* area, double* perimeter) {
    const auto faces = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!faces) return faces.error.code;
    const auto surface = Zelt::mass(*faces, Zelt::its_faces);
    const auto rim = Zelt::mass(*faces, Zelt::its_edges);
    if (!surface || !rim) return (surface ? rim : surface).error.code;
    *area = surface->amount;
    *perimeter = rim->amount;
    return 0;
}

int JAUTL_MEASURE_BODIES_calculate_properties(const DLOG__ja_data_t* data, double results[5], Math::Point3* centroid,
                                              Math::Matrix3* axes) {
    constexpr double density = 7.85e-6, gravity = 9.80665;  // kg/mm^3, m/s^2
    const auto bodies = JAUTL_ask_shape(JAUTL_ask_objects(data));
    if (!bodies) return bodies.error.code;
    const auto solid = Zelt::mass(*bodies);
    const auto surface = Zelt::mass(*bodies, Zelt::its_faces);
    if (!solid || !surface) return (solid ? surface : solid).error.code;

    const auto metric = [](MeasureRef measure) { return GetBaseType(Metric, measure); };
    const auto own = [](MeasureRef measure) { return GetBaseType(CONTEXT_ask_root_part(), measure); };
    const double mass = density * Convert(own(MEASURE_VOLUME), metric(MEASURE_VOLUME), solid->amount);
    const Zelt::Vec3 moments = solid->moments;
    const double values[] = {solid->amount, surface->amount, Convert(metric(MEASURE_MASS), own(MEASURE_MASS), mass),
                             std::sqrt((moments.x + moments.y + moments.z) / (2 * solid->amount)),
                             Convert(metric(MEASURE_FORCE), own(MEASURE_FORCE), mass * gravity)};
    std::ranges::copy(values, results);
    const auto& [origin, x, y, z] = solid->axes;
    *centroid = {origin.x, origin.y, origin.z};
    *axes = {{x.x, x.y, x.z}, {y.x, y.y, y.z}, {z.x, z.y, z.z}};
    return 0;
}
