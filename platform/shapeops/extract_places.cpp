// Tells which of a link's new pieces lies where one of its former pieces did.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>
#include <set>

#include "featureops/modl.h"
#include "shapeops/extract_source.h"
#include "zelt/topology.h"

using namespace QDS;

namespace {

struct Place {
    Zelt::Kind kind = Zelt::no_kind;
    Zelt::Vec3 centre, direction;  // of a solid's plane: out of it; else along the axis or normal, either way, or none
    double radius = 0;             // negative where the solid lies around it
};
using Places = std::vector<Place>;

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
        return mass ? Place{form->kind, mass->axes.origin} : Place{};
    }
    const Zelt::Result<Zelt::Spot> middle = Zelt::evaluate(shape, (form->u0 + form->u1) / 2, (form->v0 + form->v1) / 2);
    if (!middle) return {};
    Place place{form->kind, middle->point, form->at.z, form->radius};
    const Zelt::Vec3 way = middle->point - form->at.origin;
    if (form->kind != Zelt::a_plane && form->kind != Zelt::a_line)
        place.centre = form->at.origin + dot(way, place.direction) * place.direction;
    if (!of_solid || form->kind == Zelt::a_torus) return place;
    if (form->kind == Zelt::a_plane) place.direction = middle->normal;
    if (dot(middle->normal, way) < 0) place.radius = -place.radius;
    return place;
}
Places places_of(const Zelt::Copy& copy, bool of_solid) {
    Places places;
    for (const Zelt::Shape& piece : of_solid ? Zelt::as_in(copy.whole, copy.pieces) : copy.pieces)
        places.push_back(place_of(piece, of_solid));
    return places;
}

