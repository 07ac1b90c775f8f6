/*
 * Orders candidate points into a chain from a given start to a given end by going to the nearest
 * remaining point each time. Positions are first converted to work space, and a request whose
 * start or end is not among the candidates gives an empty chain.
 */
#include <optional>

#include "modelaid/px.h"
#include "modelstore/context.h"
#include "numerix/eq.h"
#include "numerix/to_zelt.h"
#include "src/selection/point_methods.h"

SEL__point_s SEL__read_point(tag_t object) {
    SEL__point_s point{QDS::Math::to_point(QDS::Zelt::form(PX_ask_seen_shape(object))->at.origin), object};
    CONTEXT_adjust_point(CONTEXT_displayed_space, point.at, CONTEXT_work_space, point.at);
    return point;
}

// Among those that are as near, the first.
static SEL__points::const_iterator find_nearest(const SEL__points& points, const QDS::Math::Point3& to) {
    auto best = points.begin();
    // A later point wins only if it is nearer by more than the tolerance: at 0.01, a 4.995 does
    // not displace an earlier 5.
    for (auto point = points.begin(); point != points.end(); ++point)
        if (h300(best->at, to) > h300(point->at, to) + EQ_ask_length_tolerance()) best = point;
    return best;
}

SEL__points SEL__build_point_chain(const SEL__chain_request_s& request, bool keep_coincident) {
    std::optional<SEL__point_s> start, end;
    SEL__points left;
    for (const tag_t object : request.candidates) {
        const SEL__point_s point = SEL__read_point(object);
        if (object == request.start) start = point;
        if (object == request.end) end = point;
        if (object != request.start && object != request.end) left.push_back(point);
    }
    if (!start || !end) return {};

    // The end comes last of all, and only once the chain has left its start, or can go nowhere else.
    SEL__points chain{*start};
    for (bool end_is_offered = false;;) {
        if (!end_is_offered && (chain.size() > 1 || request.candidates.size() < 3 || left.empty())) {
            left.push_back(*end);
            end_is_offered = true;
        }
        const auto nearest = find_nearest(left, chain.back().at);
        // A coincident point is left out of the chain but still erased below, so every round
        // shortens the list and the loop reaches the end.
        if (keep_coincident || !h302(nearest->at, chain.back().at)) chain.push_back(*nearest);
        if (nearest->object == request.end) return chain;
        left.erase(nearest);
    }
}
