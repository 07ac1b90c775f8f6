// Tells which of a link's new pieces lies where one of its former pieces did.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "shapeops/extract_source.h"
#include "zelt/bounds.h"

using namespace QDS;

namespace {

struct Place {
    Zelt::Kind kind = Zelt::no_kind;
    Zelt::Vec3 centre, direction{};     // of a solid's plane: out of it; else along its axis or normal, or none
    double radius = 0;                  // negative where the solid lies around it
    Zelt::Vec3 middle{};                // of the piece itself
    double size = 0;                    // of a plane: length and width together
    bool fits = false;                  // exactly where a former one was: it may have passed others, but not around it
    std::optional<Zelt::Ruler> lost{};  // the box that it must lie in to be found again
};
using Places = std::vector<Place>;

constexpr double parallel = 0.999;
constexpr Zelt::Kind with_direction[] = {Zelt::a_line,     Zelt::a_circle, Zelt::an_ellipse, Zelt::a_plane,
                                         Zelt::a_cylinder, Zelt::a_cone,   Zelt::a_torus};

bool is_solid(const Zelt::Copy& copy) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(copy.whole);
    return form && form->kind == Zelt::a_solid;
}

Place place_of(const Zelt::Shape& shape, bool of_solid) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(shape);
    if (!form) return {};
    if (!std::ranges::count(with_direction, form->kind)) {
        const Zelt::Result<Zelt::Mass> mass = Zelt::mass(shape);  // slow
        if (!mass) return {};
        return {.kind = form->kind, .centre = mass->axes.origin, .middle = mass->axes.origin};
    }
    const Zelt::Result<Zelt::Spot> middle = Zelt::evaluate(shape, (form->u0 + form->u1) / 2, (form->v0 + form->v1) / 2);
    if (!middle) return {};
    Place place{form->kind, middle->point, form->at.z, form->radius, middle->point};
    const Zelt::Vec3 way = middle->point - form->at.origin;
    if (form->kind != Zelt::a_plane && form->kind != Zelt::a_line)
        place.centre = form->at.origin + dot(way, place.direction) * place.direction;
    if (!of_solid || form->kind == Zelt::a_torus) return place;
    if (form->kind == Zelt::a_plane) {
        place.direction = middle->normal;
        place.size = form->u1 - form->u0 + form->v1 - form->v0;
    }
    if (dot(middle->normal, way) < 0) place.radius = -place.radius;
    return place;
}
Places places_of(const Zelt::Copy& copy, bool of_solid) {
    Places places;
    for (const Zelt::Shape& piece : of_solid ? Zelt::as_in(copy.whole, copy.pieces) : copy.pieces)
        places.push_back(place_of(piece, of_solid));
    return places;
}

// Whether the present one can stand for the former, however large it is.
bool can_succeed(const Place& now, const Place& before, bool of_solid) {
    if (now.kind == Zelt::no_kind || now.kind != before.kind || now.radius * before.radius < 0) return false;
    if (before.lost && Zelt::are_apart({now.centre, now.centre}, *before.lost)) return false;
    const double turn = dot(now.direction, before.direction);
    const bool has_direction = dot(now.direction, now.direction) > 0;
    return !has_direction || (of_solid && now.kind == Zelt::a_plane ? turn : std::abs(turn)) >= parallel;
}

// How far apart they are across their planes, between their axes, or else between their centres: sizes may differ. What
// lies in one plane or on one axis is told apart by centre and radius. Endless where one can't stand for the other.
double distance(const Place& a, const Place& b, bool of_solid, double weight_of_rest = 1e-3) {
    if (!can_succeed(a, b, of_solid)) return HUGE_VAL;
    const Zelt::Vec3 way = b.centre - a.centre, along = dot(way, a.direction) * a.direction;
    // Bores may all have moved farther than they lie apart.
    const double size = std::min(std::abs(a.radius), std::abs(b.radius)),
                 misfit = size > 0 ? std::abs(a.radius - b.radius) / size : 0;
    return (1 + misfit) * Zelt::length(a.kind == Zelt::a_plane ? along : way - along) +
           weight_of_rest * (Zelt::length(way) + std::abs(a.radius - b.radius));
}

std::optional<std::size_t> nearest(std::size_t count, const auto& distance_to) {
    std::optional<std::size_t> found;
    double least = HUGE_VAL;
    for (std::size_t i = 0; i < count; ++i)
        if (const double away = distance_to(i); away < least) {
            least = away;
            found = i;
        }
    return found;
}

