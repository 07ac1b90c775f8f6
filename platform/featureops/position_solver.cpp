#include "featureops/position_solver.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "numerix/angles.h"

using namespace QDS::Zelt;

namespace {

constexpr double tolerance = 1e-5;  // accepted values are rounded to six decimals
constexpr double parallel = 1e-9;

Vec3 turned(Vec3 a, double angle) {
    return {a.x * std::cos(angle) - a.y * std::sin(angle), a.x * std::sin(angle) + a.y * std::cos(angle)};
}
Vec3 normal_of(Vec3 along) { return {-along.y, along.x}; }
double direction_of(Vec3 along) { return std::atan2(along.y, along.x); }
Vec3 position(const MODL_place_s& place) { return {place.x, place.y}; }

// ---- What a dimension says of the feature's origin, once that is turned: it lies on a line or on a circle ----
struct Locus {
    const RPO_constraint_s* constraint;
    Vec3 normal;  // of the line; else 0
    Vec3 point;   // on the line, or the circle's centre
    double radius = 0;

    bool is_line() const { return dot(normal, normal) > 0; }
    bool is_point() const { return !is_line() && radius <= tolerance; }
    double off(Vec3 place) const { return is_line() ? dot(place - point, normal) : length(place - point) - radius; }
    Vec3 nearest(Vec3 place) const {
        if (is_line()) return place - off(place) * normal;
        const Vec3 away = place - point;
        const double distance = length(away);
        return point + (distance > tolerance ? radius / distance * away : Vec3{radius});
    }
    Vec3 gradient(Vec3 place) const {
        if (is_line()) return normal;
        const Vec3 away = place - point;
        return length(away) > 0 ? 1 / length(away) * away : Vec3{};
    }
};

Locus ask_locus(const RPO_constraint_s& constraint, double angle) {
    const Vec3 offset = turned(constraint.tool.point, angle), across = RPO_ask_measured_direction(constraint);
    const double distance = constraint.value + constraint.target.radius + constraint.tool.radius;
    if (length(across) > 0) return {&constraint, across, constraint.target.point + distance * across - offset};
    if (distance < -tolerance) throw Failure{unsuitable, constraint.name + " can't be below 0."};
    return {&constraint, {}, constraint.target.point - offset, std::max(distance, 0.0)};
}

[[noreturn]] void refuse(const RPO_constraint_s& constraint) {
    throw Failure{unsuitable, constraint.name + " can't be reached together with the other dimensions."};
}

// The places common to both, none where they only run beside each other.
std::vector<Vec3> cross_lines(const Locus& a, const Locus& b) {
    const double sine = a.normal.x * b.normal.y - a.normal.y * b.normal.x;
    if (std::abs(sine) < parallel) return {};
    const double c = dot(a.point, a.normal), d = dot(b.point, b.normal);
    return {{(c * b.normal.y - d * a.normal.y) / sine, (d * a.normal.x - c * b.normal.x) / sine}};
}
std::vector<Vec3> cross_line(const Locus& line, const Locus& circle) {
    const Vec3 foot = line.nearest(circle.point);
    const double off = length(foot - circle.point);
    if (off > circle.radius + tolerance) return {};
    const double half = std::sqrt(std::max(circle.radius * circle.radius - off * off, 0.0));
    return {foot + half * normal_of(line.normal), foot - half * normal_of(line.normal)};
}
std::vector<Vec3> cross_circles(const Locus& a, const Locus& b) {
    const Vec3 between = b.point - a.point;
    const double distance = length(between);
    if (distance < tolerance) return {};
    const double along = (distance * distance + a.radius * a.radius - b.radius * b.radius) / (2 * distance);
    return cross_line({a.constraint, 1 / distance * between, a.point + along / distance * between}, a);
}
std::vector<Vec3> cross(const Locus& a, const Locus& b) {
    if (a.is_line() && b.is_line()) return cross_lines(a, b);
    if (a.is_line()) return cross_line(a, b);
    return b.is_line() ? cross_line(b, a) : cross_circles(a, b);
}

// How the two pieces lie from which it is measured. Where one is a line, that alone counts.
MODL_side_s ask_side(const Locus& a, const Locus& b) {
    for (const Locus* one : {&a, &b})
        if (one->is_line()) return {0, direction_of(one->normal), direction_of(one->normal)};
    const RPO_piece_s &first = a.constraint->target, &second = b.constraint->target;
    return {0, first.turn, second.turn, direction_of(second.point - first.point)};
}
double ask_gap(double angle, double other) { return std::abs(std::remainder(angle - other, 2 * std::numbers::pi)); }

// Where its former side is now. It has turned with the pieces, but not with one alone, such as a crank's pin, nor where
// another file only begins to count round both bores elsewhere.
Vec3 ask_direction(const MODL_side_s& former, const MODL_side_s& now) {
    const double turn = now.first - former.first, other_turn = now.second - former.second;
    const double way = former.between && now.between ? *now.between - *former.between : turn;
    const bool have_turned = ask_gap(turn, other_turn) < tolerance && ask_gap(way, turn) <= ask_gap(way, 0);
    return turned({1}, former.direction + (have_turned ? turn : 0));
}

// ---- Finding the point ----
MODL_place_s find_point(const std::vector<Locus>& all, MODL_place_s at) {
    if (all.empty()) return at;
    const Vec3 start = position(at);
    std::vector<Vec3> places;
    const Locus& first = all.front();
    MODL_side_s side;
    if (first.is_point())
        places = {first.point};
    else
        for (const Locus& other : all) {
            places = other.is_point() ? std::vector{other.point} : cross(first, other);
            if (places.size() > 1) side = ask_side(first, other);
            if (!places.empty()) break;
        }
    if (places.empty()) places = {first.nearest(start)};

    const auto worst = [&](Vec3 place) {
        const auto off = [&](const Locus& locus) { return std::abs(locus.off(place)); };
        return std::ranges::max(all, {}, off);
    };
    const auto holds = [&](Vec3 place) { return std::abs(worst(place).off(place)) <= tolerance; };
    const Vec3 middle = 0.5 * (places.front() + places.back());
    const Vec3 former_side = at.side ? ask_direction(*at.side, side) : Vec3{};
    std::ranges::sort(places, {}, [&](Vec3 place) {
        const bool changes_side = dot(place - middle, former_side) < -tolerance;
        return std::pair(changes_side, length(place - start));
    });
    const auto found = std::ranges::find_if(places, holds);
    if (found == places.end()) refuse(*worst(places.front()).constraint);
    at.x = found->x;
    at.y = found->y;
    side.direction = direction_of(*found - middle);
    if (length(*found - middle) > tolerance) at.side = side;
    return at;
}

// ---- Turning ----
// It may lie along a line either way, and keeps to one however that turns.
int ask_way(const RPO_constraint_s& constraint, double angle) {
    return dot(constraint.target.along, turned(constraint.tool.along, angle)) < 0 ? -1 : 1;
}
std::optional<double> ask_angle(const RPO_constraint_s& constraint, double start, int way) {
    using std::numbers::pi;
    if (!RPO_joins_lines(constraint.method)) return {};
    const double angle = direction_of(constraint.target.along) - direction_of(constraint.tool.along);
    if (constraint.method == RPO_angular) return std::remainder(angle + constraint.value, 2 * pi);
    const double nearest = start + std::remainder(angle - start, pi);
    return way && ask_way(constraint, nearest) != way ? std::remainder(nearest + pi, 2 * pi) : nearest;
}

}  // namespace

