#include "shapeops/extract_match.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <limits>
#include <optional>
#include <utility>

#include "zelt/bounds.h"

using namespace QDS;

namespace {

constexpr double parallel = 0.999, noise = 1e-3;

struct Piece {
    Zelt::Kind kind = Zelt::no_kind;
    Zelt::Vec3 out{};                   // of a solid's plane: out of it; else along its axis or normal, or none
    Zelt::Vec3 centre{};                // on its axis, if it has one
    double radius = 0;                  // below 0 where the solid lies around it
    Zelt::Vec3 middle{};                // of the piece itself
    double reach = 0;                   // of a cylinder to either end
    double size = 0;                    // of a solid's plane: the side of a square that is as large
    double width = 0;                   // of the opening that it is a wall of, if it is one
    std::optional<Zelt::Ruler> lost{};  // the box that it must lie in to be found again
    bool fits = false;                  // exactly where a former one was: it may have passed others, but not around it
    const Piece* other = nullptr;       // the former one, or the present one

    bool is_flat() const { return kind == Zelt::a_plane; }
    Zelt::Vec3 off(Zelt::Vec3 way) const {  // how far that leads off its plane, its axis or else its centre
        const Zelt::Vec3 along = dot(way, out) * out;
        return is_flat() ? along : way - along;
    }
};
using Pieces = std::vector<Piece>;

Piece read(const Zelt::Shape& shape, bool of_solid) {
    constexpr Zelt::Kind with_direction[] = {Zelt::a_line,     Zelt::a_circle, Zelt::an_ellipse, Zelt::a_plane,
                                             Zelt::a_cylinder, Zelt::a_cone,   Zelt::a_torus};
    const Zelt::Result<Zelt::Form> form = Zelt::form(shape);
    if (!form) return {};
    if (!std::ranges::count(with_direction, form->kind)) {
        const Zelt::Result<Zelt::Mass> mass = Zelt::mass(shape);  // slow
        if (!mass) return {};
        const Zelt::Vec3 centre = mass->axes.origin;
        return {.kind = form->kind, .centre = centre, .middle = centre};
    }
    const double length = form->u1 - form->u0, height = form->v1 - form->v0;
    const Zelt::Result<Zelt::Spot> spot = Zelt::evaluate(shape, form->u0 + length / 2, form->v0 + height / 2);
    if (!spot) return {};
    const Zelt::Vec3 middle = spot->point, axis = form->at.z, way = middle - form->at.origin;
    if (form->kind == Zelt::a_plane && of_solid)
        return {form->kind, spot->normal, middle, 0, middle, 0, std::sqrt(length * height)};
    if (form->kind == Zelt::a_plane || form->kind == Zelt::a_line) return {form->kind, axis, middle, 0, middle};
    const bool is_around = of_solid && form->kind != Zelt::a_torus && dot(spot->normal, way) < 0;
    return {form->kind,
            axis,
            form->at.origin + dot(way, axis) * axis,
            is_around ? -form->radius : form->radius,
            middle,
            form->kind == Zelt::a_cylinder ? height / 2 : 0};
}

struct Whole {
    Whole(const Zelt::Copy& copy, bool of_solid) : box(*Zelt::box(copy.whole)) {
        for (const Zelt::Shape& piece : of_solid ? Zelt::as_in(copy.whole, copy.pieces) : copy.pieces)
            pieces.push_back(read(piece, of_solid));
    }
    void move(Zelt::Vec3 way) {
        box = {box.a + way, box.b + way};
        for (Piece& piece : pieces) piece.centre = piece.centre + way, piece.middle = piece.middle + way;
    }
    Zelt::Vec3 size() const { return box.b - box.a; }
    Zelt::Vec3 middle() const { return 0.5 * (box.a + box.b); }

    Zelt::Ruler box;
    Pieces pieces;
};
bool is_solid(const Zelt::Shape& body) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(body);
    return form && form->kind == Zelt::a_solid;
}

// ---- Matching ----
// Whether one can stand for the other, however large it is.
bool are_like(const Piece& a, const Piece& b) {
    if (a.kind == Zelt::no_kind || a.kind != b.kind || a.radius * b.radius < 0) return false;
    const double turn = dot(a.out, b.out);
    return dot(a.out, a.out) == 0 || (a.size > 0 ? turn : std::abs(turn)) >= parallel;
}
bool can_succeed(const Piece& now, const Piece& before) {
    return are_like(now, before) && !(before.lost && Zelt::are_apart({now.centre, now.centre}, *before.lost));
}
// As large, and exactly there but for what files round. Of a bore, one end is enough: it may have become deeper.
bool fits(const Piece& now, const Piece& before) {
    constexpr double exactly = 0.01;
    const Zelt::Vec3 way = now.centre - before.centre, deeper = (now.reach - before.reach) * now.out;
    return std::min(length(way + deeper), length(way - deeper)) < exactly &&
           std::abs(now.size - before.size) < exactly && std::abs(now.radius - before.radius) < exactly &&
           can_succeed(now, before);
}