struct Matches {
    std::map<std::size_t, std::size_t> found;
    double distance = 0;  // of all together
};

// Those that are nearest to each other match, then those that are so among the rest. A walk from each to its nearest
// ends at such a pair, and goes on from before it: so thousands of faces take no longer than comparing each with each.
// A bore may come in halves. Where no former piece is left for the other half, both succeed the same.
Matches match(Places now, Places before, bool of_solid) {
    constexpr double same_place = 1e-6;
    const auto lies_at = [&](const Place& there) {
        return [&](const Place& place) { return distance(place, there, of_solid) < same_place; };
    };
    Matches matches;
    const auto between = [&](std::size_t i, std::size_t j) {
        constexpr double weight_of_side = 1e-5;  // which tells the halves of a bore apart
        return distance(now[i], before[j], of_solid) + weight_of_side * length(now[i].middle - before[j].middle);
    };
    std::vector<std::size_t> walk;  // from now to before and back
    for (std::size_t start = 0; start < now.size();) {
        if (walk.empty()) walk.push_back(start);
        const std::size_t last = walk.back();
        const bool is_now = walk.size() % 2 == 1;
        const auto next = is_now ? nearest(before.size(), [&](std::size_t j) { return between(last, j); })
                                 : nearest(now.size(), [&](std::size_t i) { return between(i, last); });
        if (!next) {  // matched already, or without a successor
            if (walk.size() == 1) ++start;
            walk.clear();
        } else if (walk.size() < 2 || walk[walk.size() - 2] != *next) {
            walk.push_back(*next);
        } else {
            const auto [i, j] = is_now ? std::pair(last, *next) : std::pair(*next, last);
            matches.distance += between(i, j);
            const Place present = std::exchange(now[i], {}), former = std::exchange(before[j], {});
            matches.found[i] = j;
            if (std::ranges::none_of(before, lies_at(former)))
                for (std::size_t half = 0; half < now.size(); ++half)
                    if (lies_at(present)(now[half])) {
                        matches.found[half] = j;
                        now[half] = {};
                    }
            walk.resize(walk.size() - 2);
        }
    }
    return matches;
}

Zelt::Ruler box_of(const Zelt::Shape& whole) {
    const Zelt::Result<Zelt::Ruler> box = Zelt::box(whole);
    return box ? *box : Zelt::Ruler{};
}
Zelt::Vec3 middle_of(const Zelt::Ruler& box) { return 0.5 * (box.a + box.b); }

Places moved(Places places, Zelt::Vec3 way) {
    for (Place& place : places) place.centre = place.centre + way, place.middle = place.middle + way;
    return places;
}

// The new source may lie elsewhere as a whole: the way back, or none.
Zelt::Vec3 way_of_whole(const Places& now, const Places& before, Zelt::Vec3 way, bool of_solid) {
    const Matches in_place = match(now, before, of_solid), elsewhere = match(moved(now, way), before, of_solid);
    const bool has_moved =
        elsewhere.found.size() >= in_place.found.size() && elsewhere.distance < 0.99 * in_place.distance;
    return has_moved ? way : Zelt::Vec3{};
}

// A piece of a longer source lies where the whole does, or has gone along with either end, in each direction.
std::vector<Zelt::Vec3> ways_of_pieces(Zelt::Vec3 whole, const Zelt::Ruler& now, const Zelt::Ruler& before) {
    constexpr double same_way = 1e-6;
    std::vector<Zelt::Vec3> ways{whole};
    for (const Zelt::Vec3 axis : {Zelt::Vec3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}})
        for (const Zelt::Vec3 way : std::vector(ways))
            for (const Zelt::Vec3 end : {before.a - now.a, before.b - now.b}) {
                const Zelt::Vec3 along = way + dot(end - way, axis) * axis;
                if (std::ranges::none_of(ways, [&](Zelt::Vec3 other) { return length(along - other) < same_way; }))
                    ways.push_back(along);
            }
    return ways;
}

