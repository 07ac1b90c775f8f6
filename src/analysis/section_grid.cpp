/*
 * Keeps the numbers of a section grid consistent without any dialog. Corners are stored relative
 * to the anchor, and the anchor as u and v on the reference plane, so tying the anchor elsewhere
 * shifts both by opposite amounts and the outline stays put. Fitting or dragging changes a few of
 * these numbers; keep_type then restores the shape that the grid type demands and, as its last
 * step, the anchor's tie. The remaining functions turn the plane, move its anchor and convert
 * points to and from work coordinates.
 */
#include "src/analysis/section_grid.h"

#include <algorithm>
#include <cmath>
#include <complex>

#include "modelstore/context.h"
#include "numerix/angles.h"
#include "numerix/wcs.h"
#include "shapeaid/named_planes.h"
#include "shapeops/ao_profile.h"

namespace QDS::ModlAOUI::SectionGrid {

using Math::Point3, Math::Vector3;
using Pair = Parms::Pair;

// ---- Methods ----
namespace {
// Indexed by Method, as is the table in ask_corner_count, so the rows must keep the order of that
// enumeration.
constexpr struct {
    int grid_type, anchor_location;
    Pair anchor, vertices[4];
    int counts[2];
    bool is_bounded;
} starts[method_count] = {{2, 2, {0, 0}, {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, {5, 0}, false},
                          {10, 0, {0, 0}, {{-1, -1}, {1, -1}, {0, 1}, {-1, 1}}, {5, 5}, true},
                          {20, 1, {0, 0}, {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, {7, 5}, true},
                          {30, 2, {0, 0}, {{0, 0}, {100, 0}, {100, 100}, {0, 100}}, {11, 11}, true},
                          {40, 1, {50, 0}, {{0, 0}, {100, 0}, {100, 100}, {0, 100}}, {5, 0}, false},
                          {51, 1, {0, 0}, {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}, {5, 0}, false}};
}  // namespace

Parms make_defaults(Method method) {
    const auto& start = starts[method];
    Parms parms;
    parms.grid_type = start.grid_type;
    parms.anchor_location = start.anchor_location;
    parms.anchor = start.anchor;
    std::ranges::copy(start.vertices, parms.vertices);
    std::ranges::copy(start.counts, parms.counts);
    parms.bounded[0] = parms.bounded[1] = start.is_bounded;
    constexpr double usual_inches = 2;
    // Intervals of an isoparametric grid are percentages and do not depend on the part's unit.
    if (method != isoparametric && PART_ask_units(CONTEXT_ask_work_part()) == PART_english)
        std::ranges::fill(parms.intervals, usual_inches);
    // Comes after the fill, which would otherwise leave the angle step of a circular grid at 2
    // degrees in an inch part.
    if (method == circular) parms.intervals[0] = 30, parms.intervals[1] = 0.2;
    return parms;
}

// Copies member by member, so a new member of the grid has to be added here to be carried over.
void copy_grid(const Parms& from, Parms* to) {
    to->grid_type = from.grid_type;
    to->plane = from.plane;
    to->anchor = from.anchor;
    to->anchor_location = from.anchor_location;
    std::ranges::copy(from.vertices, to->vertices);
    std::ranges::copy(from.radii, to->radii);
    std::ranges::copy(from.angles, to->angles);
    std::ranges::copy(from.counts, to->counts);
    std::ranges::copy(from.bounded, to->bounded);
    std::ranges::copy(from.locked, to->locked);
    std::ranges::copy(from.intervals, to->intervals);
    std::ranges::copy(from.families, to->families);
    std::ranges::copy(from.by_number, to->by_number);
}

void fit_to_targets(const std::vector<tag_t>& targets, Parms* parms) {
    const Method method = parms->ask_method();
    if (method == across_curve) return;
    // Writes the plane into parms and returns the extent of the targets on it, which the branches
    // below turn into an outline.
    const auto [w, h, lower, upper] = MSAO_calc_plane_n_size(method == parallel, targets, &parms->plane);
    if (method == quadrilateral) {
        // The anchor sits at the first corner and the corners count from there. With w = 40 and h
        // = 20 the anchor is (-20, -10) and the third corner (40, 20), so the outline spans -20 to
        // 20 by -10 to 10 on the plane.
        parms->anchor = {-w / 2, -h / 2};
        std::ranges::copy(std::array<Pair, 4>{{{0, 0}, {w, 0}, {w, h}, {0, h}}}, parms->vertices);
    } else if (method == triangular) {
        parms->anchor = {0, 0};
        std::ranges::copy(std::array<Pair, 4>{{{-w / 2, -h / 2}, {w / 2, -h / 2}, {w / 2, h / 2}, {-w / 2, h / 2}}},
                          parms->vertices);
    } else if (method == circular) {
        constexpr double least_radius = 0.01;
        parms->anchor = {0, -h / 2};
        // For w = 60 and h = 20 the radii become 10 and 20. The lower limit keeps them above zero
        // for targets without extent.
        parms->radii[0] = std::max((w + h) / 8, least_radius);
        parms->radii[1] = 2 * parms->radii[0];
    } else if (method == parallel) {
        // Cleared first, because align_with_work_axes makes the anchor point the new origin; an
        // old anchor would shift the planes off the middle.
        parms->anchor = {0, 0};
        align_with_work_axes(parms);
    }
    begin_type(parms);
}

bool is_upright(const Parms& parms) {
    return parms.grid_type == rectangle || parms.grid_type == square || parms.ask_method() == isoparametric;
}
// Corners are numbered round the outline, so moved + 2 is the opposite one and moved + 1 and moved
// + 3 are the neighbours. A free quadrilateral passes through unchanged.
static void keep_quadrilateral(int moved, Parms* parms) {
    Pair* corners = parms->vertices;
    Pair &corner = corners[moved], &opposite = corners[(moved + 2) % 4];
    if (parms->grid_type == parallelogram) {
        const Pair &a = corners[(moved + 1) % 4], &b = corners[(moved + 3) % 4];
        // The diagonals of a parallelogram halve each other. With neighbours (4, 0) and (0, 3) and
        // the moved corner at (5, 4), the opposite one goes to (-1, -1).
        opposite = {a.u + b.u - corner.u, a.v + b.v - corner.v};
    }
    if (!is_upright(*parms)) return;
    if (parms->grid_type == square) {
        // The longer extent wins and the signs keep the corner on its side of the opposite one:
        // from (0, 0), a corner dragged to (3, -5) lands on (5, -5).
        const double side = std::max(std::abs(corner.u - opposite.u), std::abs(corner.v - opposite.v));
        corner = {opposite.u + std::copysign(side, corner.u - opposite.u),
                  opposite.v + std::copysign(side, corner.v - opposite.v)};
    }
    const bool is_even = moved % 2 == 0;  // whose next corner lies on the same level
    // With corner 2 at (5, 4) and corner 0 at (0, 0), corner 3 becomes (0, 4) and corner 1 (5, 0).
    corners[(moved + 1) % 4] = is_even ? Pair{opposite.u, corner.v} : Pair{corner.u, opposite.v};
    corners[(moved + 3) % 4] = is_even ? Pair{corner.u, opposite.v} : Pair{opposite.u, corner.v};
}

// The angle is in radians and turns from u towards v.
static Pair turned(const Pair& corner, const Pair& about, double angle) {
    const double u = corner.u - about.u, v = corner.v - about.v, sine = std::sin(angle), cosine = std::cos(angle);
    return {about.u + cosine * u - sine * v, about.v + sine * u + cosine * v};
}
static void keep_triangle(int moved, Parms* parms) {  // on its first side
    // Relies on the order of GridType: triangular types from isosceles on are constrained, those
    // before are free.
    if (parms->grid_type < isosceles) return;
    const Pair& from = parms->vertices[0];
    Pair &to = parms->vertices[1], &tip = parms->vertices[2];
    const Pair side{to.u - from.u, to.v - from.v};
    // Twice the signed area; its sign tells on which side of the first side the tip lies, so the
    // triangle does not flip over.
    const double across = (tip.v - from.v) * side.u - (tip.u - from.u) * side.v;
    if (parms->grid_type == equilateral) {
        const double corner = std::copysign(60 * Math::degree, across);
        // A dragged tip stays under the cursor and the second corner follows; otherwise the tip
        // follows the first side.
        if (moved == 2)
            to = turned(tip, from, -corner);
        else
            tip = turned(to, from, corner);
        return;
    }
    const double square = side.u * side.u + side.v * side.v;
    // A first side of almost no length gives no direction and would be divided by below.
    if (square <= VEC3_length_tolerance) return;
    // Height is in units of the first side. From (0, 0) to (4, 0) with the tip at (1, 3), across
    // is 12, square 16 and height 0.75; the tip moves to (2, 3) if isosceles, or to (4, 3) if
    // right-angled, with the right angle at the second corner.
    const double height = across / square, along = parms->grid_type == right_angled ? 1 : 0.5;
    tip = {from.u + along * side.u - height * side.v, from.v + along * side.v + height * side.u};
}

// Zero for circular and parallel, which have no corners that an anchor could be tied to.
int ask_corner_count(const Parms& parms) {
    constexpr int counts[method_count] = {4, 3, 0, 4, 2, 0};
    return counts[parms.ask_method()];
}

static constexpr double percent = 100;
Pair ask_ends(const Parms& parms) {
    // With a share of 0.4, the anchor at 50 and half of the stretch before it, the ends are 30 and
    // 70.
    const double size = percent * parms.ask_share(), from = parms.anchor.u - AO_ask_share_before_anchor(parms) * size;
    return {from, from + size};
}
void put_ends(double from, double to, Parms* parms) {
    parms->vertices[0].u = from, parms->vertices[1].u = to;
    // Sets the anchor where the tie wants it between the new ends: with half before it, 20 and 80
    // give 50.
    parms->anchor.u = std::lerp(from, to, AO_ask_share_before_anchor(*parms));
}

// Location 0 is a free anchor, 1 the centre, and from 2 on the corners in turn. Locations that the
// method lacks are replaced first: a triangle has no fourth corner, for instance.
void take_anchor_along(Parms* parms) {
    constexpr int centre = 1, first_corner = 2, third_corner = 4, last_corner = 5;
    const Method method = parms->ask_method();
    int& location = parms->anchor_location;
    if (method == triangular && location == last_corner) location = first_corner;
    if (method == isoparametric && !location) location = centre;
    if (method == across_curve && (!location || location >= third_corner)) location = centre;
    const int corners = ask_corner_count(*parms);
    if (method == across_curve || !corners || !location) return;
    // A copy, not a reference to the corner, since the loop below changes the corners while it
    // still subtracts this.
    Pair to;
    if (location == centre) {
        for (int i = 0; i < corners; ++i)
            to = {to.u + parms->vertices[i].u / corners, to.v + parms->vertices[i].v / corners};
    } else {
        to = parms->vertices[location - first_corner];
    }
    // Anchor plus corner stays the same sum, so nothing moves on the plane. Afterwards the tied
    // spot is at (0, 0), and a second call changes nothing.
    parms->anchor = {parms->anchor.u + to.u, parms->anchor.v + to.v};
    for (Pair& corner : parms->vertices) corner = {corner.u - to.u, corner.v - to.v};
}

void keep_type(int moved_handle, Parms* parms) {
    if (parms->ask_method() == quadrilateral || parms->ask_method() == isoparametric)
        keep_quadrilateral(moved_handle, parms);
    if (parms->ask_method() == triangular) keep_triangle(moved_handle, parms);
    if (parms->ask_method() == circular && parms->grid_type >= half_circle) {
        // Indexed from half_circle, so the order of the circular types in GridType matters.
        constexpr int turns[] = {180, 90, 360}, end_angle = 2;
        const int turn = turns[parms->grid_type - half_circle];
        auto& [from, to] = parms->angles;
        // The other angle follows the one that moved: a half circle starting at 30 ends at 210,
        // and one whose end is dragged to 100 starts at -80.
        if (moved_handle == end_angle)
            from = to - turn;
        else
            to = from + turn;
    }
    // Last, because the centre and the corners are final just now.
    take_anchor_along(parms);
}

void begin_type(Parms* parms) {
    constexpr int opposite_the_first = 2;
    // With four corners the third counts as moved, so an upright outline keeps its first corner.
    // Otherwise handle 0 lets the tip follow the first side, or the end angle follow the start.
    keep_type(ask_corner_count(*parms) == 4 ? opposite_the_first : 0, parms);
}

// About its first corner, in its proportions.
static void turn_triangle(const Pair& from, const Pair& to, Parms* parms) {
    const Pair first = parms->vertices[0];
    const auto way_to = [&](const Pair& point) { return std::complex(point.u - first.u, point.v - first.v); };
    const std::complex<double> former = way_to(from), now = way_to(to);
    // Without a length there is no direction to turn from or to, and former is divided by.
    if (std::min(std::abs(former), std::abs(now)) <= VEC3_length_tolerance) return;
    for (Pair* corner : {&parms->vertices[1], &parms->vertices[2]}) {
        // The quotient of two complex numbers turns and scales at once: from (2, 0) to (0, 4) it
        // is 2i, a quarter turn at double size.
        const std::complex<double> way = now / former * way_to(*corner);
        *corner = {first.u + way.real(), first.v + way.imag()};
    }
    take_anchor_along(parms);
}

// Side i runs from corner i to the next, and middle is where its midpoint shall go. The method
// must have corners, since their count is a divisor here.
void move_side(int side, const Pair& middle, Parms* parms) {
    const int corners = ask_corner_count(*parms);
    Pair &from = parms->vertices[side], &to = parms->vertices[(side + 1) % corners];
    // The first side can move with both ends, as keep_triangle rebuilds the tip on it. The other
    // sides would lose the shape, so the whole triangle turns instead.
    if (parms->ask_method() == triangular && parms->grid_type >= isosceles && side)
        return turn_triangle({(from.u + to.u) / 2, (from.v + to.v) / 2}, middle, parms);
    Pair way{middle.u - (from.u + to.u) / 2, middle.v - (from.v + to.v) / 2};
    const bool is_level = side % 2 == 0;
    if (is_upright(*parms)) (is_level ? way.u : way.v) = 0;
    for (Pair* end : {&from, &to}) *end = {end->u + way.u, end->v + way.v};
    // Without this, keep_quadrilateral would take the longer, unmoved extent and undo a drag
    // inwards. If side 0 of a square from (0, 0) to (4, 4) rises by 2, its first corner becomes
    // (2, 2) and the square is 2 wide.
    if (parms->grid_type == square) {  // as wide as it is high now
        const Pair& opposite = parms->vertices[(side + 2) % corners];
        const double u = from.u - opposite.u, v = from.v - opposite.v;
        if (is_level)
            from.u = opposite.u + std::copysign(v, u);
        else
            from.v = opposite.v + std::copysign(u, v);
    }
    keep_type(corners == 3 ? 0 : side, parms);
}

// ---- The reference plane ----
Vector3 ask_normal(const Plane& plane) {
    Vector3 normal = VEC3_cross(plane.x, plane.y);
    VEC3_unitize(normal);
    return normal;
}
Vector3 ask_axis(const Plane& plane, int family) {
    return family == 0 ? plane.x : family == 1 ? plane.y : ask_normal(plane);
}
// Falls back to family 0 when none is on, so the result can serve as an index.
int ask_family(const Parms& parms) {
    const auto* on = std::ranges::find(parms.families, true);
    return on == std::end(parms.families) ? 0 : static_cast<int>(on - parms.families);
}
Point3 ask_anchor(const Parms& parms) {
    return parms.plane.origin + parms.anchor.u * parms.plane.x + parms.anchor.v * parms.plane.y;
}
// The inverse of ask_anchor, for perpendicular plane axes of unit length. For axes along X and Y,
// origin (0, 0, 0) and point (3, 4, 5), the anchor is (3, 4) and the origin (0, 0, 5).
void put_anchor(const Point3& point, Parms* parms) {
    const Vector3 normal = ask_normal(parms->plane), way = point - parms->plane.origin;
    parms->anchor = {VEC3_dot(way, parms->plane.x), VEC3_dot(way, parms->plane.y)};
    parms->plane.origin = parms->plane.origin + VEC3_dot(way, normal) * normal;
}

// Expects a unit normal, since projections on it are subtracted unscaled. Origin and anchor
// numbers stay; the axes change.
void turn_to(Vector3 normal, Parms* parms) {
    constexpr double almost_along = 0.99;
    auto& [origin, x, y] = parms->plane;
    // Of the two directions of the normal, the one within 90 degrees of the present normal is
    // taken.
    if (VEC3_dot(normal, ask_normal(parms->plane)) < 0) normal = -normal;
    // An axis almost along the new normal would shrink to nearly nothing when laid into the plane,
    // so the other one is kept.
    const bool keeps_y = std::abs(VEC3_dot(x, normal)) >= almost_along;
    Vector3& kept = keeps_y ? y : x;
    kept = kept - VEC3_dot(kept, normal) * normal;
    VEC3_unitize(kept);
    (keeps_y ? x : y) = keeps_y ? VEC3_cross(y, normal) : VEC3_cross(normal, x);
}

void align_with_work_axes(Parms* parms) {
    const auto [x, y, z] = UI_ask_work_system().axes;
    // The anchor point is worked out with the old axes before the plane is replaced.
    parms->plane = {ask_anchor(*parms), x, y};
    parms->anchor = {};
}

void tie_anchor(int location, Parms* parms) {
    const bool is_on_profile = parms->ask_method() == across_curve;
    const int otherwise = is_on_profile || parms->ask_method() == isoparametric ? 1 : 0;  // there, it is never free
    // Asked before the location changes, so that the stretch is the one from before the new tie.
    const auto [from, to] = ask_ends(*parms);
    parms->anchor_location = location == parms->anchor_location ? otherwise : location;
    // A stretch may reach past the curve: from -10 to 50, an anchor tied to its start goes to 0.
    if (is_on_profile)
        parms->anchor.u = std::clamp(std::lerp(from, to, AO_ask_share_before_anchor(*parms)), 0., percent);
    else
        take_anchor_along(parms);
}

// ---- Work coordinates ----
Point3 to_work_coordinates(const Point3& point) {
    Point3 seen;
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, seen);
    return map13(seen);
}
// Undoes the two steps of to_work_coordinates in reverse order.
Point3 from_work_coordinates(const Point3& point) {
    Point3 at;
    CONTEXT_adjust_point(CONTEXT_displayed_space, map12(point), CONTEXT_work_space, at);
    return at;
}
// Rounds to nine decimals, so 0.30000000000000004 reads 0.3.
double rounded(double length) {
    constexpr double steps = 1e9;
    return std::round(length * steps) / steps;
}

}  // namespace QDS::ModlAOUI::SectionGrid