// How far apart they are across their planes, between their axes, or else between their centres: sizes may differ. What
// lies in one plane or on one axis is told apart by centre and radius.
double distance(const Piece& now, const Piece& before) {
    constexpr double weight_of_rest = 1e-3;
    const Zelt::Vec3 way = before.centre - now.centre;
    return length(now.off(way)) + weight_of_rest * (length(way) + std::abs(now.radius - before.radius));
}

using Successors = std::map<std::size_t, std::size_t>;  // from now to before

// Each takes the nearest that has no nearer successor, and who loses it to another one looks on.
Successors match(Pieces now, Zelt::Vec3 way, const Pieces& before, bool (*can_match)(const Piece&, const Piece&)) {
    for (Piece& piece : now) piece.centre = piece.centre - way, piece.middle = piece.middle - way;
    struct Successor {
        std::optional<std::size_t> piece{};
        double away = HUGE_VAL;
    };
    std::vector<Successor> successors(before.size());
    for (std::size_t i = 0; i < now.size(); ++i)
        for (Successor next{i}; next.piece;) {
            const Piece& piece = now[*next.piece];
            std::size_t nearest = 0;
            next.away = HUGE_VAL;
            for (std::size_t j = 0; j < before.size(); ++j) {
                if (!can_match(piece, before[j])) continue;
                constexpr double weight_of_side = 1e-5;  // which tells the halves of a bore apart
                const double away =
                    distance(piece, before[j]) + weight_of_side * length(piece.middle - before[j].middle);
                if (away < std::min(next.away, successors[j].away)) next.away = away, nearest = j;
            }
            if (next.away == HUGE_VAL) break;
            std::swap(next, successors[nearest]);
        }
    Successors found;
    for (std::size_t j = 0; j < before.size(); ++j)
        if (successors[j].piece) found[*successors[j].piece] = j;
    // A bore may come in halves. Where no former piece is left for the other half, both succeed the same.
    for (const auto& [half, place] : Successors(found))
        for (std::size_t i = 0; i < now.size(); ++i)
            if (can_succeed(now[i], now[half]) && distance(now[i], now[half]) < 1e-6) found.emplace(i, place);
    return found;
}

// ---- Order ----
// Whether two have the sizes of each other's former one, as in a mirror image.
bool have_changed_sizes(const Piece& a, const Piece& b, const Piece& former_a, const Piece& former_b) {
    const auto are_alike = [](const Piece& one, const Piece& other) {
        return std::abs(one.radius - other.radius) < noise;
    };
    return are_alike(a, former_b) && are_alike(b, former_a) && !are_alike(a, former_a) && !are_alike(b, former_b);
}
// Whether two lie the other way round than those that they succeed: above for below, or around for within.
bool have_changed_places(const Piece& a, const Piece& b, const Piece& former_a, const Piece& former_b) {
    const Zelt::Vec3 way = b.centre - a.centre, former_way = former_b.centre - former_a.centre;
    if ((a.fits || b.fits) && length(way) + length(former_way) > noise) return false;
    const auto ask_size = [](const Piece& piece) {
        constexpr double weight = 1e-3;  // it tells apart what has one centre
        return weight * (std::abs(piece.radius) + piece.size);
    };
    const double larger = ask_size(b) - ask_size(a), formerly_larger = ask_size(former_b) - ask_size(former_a);
    return dot(way, former_way) + larger * formerly_larger < -1e-10 * (1 + length(way) * length(former_way));
}

// One after the other, since each brings them nearer to what they were, and so ends; in turns they might not.
void keep_order(const Pieces& now, const Pieces& before, Successors& found) {
    for (const auto have_changed : {have_changed_places, have_changed_sizes})
        for (bool goes_on = true; std::exchange(goes_on, false);)
            for (auto a = found.begin(); a != found.end(); ++a)
                for (auto b = std::next(a); b != found.end(); ++b) {
                    const Piece &one = now[a->first], &other = now[b->first], &former = before[a->second],
                                &others_former = before[b->second];
                    if (can_succeed(one, others_former) && can_succeed(other, former) &&
                        have_changed(one, other, former, others_former)) {
                        std::swap(a->second, b->second);
                        goes_on = true;
                    }
                }
}

