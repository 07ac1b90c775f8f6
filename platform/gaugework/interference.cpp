#include "gaugework/interference.h"

#include <algorithm>
#include <cmath>

#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"

using namespace QDS;
using namespace QDS::Part::Unit;

// In the space of the first.
static Zelt::Result<double> find_common_volume(const Zelt::Shape& one, const Zelt::Shape& other, double thinnest) {
    const auto common = Zelt::combine(Zelt::common, *Zelt::adopt(1, one), {*Zelt::adopt(2, other)});
    if (common.error.code == Zelt::nothing_there) return {0};
    if (!common) return {0, common.error};
    const auto volume = Zelt::mass(common->shape), surface = Zelt::mass(common->shape, Zelt::its_faces);
    if (!volume || !surface) return {0, (volume ? surface : volume).error};
    const double thickness = 2 * volume->amount / surface->amount;
    return {thickness < thinnest ? 0 : volume->amount};
}

Zelt::Result<double> MEASURE_interference::ask_common_volume(tag_t one, tag_t other) {
    const Math::Transform place = PX_ask_seen_transform(one);
    const Math::Transform between = place.inverse()(PX_ask_seen_transform(other));
    Pair pair{OCC_ask_original(one), OCC_ask_original(other), {}};
    constexpr double same_place = 1e-8;
    const auto [origin, axes, scale] = between;
    const double numbers[] = {origin.x, origin.y, origin.z, axes.x.x, axes.x.y, axes.x.z, axes.y.x,
                              axes.y.y, axes.y.z, axes.z.x, axes.z.y, axes.z.z, scale};
    std::ranges::transform(numbers, pair.place.begin(),
                           [](double number) { return std::llround(number / same_place); });
    const auto [known, is_new] = m_known.try_emplace(pair);
    if (is_new) {
        const double thinnest = Convert(GetBaseType(Metric, MEASURE_LENGTH),
                                        GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH), m_thinnest / place.scale);
        const auto shape_of = [](tag_t body) { return TAG_ask<RM_entity>(body)->GetShape(); };
        known->second =
            find_common_volume(shape_of(pair.one), *Zelt::moved(shape_of(pair.other), to_zelt(between)), thinnest);
    }
    return {std::pow(place.scale, 3) * known->second.value, known->second.error};
}