// How far apart they are across their planes, between their axes, or else between their centres: sizes may differ. What
// lies in one plane or on one axis is told apart by centre and radius. Endless where one can't stand for the other.
double distance(const Place& a, const Place& b, bool of_solid) {
    constexpr double parallel = 0.999, weight_of_rest = 1e-3;
    if (a.kind == Zelt::no_kind || a.kind != b.kind || a.radius * b.radius < 0) return HUGE_VAL;
    const double turn = dot(a.direction, b.direction);
    const bool has_direction = dot(a.direction, a.direction) > 0;
    if (has_direction && (of_solid && a.kind == Zelt::a_plane ? turn : std::abs(turn)) < parallel) return HUGE_VAL;
    const Zelt::Vec3 way = b.centre - a.centre, along = dot(way, a.direction) * a.direction;
    return Zelt::length(a.kind == Zelt::a_plane ? along : way - along) +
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

using Successors = std::map<std::size_t, std::size_t>;  // the former piece of each
struct Matches {
    Successors found;
    double distance = 0;  // of all together
};

// Those that are nearest to each other match, then those that are so among the rest. A walk from each to its nearest
// ends at such a pair, and goes on from before it: so thousands of faces take no longer than comparing each with each.
Matches match(Places now, Places before, bool of_solid) {
    Matches matches;
    const auto between = [&](std::size_t i, std::size_t j) { return distance(now[i], before[j], of_solid); };
    std::vector<std::size_t> walk;  // from now to before and back
    for (std::size_t start = 0; start < now.size();) {
        if (walk.empty()) walk.push_back(start);
        const std::size_t last = walk.back();
        const bool is_now = walk.size() % 2 == 1;
        const auto next = is_now ? nearest(before.size(), [&](std::size_t j) { return between(last, j); })
                                 : nearest(now.size(), [&](std::size_t i) { return between(i, last); });
        if (!next) {  // matched already, or without a successor
            walk.clear();
            ++start;
        } else if (walk.size() < 2 || walk[walk.size() - 2] != *next) {
            walk.push_back(*next);
        } else {
            const auto [i, j] = is_now ? std::pair(last, *next) : std::pair(*next, last);
            matches.distance += between(i, j);
            matches.found[i] = j;
            now[i] = before[j] = {};
            walk.resize(walk.size() - 2);
        }
    }
    return matches;
}

// ---- Tilted faces ----
// A wrong successor is worse than none. So a flat face that has another angle now is known only where all around it is,
// and where the body can't have turned as a whole.
using Numbers = std::set<std::size_t>;
struct Solid {
    const Places& places;
    std::vector<Zelt::Shape> faces;
    std::vector<Numbers> around;  // each face
    Solid(const Zelt::Copy& copy, const Places& its)
        : places(its), faces(Zelt::as_in(copy.whole, copy.pieces)), around(*Zelt::faces_around(copy.whole, faces)) {}
};

Numbers formers_of(const Numbers& pieces, const Successors& found) {
    Numbers formers;
    for (const std::size_t piece : pieces)
        if (const auto former = found.find(piece); former != found.end()) formers.insert(former->second);
    return formers;
}

bool may_have_tilted(const Place& now, const Place& before) {
    constexpr double farthest = 0.9;  // by 25 degrees
    return now.kind == Zelt::a_plane && before.kind == Zelt::a_plane && dot(now.direction, before.direction) > farthest;
}
// Another face that would have turned, too, with the whole body hasn't.
bool is_held(const Solid& before, const Numbers& succeeded, Zelt::Vec3 hinge) {
    constexpr double nearly_along = 0.05;
    return std::ranges::any_of(succeeded, [&](std::size_t face) {
        const Place& place = before.places[face];
        return place.kind == Zelt::a_plane &&
               std::abs(dot(place.direction, hinge)) < nearly_along * Zelt::length(hinge);
    });
}
// What stands on the face counts along these, and isn't to turn in it.
bool keeps_axes(const Zelt::Shape& now, const Zelt::Shape& before, Zelt::Vec3 hinge) {
    constexpr double noise = 1e-6;
    const Zelt::Result<Zelt::Frame> is = MODL_ask_face_frame(now), was = MODL_ask_face_frame(before);
    return is && was && std::abs(dot(hinge, is->x - was->x)) + std::abs(dot(hinge, is->y - was->y)) < noise;
}

// Those between the same neighbours, as far as these are known. Where two might be meant, none is.
Successors find_tilted(const Solid& now, const Solid& before, const Successors& found) {
    Numbers succeeded;
    for (const auto& [piece, former] : found) succeeded.insert(former);
    std::map<Numbers, std::vector<std::size_t>> between;  // the other former ones
    for (std::size_t j = 0; j < before.faces.size(); ++j) {
        if (succeeded.contains(j)) continue;
        Numbers known;
        std::ranges::set_intersection(before.around[j], succeeded, std::inserter(known, known.end()));
        if (!known.empty()) between[known].push_back(j);
    }
    std::map<std::size_t, std::vector<std::size_t>> formers, successors;
    for (std::size_t i = 0; i < now.faces.size(); ++i) {
        const auto alike = found.contains(i) ? between.end() : between.find(formers_of(now.around[i], found));
        if (alike == between.end()) continue;
        for (const std::size_t j : alike->second)
            if (may_have_tilted(now.places[i], before.places[j])) {
                formers[i].push_back(j);
                successors[j].push_back(i);
            }
    }
    Successors tilted;
    for (const auto& [i, its] : formers) {
        const std::size_t j = its.front();
        const Zelt::Vec3 hinge = cross(before.places[j].direction, now.places[i].direction);
        if (its.size() == 1 && successors[j].size() == 1 && is_held(before, succeeded, hinge) &&
            keeps_axes(now.faces[i], before.faces[j], hinge))
            tilted[i] = j;
    }
    return tilted;
}

void add_tilted(Successors& found, const Solid& now, const Solid& before) {
    if (now.around.empty() || before.around.empty()) return;  // the kernel can't tell
    const Successors tilted = find_tilted(now, before, found);
    found.insert(tilted.begin(), tilted.end());
    const auto is_unsure = [&](const auto& match) {
        const Numbers &around = now.around[match.first], &around_former = before.around[match.second];
        return found.contains(match.first) &&
               (around.size() != around_former.size() || formers_of(around, found) != around_former);
    };
    const auto find_unsure = [&] { return std::ranges::find_if(tilted, is_unsure); };
    for (auto unsure = find_unsure(); unsure != tilted.end(); unsure = find_unsure())
        found.erase(unsure->first);  // so a neighbour that has tilted, too, is unsure
}

Zelt::Vec3 middle_of(const Zelt::Copy& copy) {
    const Zelt::Result<Zelt::Ruler> box = Zelt::box(copy.whole);
    return box ? 0.5 * (box->a + box->b) : Zelt::Vec3{};
}

}  // namespace

std::map<std::size_t, std::size_t> EXTRACT_match_places(const Zelt::Copy& now, const Zelt::Copy& before) {
    if (now.pieces.empty() || before.pieces.empty()) return {};  // a first copy, or the same source
    const bool of_solid = is_solid(now) && is_solid(before);
    Places places = places_of(now, of_solid);
    const Places former = places_of(before, of_solid);
    Matches in_place = match(places, former, of_solid);
    // The new source may also lie elsewhere as a whole.
    const Zelt::Vec3 way = middle_of(before) - middle_of(now);
    for (Place& place : places) place.centre = place.centre + way;
    Matches moved = match(places, former, of_solid);
    const bool has_moved = moved.found.size() >= in_place.found.size() && moved.distance < 0.99 * in_place.distance;
    Successors found = std::move((has_moved ? moved : in_place).found);
    if (of_solid && found.size() < std::min(places.size(), former.size()))
        add_tilted(found, {now, places}, {before, former});
    return found;
}