// ---- The whole ----
// How far it lies from where it was, or 0 where more pieces fit there. Along an axis it may only have grown.
Zelt::Vec3 ask_way(const Whole& now, const Whole& before) {
    const Zelt::Vec3 a = now.box.a - before.box.a, b = now.box.b - before.box.b;
    const auto ask_common = [](double one, double other) {
        return one * other > 0 ? std::copysign(std::min(std::abs(one), std::abs(other)), one) : 0;
    };
    const Zelt::Vec3 way{ask_common(a.x, b.x), ask_common(a.y, b.y), ask_common(a.z, b.z)};
    if (length(way) == 0) return way;
    const bool has_stayed =
        match(now.pieces, {}, before.pieces, fits).size() > match(now.pieces, way, before.pieces, fits).size();
    return has_stayed ? Zelt::Vec3{} : way;
}

// A piece has stayed or gone along with an end, in each direction.
std::vector<Zelt::Vec3> ask_ways(const std::vector<Zelt::Vec3>& of_ends) {
    std::vector<Zelt::Vec3> ways{{}};
    for (const Zelt::Vec3 axis : {Zelt::Vec3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}})
        for (const Zelt::Vec3 way : std::vector(ways))
            for (const Zelt::Vec3 end : of_ends) {
                const Zelt::Vec3 along = way + dot(end - way, axis) * axis;
                if (std::ranges::none_of(ways, [&](Zelt::Vec3 other) { return length(along - other) < 1e-6; }))
                    ways.push_back(along);
            }
    return ways;
}

bool has_same_sizes(const Whole& now, const Whole& before) { return length(now.size() - before.size()) < noise; }

// Whether it may lie turned or mirrored: some other way onto the same box leads more of its bores to where they were,
// or as many, where the whole would else have got its sizes in another order.
bool may_have_turned(const Whole& now, const Whole& before) {
    const auto count_missing = [&](const auto& lead, int most) {
        int missing = 0;
        for (const Piece& bore : before.pieces) {
            if (missing > most) break;
            const Zelt::Vec3 there = lead(bore.centre);
            if (bore.radius != 0 && std::ranges::none_of(now.pieces, [&](const Piece& other) {
                    return other.kind == bore.kind && length(other.centre - there) < noise;
                }))
                ++missing;
        }
        return missing;
    };
    const int in_place = count_missing(std::identity(), std::numeric_limits<int>::max()),
              most = has_same_sizes(now, before) ? in_place - 1 : in_place;
    constexpr std::array<Zelt::Vec3, 3> axes{{{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}};
    std::array order{0, 1, 2};
    do {
        const auto reorder = [&](Zelt::Vec3 vector) {
            return vector.x * axes[order[0]] + vector.y * axes[order[1]] + vector.z * axes[order[2]];
        };
        if (length(reorder(before.size()) - now.size()) > noise) continue;
        for (const double x : {1, -1})
            for (const double y : {1, -1})
                for (const double z : {1, -1}) {
                    const auto lead = [&](Zelt::Vec3 bore) {
                        const Zelt::Vec3 from_middle = bore - before.middle();
                        return now.middle() + reorder({x * from_middle.x, y * from_middle.y, z * from_middle.z});
                    };
                    if (count_missing(lead, most) <= most) return true;
                }
    } while (std::ranges::next_permutation(order).found);
    return false;
}

// ---- Doubt ----
void measure_openings(Pieces& walls) {
    for (Piece& wall : walls)
        for (const Piece& other : walls) {
            const Zelt::Vec3 way = other.centre - wall.centre;
            if (wall.is_flat() && other.is_flat() && dot(other.out, wall.out) < -parallel &&
                dot(way, wall.out) > noise && (wall.width == 0 || length(way) < wall.width))
                wall.width = length(way);
        }
}
bool lies_outside(const Piece& face, const Pieces& all) {
    return std::ranges::none_of(all, [&face](const Piece& other) {
        return other.is_flat() && dot(other.centre - face.centre, face.out) > noise;
    });
}

class Doubt {
public:
    Doubt(const Whole& now, const Whole& before) : m_now(now), m_before(before) {}
    bool is_sure(const Piece& now) const {
        if (!now.other) return true;  // a lost one lies where it was

        const Piece& before = *now.other;
        const Likes likes = ask_likes(now);
        if (likes.have_passed || (now.is_flat() && may_be_new(now))) return false;
        if (goes_along(now, before)) return true;
        if (now.is_flat()) {
            const bool was_outside = lies_outside(before, m_before.pieces),
                       is_outside = lies_outside(now, m_now.pieces);
            if (was_outside || is_outside) return was_outside && is_outside;
        }
        const double away = length(now.off(now.centre - before.centre));
        const bool is_clear = has_same_sizes(m_now, m_before) && !now.is_flat() &&
                              away > std::max(std::abs(before.radius), std::abs(now.radius));
        return likes.are_complete && (likes.least_growth > -noise || likes.most_growth < noise) && !is_clear;
    }

private:
    struct Likes {  // flat faces that look one way, or round ones about parallel axes
        bool are_complete = true, have_passed = false;
        double least_growth = 0, most_growth = 0;
    };
    Likes ask_likes(const Piece& now) const {
        Likes likes;
        for (const Piece& one : m_before.pieces) likes.are_complete &= one.other || one.lost || !are_like(one, now);
        for (const Piece& one : m_now.pieces) {
            if (!are_like(one, now)) continue;
            likes.are_complete &= one.other != nullptr;
            if (!one.other) continue;
            const Zelt::Vec3 way = one.centre - now.centre, former_way = one.other->centre - now.other->centre;
            likes.have_passed |= dot(now.is_flat() ? now.off(way) : way, former_way) < -noise;
            const double growth = one.radius - one.other->radius + one.width - one.other->width;
            likes.least_growth = std::min(likes.least_growth, growth);
            likes.most_growth = std::max(likes.most_growth, growth);
        }
        return likes;
    }
    // A wall is known only by its place, and a new one may have got that.
    bool may_be_new(const Piece& wall) const {
        return std::ranges::any_of(m_now.pieces, [&](const Piece& one) {
            return !one.other && are_like(one, wall) && length(wall.off(one.centre - wall.centre)) > noise &&
                   goes_along(one, *wall.other);
        });
    }
    // It has stayed, or gone along with an end near by.
    bool goes_along(const Piece& now, const Piece& before) const {
        const Zelt::Vec3 side = before.centre - m_before.middle(), a = m_now.box.a - m_before.box.a,
                         b = m_now.box.b - m_before.box.b,
                         near{side.x < 0 ? a.x : b.x, side.y < 0 ? a.y : b.y, side.z < 0 ? a.z : b.z};
        const auto leads = [&](Zelt::Vec3 way) { return length(now.off(now.centre - before.centre - way)) < noise; };
        return std::abs(now.radius - before.radius) < noise && std::ranges::any_of(ask_ways({near}), leads);
    }

    const Whole &m_now, &m_before;
};

}  // namespace

