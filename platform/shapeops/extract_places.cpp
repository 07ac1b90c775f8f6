// Tells which of a link's new pieces lies where one of its former pieces did.
#include <algorithm>
#include <cmath>
#include <optional>

#include "shapeops/extract_source.h"

using namespace QDS;

namespace {

struct Place {
    Zelt::Kind kind = Zelt::no_kind;
    Zelt::Vec3 centre, direction;  // of a plane's normal, else along the axis
    double radius = 0;
};

Place place_of(const Zelt::Shape& shape) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(shape);
    const Zelt::Result<Zelt::Mass> mass = Zelt::mass(shape);
    if (!form || !mass) return {};
    return {form->kind, mass->axes.origin, form->at.z, form->radius};
}

// How far apart they are across their planes or between their axes: sizes may differ. What lies in one plane or on one
// axis is told apart by centre and radius. Endless where one can't stand for the other. Which side of a plane is the
// body's doesn't count: a scaled copy doesn't tell.
double distance(const Place& a, const Place& b) {
    constexpr double parallel = 0.999, weight_of_rest = 1e-3;
    if (a.kind == Zelt::no_kind || a.kind != b.kind || std::abs(dot(a.direction, b.direction)) < parallel)
        return HUGE_VAL;
    const Zelt::Vec3 way = b.centre - a.centre, along = dot(way, a.direction) * a.direction;
    return Zelt::length(a.kind == Zelt::a_plane ? along : way - along) +
           weight_of_rest * (Zelt::length(way) + std::abs(a.radius - b.radius));
}

std::optional<std::size_t> nearest(const Place& place, const std::vector<Place>& others) {
    std::optional<std::size_t> found;
    double least = HUGE_VAL;
    for (std::size_t i = 0; i < others.size(); ++i)
        if (const double away = distance(place, others[i]); away < least) {
            least = away;
            found = i;
        }
    return found;
}

}  // namespace

std::map<std::size_t, std::size_t> EXTRACT_match_places(const std::vector<Zelt::Shape>& pieces,
                                                        const std::vector<Zelt::Shape>& former) {
    std::vector<Place> now, before;
    std::ranges::transform(pieces, back_inserter(now), place_of);
    std::ranges::transform(former, back_inserter(before), place_of);
    std::map<std::size_t, std::size_t> matches;
    for (std::size_t known = 0;; known = matches.size()) {
        for (std::size_t i = 0; i < now.size(); ++i) {
            const std::optional<std::size_t> match = nearest(now[i], before);
            if (!match || nearest(before[*match], now) != i) continue;
            matches[i] = *match;
            now[i] = before[*match] = {};
        }
        if (matches.size() == known) return matches;
    }
}
