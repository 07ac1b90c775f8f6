#include "gaugework/interference.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "modelaid/px.h"
#include "modelstore/context.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"
#include "occtree/original.h"
#include "zelt/shared_space.h"

using namespace QDS;
using namespace QDS::Part::Unit;

namespace {
struct Pair {  // of parts' bodies, and how the other stands to the one
    std::weak_ptr<const Zelt::Kernel> one, other;
    std::array<long long, 13> place;
    bool operator<(const Pair& pair) const {
        if (place != pair.place) return place < pair.place;
        if (one.owner_before(pair.one) || pair.one.owner_before(one)) return one.owner_before(pair.one);
        return other.owner_before(pair.other);
    }
};
}  // namespace

// A bolt in its hole is the same in all copies, and stays so until one of them changes or moves. That is asked again
// and again: by each list of checks, and on the way of a motion.
// In the space of the first.
static const Zelt::Result<Zelt::SharedSpace>& ask_common(const Zelt::Shape& one, const Zelt::Shape& other,
                                                         const Math::Transform& between) {
    constexpr std::size_t most = 10000;
    constexpr double same_place = 1e-8;
    static auto& known = *new std::map<Pair, Zelt::Result<Zelt::SharedSpace>>;
    const auto [origin, axes, scale] = between;
    const double numbers[] = {origin.x, origin.y, origin.z, axes.x.x, axes.x.y, axes.x.z, axes.y.x,
                              axes.y.y, axes.y.z, axes.z.x, axes.z.y, axes.z.z, scale};
    Pair pair{one, other, {}};
    std::ranges::transform(numbers, pair.place.begin(),
                           [](double number) { return std::llround(number / same_place); });
    if (const auto found = known.find(pair); found != known.end()) return found->second;
    if (known.size() == most) known.clear();
    return known[pair] = Zelt::shared_space(one, *Zelt::moved(other, to_zelt(between)));
}

Zelt::Result<double> MEASURE_interference::ask_common_volume(tag_t one, tag_t other) const {
    const Math::Transform place = PX_ask_seen_transform(one);
    const auto shape_of = [](tag_t body) { return TAG_ask<RM_entity>(OCC_ask_original(body))->GetShape(); };
    const auto& [common, error] =
        ask_common(shape_of(one), shape_of(other), place.inverse()(PX_ask_seen_transform(other)));
    const double thinnest = Convert(GetBaseType(Metric, MEASURE_LENGTH),
                                    GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH), m_thinnest / place.scale);
    const bool is_thin = 2 * common.volume < thinnest * common.surface;
    return {is_thin ? 0 : std::pow(place.scale, 3) * common.volume, error};
}