EXTRACT_match_s EXTRACT_match_places(const Zelt::Copy& now, const Zelt::Copy& before, std::size_t lost) {
    if (now.pieces.empty() || before.pieces.empty()) return {};  // a first copy, or the same source
    const bool of_solid = is_solid(now.whole) && is_solid(before.whole);
    Whole present(now, of_solid), former(before, of_solid);
    for (std::size_t i = 0; i < lost; ++i) former.pieces[i].lost = *Zelt::loose_box(before.pieces[i]);

    const Zelt::Vec3 whole = ask_way(present, former);
    present.move(-1 * whole);  // from here on it has only grown

    // What fits exactly goes first, so that nothing near it takes its place.
    Pieces rest = present.pieces, former_rest = former.pieces;
    Successors found;
    for (const Zelt::Vec3 way : ask_ways({present.box.a - former.box.a, present.box.b - former.box.b}))
        for (const auto& [piece, place] : match(rest, way, former_rest, fits)) {
            found[piece] = place;
            present.pieces[piece].fits = true;
            rest[piece] = former_rest[place] = {};
        }
    found.merge(match(rest, {}, former_rest, can_succeed));
    // A next size has its steps, walls and bores in the same order, however long and thick each is.
    keep_order(present.pieces, former.pieces, found);

    for (const auto& [piece, place] : found)
        if (!former.pieces[place].lost) {
            present.pieces[piece].other = &former.pieces[place];
            former.pieces[place].other = &present.pieces[piece];
        }
    measure_openings(present.pieces);
    measure_openings(former.pieces);
    const Doubt doubt(present, former);
    const bool turns = may_have_turned(present, former);
    EXTRACT_match_s answer{{}, whole, turns};
    for (const auto& [piece, place] : found)
        answer.formers[piece] = {place, !turns && doubt.is_sure(present.pieces[piece])};
    return answer;
}