// As large, and exactly there but for what files round. Where one leans a little, the distance depends on the side it
// is taken from.
bool fits(const Place& a, const Place& b, bool of_solid) {
    constexpr double exactly = 0.01, weight_of_rest = 0.1;
    return weight_of_rest * (length(b.centre - a.centre) + std::abs(b.size - a.size)) < exactly &&  // quick
           distance(a, b, of_solid, weight_of_rest) < exactly && distance(b, a, of_solid, weight_of_rest) < exactly;
}
Places keep_fitting(Places places, const Places& others, bool of_solid) {
    for (Place& place : places)
        if (std::ranges::none_of(others, [&](const Place& other) { return fits(place, other, of_solid); })) place = {};
    return places;
}

// ---- Order ----
bool are_alike(const Place& a, const Place& b) {
    constexpr double rounding = 1e-3;
    return std::abs(a.radius - b.radius) < rounding;
}

// Whether two have the sizes of each other's former one, as in a mirror image.
bool have_changed_sizes(const Place& a, const Place& b, const Place& former_a, const Place& former_b) {
    return are_alike(a, former_b) && are_alike(b, former_a) && !are_alike(a, former_a) && !are_alike(b, former_b);
}

// Whether two lie the other way round than those that they succeed: above for below, or around for within.
bool have_changed_places(const Place& a, const Place& b, const Place& former_a, const Place& former_b) {
    constexpr double noise = 1e-10, rounding = 1e-3;
    const Zelt::Vec3 way = b.centre - a.centre, former_way = former_b.centre - former_a.centre;
    if ((a.fits || b.fits) && length(way) + length(former_way) > rounding) return false;
    if (have_changed_sizes(a, b, former_b, former_a)) return false;  // they would then
    const auto ask_size = [](const Place& place) {
        constexpr double weight = 1e-3;  // it tells apart what has one centre
        return weight * (std::abs(place.radius) + place.size);
    };
    const double larger = ask_size(b) - ask_size(a), formerly_larger = ask_size(former_b) - ask_size(former_a);
    return dot(way, former_way) + larger * formerly_larger < -noise * (1 + length(way) * length(former_way));
}

// Each exchange brings them nearer to what they were, so this ends.
void exchange_where(const auto& have_changed, const Places& now, const Places& before, bool of_solid,
                    std::map<std::size_t, std::size_t>& found) {
    for (bool goes_on = true; std::exchange(goes_on, false);)
        for (auto a = found.begin(); a != found.end(); ++a)
            for (auto b = std::next(a); b != found.end(); ++b) {
                const Place &one = now[a->first], &other = now[b->first], &former = before[a->second],
                            &others_former = before[b->second];
                if (can_succeed(one, others_former, of_solid) && can_succeed(other, former, of_solid) &&
                    have_changed(one, other, former, others_former)) {
                    std::swap(a->second, b->second);
                    goes_on = true;
                }
            }
}

}  // namespace

std::map<std::size_t, std::size_t> EXTRACT_match_places(const Zelt::Copy& now, const Zelt::Copy& before,
                                                        std::size_t lost) {
    if (now.pieces.empty() || before.pieces.empty()) return {};  // a first copy, or the same source
    const bool of_solid = is_solid(now) && is_solid(before);
    Places places = places_of(now, of_solid), former = places_of(before, of_solid);
    for (std::size_t i = 0; i < lost; ++i)
        if (const auto box = Zelt::loose_box(before.pieces[i])) former[i].lost = *box;
    const Zelt::Ruler box = box_of(now.whole), former_box = box_of(before.whole);
    const Zelt::Vec3 whole = way_of_whole(places, former, middle_of(former_box) - middle_of(box), of_solid);
    Places all = moved(places, whole);
    const Places all_former = former;
    // What fits exactly goes first, so that nothing near it takes its place.
    std::map<std::size_t, std::size_t> found;
    for (const Zelt::Vec3 way : ways_of_pieces(whole, box, former_box)) {
        const Places fitting = keep_fitting(moved(places, way), former, of_solid);
        for (const auto& [piece, place] : match(fitting, keep_fitting(former, fitting, of_solid), of_solid).found) {
            found[piece] = place;
            all[piece].fits = true;
            places[piece] = former[place] = {};
        }
    }
    found.merge(match(moved(places, whole), former, of_solid).found);  // the rest, by what is nearest
    exchange_where(have_changed_sizes, all, all_former, of_solid, found);
    // A next size has its steps, walls and bores in the same order, however long and thick each is.
    exchange_where(have_changed_places, all, all_former, of_solid, found);
    return found;
}