Vec3 RPO_ask_axis(RPO_method_e method, double turn) {
    return turned(method == RPO_vertical ? Vec3{0, 1} : Vec3{1}, turn);
}

Vec3 RPO_ask_measured_direction(const RPO_constraint_s& constraint) {
    switch (constraint.method) {
        case RPO_horizontal:
        case RPO_vertical:
            return constraint.side * RPO_ask_axis(constraint.method, constraint.turn);
        case RPO_parallel:
        case RPO_point_onto_point:
            return {};
        default:
            return constraint.side * normal_of(constraint.target.along);
    }
}

Vec3 RPO_ask_tool_point(const RPO_constraint_s& constraint, const MODL_place_s& place) {
    return position(place) + turned(constraint.tool.point, place.angle);
}
Vec3 RPO_ask_target_point(const RPO_constraint_s& constraint, Vec3 tool_point) {
    const RPO_piece_s& target = constraint.target;
    const bool is_across_line = RPO_needs_line(constraint.method) && length(target.along) > 0;
    return is_across_line ? target.point + dot(tool_point - target.point, target.along) * target.along : target.point;
}

// Lines have no sense, so it mustn't matter from which end one was drawn. Where the sense turns over is no direction in
// which parts have many lines.
Vec3 RPO_ask_line_direction(Vec3 along) {
    constexpr double middle = 80 * QDS::Math::degree;
    const double angle = middle + std::remainder(direction_of(along) - middle, std::numbers::pi);
    return {std::cos(angle), std::sin(angle)};
}

double RPO_measure(const RPO_constraint_s& constraint, const MODL_place_s& place) {
    if (constraint.method == RPO_angular)
        return std::remainder(place.angle + direction_of(constraint.tool.along) - direction_of(constraint.target.along),
                              2 * std::numbers::pi);
    const Vec3 gap = RPO_ask_tool_point(constraint, place) - constraint.target.point,
               across = RPO_ask_measured_direction(constraint);
    return (length(across) > 0 ? dot(gap, across) : length(gap)) - constraint.target.radius - constraint.tool.radius;
}

RPO_solution_s RPO_solve(const std::vector<RPO_constraint_s>& constraints, const MODL_place_s& start, bool is_round) {
    RPO_solution_s solution{.place = start};
    bool is_turned = is_round;
    std::vector<bool> fixes_something(constraints.size());
    for (std::size_t i = 0; i < constraints.size(); ++i) {
        const std::optional<double> angle = ask_angle(constraints[i], solution.place.angle, is_turned ? 0 : start.way);
        if (!angle) continue;
        if (is_turned && std::abs(*angle - solution.place.angle) > tolerance) refuse(constraints[i]);
        fixes_something[i] = !is_turned;
        if (!is_turned) {
            solution.place.angle = *angle;
            solution.place.way = constraints[i].method == RPO_angular ? 0 : ask_way(constraints[i], *angle);
        }
        is_turned = true;
    }

    std::vector<Locus> all;
    std::vector<std::size_t> of;
    for (std::size_t i = 0; i < constraints.size(); ++i)
        if (constraints[i].method != RPO_angular) {
            all.push_back(ask_locus(constraints[i], solution.place.angle));
            of.push_back(i);
        }
    solution.place = find_point(all, solution.place);
    const Vec3 found = position(solution.place);

    int fixed = 0;
    Vec3 first;
    for (std::size_t i = 0; i < all.size(); ++i) {
        const Vec3 gradient = all[i].gradient(found);
        const bool is_new =
            fixed == 0 || (fixed == 1 && (all[i].is_point() || length(cross(first, gradient)) > parallel));
        if (!is_new) continue;
        fixes_something[of[i]] = true;
        first = gradient;
        fixed = all[i].is_point() ? 2 : fixed + 1;
    }
    solution.open = 2 - fixed + !is_turned;
    solution.has_needless = std::ranges::count(fixes_something, false) > 0;
    return solution;
}
