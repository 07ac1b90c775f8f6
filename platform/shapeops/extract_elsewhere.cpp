// Tells what lies elsewhere once a link has another source: pieces of its copy, or the whole.
#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <optional>

#include "shapeops/extract_utils.h"
#include "zelt/bounds.h"
#include "zelt/copies.h"

using namespace QDS;

namespace {

bool is_solid(const Zelt::Shape& body) {
    const Zelt::Result<Zelt::Form> form = Zelt::form(body);
    return form && form->kind == Zelt::a_solid;
}

constexpr double parallel = 0.999, noise = 1e-3;

struct Piece {
    Zelt::Vec3 out;                  // out of a solid; else, and of a cylinder, along its axis or line
    std::array<Zelt::Vec3, 2> ends;  // of its axis; both in the middle of what has none
    double radius;                   // 0 of what is flat; below 0 where the solid lies around it
    Zelt::Shape shape;
    double width = 0;  // of the opening that it is a wall of, if it is one

    Zelt::Vec3 ask_middle() const { return 0.5 * (ends[0] + ends[1]); }
    bool is_flat() const { return radius == 0; }
};
using Pieces = std::map<std::string, Piece>;  // by their roles
Pieces find_pieces(const MODL_given_s& given, Zelt::Kind kind) {
    std::vector<std::string> roles;
    std::vector<Zelt::Shape> shapes;
    for (const auto& [role, shape] : given.pieces)
        if (const auto form = Zelt::form(shape); form && form->kind == kind) {
            roles.push_back(role);
            shapes.push_back(shape);
        }
    const bool of_solid = is_solid(given.body);
    if (of_solid) shapes = Zelt::as_in(given.body, shapes);
    Pieces pieces;
    for (std::size_t i = 0; i < roles.size(); ++i) {
        const Zelt::Form form = *Zelt::form(shapes[i]);
        const Zelt::Spot middle = *Zelt::evaluate(shapes[i], (form.u0 + form.u1) / 2, (form.v0 + form.v1) / 2);
        const Zelt::Vec3 axis = form.at.z, foot = form.at.origin;
        if (kind == Zelt::a_plane || kind == Zelt::a_line)
            pieces[roles[i]] = {of_solid ? middle.normal : axis, {middle.point, middle.point}, 0, shapes[i]};
        else if (kind == Zelt::a_circle)
            pieces[roles[i]] = {axis, {foot, foot}, form.radius, shapes[i]};
        else
            pieces[roles[i]] = {axis,
                                {foot + form.v0 * axis, foot + form.v1 * axis},
                                of_solid && dot(middle.normal, middle.point - foot) < 0 ? -form.radius : form.radius,
                                shapes[i]};
    }
    return pieces;
}
void measure_openings(Pieces& walls) {
    for (auto& [role, wall] : walls) {
        double nearest = HUGE_VAL;
        for (const auto& [other_role, other] : walls) {
            const Zelt::Vec3 way = other.ask_middle() - wall.ask_middle();
            if (dot(other.out, wall.out) < -parallel && dot(way, wall.out) > noise && length(way) < nearest) {
                nearest = length(way);
                wall.width = dot(way, wall.out);
            }
        }
    }
}

// ---- Pieces ----
struct Change {
    std::string role;
    Piece before, now;

    Zelt::Vec3 ask_way() const { return now.ask_middle() - before.ask_middle(); }
    double ask_growth() const { return now.radius - before.radius + now.width - before.width; }
};
struct Likes {  // flat faces that look one way, or round ones about parallel axes
    Piece first;
    std::vector<Change> changes{};
    std::vector<Piece> added{}, gone{};
};

bool are_like(const Piece& a, const Piece& b) {
    const double turn = dot(a.out, b.out);
    return a.radius * b.radius >= 0 && (a.is_flat() ? turn : std::abs(turn)) > parallel;
}
std::vector<Likes> find_likes(const Pieces& before, const Pieces& now) {
    std::vector<Likes> found;
    const auto ask_likes = [&found](const Piece& piece) -> Likes& {
        const auto known = std::ranges::find_if(found, [&](const Likes& some) { return are_like(some.first, piece); });
        return known == found.end() ? found.emplace_back(piece) : *known;
    };
    for (const auto& [role, piece] : now)
        if (const auto was = before.find(role); was != before.end())
            ask_likes(piece).changes.push_back({role, was->second, piece});
        else
            ask_likes(piece).added.push_back(piece);
    for (const auto& [role, piece] : before)
        if (!now.contains(role)) ask_likes(piece).gone.push_back(piece);
    return found;
}

Zelt::Vec3 seen_by(const Piece& piece, Zelt::Vec3 way) {  // what is flat only counts across its plane
    return piece.is_flat() ? dot(way, piece.out) * piece.out : way;
}
bool has_passed(const Change& piece, const Change& other) {
    const auto ask_way_between = [&](const Piece& one, const Piece& another) {
        return seen_by(piece.now, another.ask_middle() - one.ask_middle());
    };
    return dot(ask_way_between(piece.before, other.before), ask_way_between(piece.now, other.now)) < -noise;
}
bool have_grown_alike(const std::vector<Change>& changes) {
    const auto [least, most] = std::ranges::minmax(changes, {}, &Change::ask_growth);
    return least.ask_growth() > -noise || most.ask_growth() < noise;
}
bool lies_outside(const Piece& face, const Pieces& all) {
    return std::ranges::none_of(all, [&face](const auto& other) {
        return dot(other.second.ask_middle() - face.ask_middle(), face.out) > noise;
    });
}

// Tells which pieces of a part's next file are surely the former ones, whatever else has changed.
class NextFile {
public:
    NextFile(const MODL_given_s& before, const MODL_given_s& now);
    bool has_surely(const Change& piece, const Likes& likes) const {
        if (std::ranges::any_of(likes.changes, [&](const Change& other) { return has_passed(piece, other); }))
            return false;
        if (takes_along(piece.before, piece.now)) {
            if (!piece.now.is_flat()) return true;
            // A wall is known only by its place, and a new one may have got that.
            return std::ranges::none_of(likes.added, [&](const Piece& other) {
                return length(seen_by(piece.now, other.ask_middle() - piece.now.ask_middle())) > noise &&
                       takes_along(piece.before, other);
            });
        }
        if (piece.now.is_flat()) {
            const bool was_outside = lies_outside(piece.before, m_before), is_outside = lies_outside(piece.now, m_now);
            if (was_outside || is_outside) return was_outside && is_outside;
        }
        return likes.added.empty() && likes.gone.empty() && have_grown_alike(likes.changes) &&
               !(m_is_as_large && may_have_changed_places(piece, likes));
    }

private:
    // With the whole or with an end of it. Of a bore, one end is enough: it may have become deeper.
    bool takes_along(const Piece& before, const Piece& now) const {
        const bool is_reversed = dot(before.out, now.out) < 0;
        const auto goes_along = [&](std::size_t end) {
            const Zelt::Vec3 way = now.ends[end] - before.ends[is_reversed ? 1 - end : end];
            return std::ranges::any_of(ask_ways(before.ask_middle()),
                                       [&](Zelt::Vec3 one) { return length(seen_by(now, way - one)) < noise; });
        };
        return std::abs(now.radius - before.radius) < noise && (goes_along(0) || goes_along(1));
    }
    // A round one lies clear of its place, or walls have moved each its own way.
    bool may_have_changed_places(const Change& piece, const Likes& likes) const {
        const auto& [role, before, now] = piece;
        const Zelt::Vec3 way = piece.ask_way() - m_way;
        if (!now.is_flat())
            return length(way - dot(way, now.out) * now.out) > std::max(std::abs(before.radius), std::abs(now.radius));
        return std::ranges::any_of(likes.changes, [&](const Change& other) {
            const Zelt::Vec3 another = other.ask_way() - m_way;
            return std::abs(dot(another, now.out)) > noise && std::abs(dot(another - way, now.out)) > noise;
        });
    }

    // That of the whole, and those of the ends near by.
    std::vector<Zelt::Vec3> ask_ways(Zelt::Vec3 place) const {
        std::vector<Zelt::Vec3> ways{m_way};
        if (m_is_as_large) return ways;  // it may lie by a quarter turn, where its ends are other ones
        for (const Zelt::Vec3 axis : {Zelt::Vec3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}}) {
            const Zelt::Vec3 end =
                dot(place - 0.5 * (m_box.a + m_box.b), axis) < 0 ? m_ways_of_ends.a : m_ways_of_ends.b;
            for (const Zelt::Vec3 way : std::vector(ways)) ways.push_back(way + dot(end - way, axis) * axis);
        }
        return ways;
    }

    Pieces m_before, m_now;             // the flat ones
    Zelt::Vec3 m_way;                   // of the whole
    Zelt::Ruler m_box, m_ways_of_ends;  // the former box, and how far its corners have gone
    bool m_is_as_large;                 // also where it lies by a quarter turn
};

Zelt::Vec3 sorted(Zelt::Vec3 size) {
    std::array sizes{size.x, size.y, size.z};
    std::ranges::sort(sizes);
    return {sizes[0], sizes[1], sizes[2]};
}

NextFile::NextFile(const MODL_given_s& before, const MODL_given_s& now)
    : m_before(find_pieces(before, Zelt::a_plane)),
      m_now(find_pieces(now, Zelt::a_plane)),
      m_way(EXTRACT_ask_way_of_whole(before, now)),
      m_box(*Zelt::loose_box(before.body)) {
    const Zelt::Ruler there = *Zelt::loose_box(now.body);
    m_ways_of_ends = {there.a - m_box.a, there.b - m_box.b};
    m_is_as_large = length(sorted(there.b - there.a) - sorted(m_box.b - m_box.a)) < noise;
}

}  // namespace

static Zelt::Vec3 ask_middle(const Zelt::Shape& shape) {
    const Zelt::Ruler box = *Zelt::loose_box(shape);
    return 0.5 * (box.a + box.b);
}
static std::vector<Zelt::Vec3> find_middles_of_bores(const MODL_given_s& given) {
    std::vector<Zelt::Vec3> middles;
    for (const auto& [role, shape] : given.pieces)
        if (const auto form = Zelt::form(shape);
            form && (form->kind == Zelt::a_cylinder || form->kind == Zelt::a_circle))
            middles.push_back(ask_middle(shape));
    return middles;
}
// Whether more bores are where they were than where a quarter turn of the whole about this axis would have led them.
static bool have_bores_stayed(const MODL_given_s& before, const MODL_given_s& now, Zelt::Vec3 axis) {
    const std::vector<Zelt::Vec3> former = find_middles_of_bores(before), present = find_middles_of_bores(now);
    const auto count_found = [&](const auto& lead) {
        return std::ranges::count_if(former, [&](Zelt::Vec3 bore) {
            const auto is_there = [there = lead(bore)](Zelt::Vec3 other) { return length(other - there) < noise; };
            return std::ranges::any_of(present, is_there);
        });
    };
    const auto count_turned = [&, then = ask_middle(before.body), there = ask_middle(now.body)](double way) {
        return count_found([&](Zelt::Vec3 bore) {
            const Zelt::Vec3 from_middle = bore - then;
            return there + dot(from_middle, axis) * axis + way * cross(axis, from_middle);
        });
    };
    return count_found(std::identity()) > std::max(count_turned(1), count_turned(-1));
}

// How much larger the whole is now in each direction, if it only has the same sizes in another order, as when it is
// drawn upright. Else 0, also where its bores show that it has just got these sizes.
static Zelt::Vec3 ask_swapped_sizes(const MODL_given_s& before, const MODL_given_s& now) {
    const Zelt::Result<Zelt::Ruler> then = Zelt::loose_box(before.body), there = Zelt::loose_box(now.body);
    if (!then || !there) return {};
    const Zelt::Vec3 former = then->b - then->a, present = there->b - there->a;
    const Zelt::Vec3 growth = present - former;
    if (length(sorted(present) - sorted(former)) > noise || length(growth) < noise) return {};
    const auto is_kept = [](double grown) { return std::abs(grown) < noise ? 1.0 : 0.0; };
    const Zelt::Vec3 axis{is_kept(growth.x), is_kept(growth.y), is_kept(growth.z)};
    return have_bores_stayed(before, now, axis) ? Zelt::Vec3{} : growth;
}

// Another source's sides are taken for those that look the same way, and a sheet's edges for those that run so. Where
// it lies by a quarter turn from the former one, these are other ones but for those along its axis.
static std::set<std::string> find_swapped_sides(const MODL_given_s& before, const MODL_given_s& now) {
    const Zelt::Vec3 swapped = ask_swapped_sizes(before, now);
    if (length(swapped) == 0) return {};
    std::set<std::string> found;
    for (const auto& [role, side] : find_pieces(now, is_solid(now.body) ? Zelt::a_plane : Zelt::a_line))
        if (length(Zelt::Vec3{swapped.x * side.out.x, swapped.y * side.out.y, swapped.z * side.out.z}) > noise)
            found.insert(role);
    return found;
}

std::set<std::string> EXTRACT_find_elsewhere(const MODL_given_s& before, const MODL_given_s& now, EXTRACT_kind kind) {
    std::vector<Zelt::Kind> kinds;
    if (kind == EXTRACT_kind::body) kinds = {Zelt::a_plane, Zelt::a_cylinder};
    if (!is_solid(now.body)) kinds.push_back(Zelt::a_circle);
    const NextFile file(before, now);
    std::set<std::string> found = find_swapped_sides(before, now);
    for (const Zelt::Kind each : kinds) {
        Pieces former = find_pieces(before, each), present = find_pieces(now, each);
        if (each == Zelt::a_plane) measure_openings(former), measure_openings(present);
        for (const Likes& likes : find_likes(former, present))
            for (const Change& piece : likes.changes)
                if (!file.has_surely(piece, likes)) found.insert(piece.role);
    }
    return found;
}

// ---- The whole ----
static bool has_piece_in_place(const MODL_given_s& before, const MODL_given_s& now) {
    std::map<std::string, Zelt::Shape> former;
    for (const auto& [role, shape] : before.pieces) former[role] = shape;
    return std::ranges::any_of(now.pieces, [&](const MODL_given_s::Piece& piece) {
        const auto was = former.find(piece.role);
        return was != former.end() && Zelt::alike(piece.shape, was->second) &&
               Zelt::form(piece.shape)->kind != Zelt::a_line;  // about which the whole may have turned
    });
}

Zelt::Vec3 EXTRACT_ask_way_of_whole(const MODL_given_s& before, const MODL_given_s& now) {
    if (has_piece_in_place(before, now)) return {};
    const Zelt::Result<Zelt::Ruler> then = Zelt::box(before.body), there = Zelt::box(now.body);
    if (!then || !there) return {};
    const Zelt::Vec3 a = there->a - then->a, b = there->b - then->b;
    const auto ask_common = [](double one, double other) {
        return one * other > 0 ? std::copysign(std::min(std::abs(one), std::abs(other)), one) : 0;
    };
    return {ask_common(a.x, b.x), ask_common(a.y, b.y), ask_common(a.z, b.z)};
}

namespace {

struct Side {  // all flat faces that look one way
    Zelt::Vec3 out;
    double area;
};
using Sides = std::vector<Side>;
constexpr double same_way = 1e-5;

Sides find_sides(const Pieces& faces) {
    Sides sides;
    for (const auto& [role, face] : faces) {
        const double area = Zelt::mass(face.shape)->amount;
        const auto side =
            std::ranges::find_if(sides, [&](const Side& known) { return length(known.out - face.out) < same_way; });
        if (side == sides.end())
            sides.push_back({face.out, area});
        else
            side->area += area;
    }
    return sides;
}

// With their ways measured from two of them, which no turn of the whole changes.
Sides seen_from(const Side& one, const Side& other, Sides sides) {
    const Zelt::Vec3 across = cross(one.out, other.out);
    for (Side& side : sides) side.out = {dot(side.out, one.out), dot(side.out, other.out), dot(side.out, across)};
    return sides;
}
double ask_area_of_lost(const Sides& before, const Sides& now) {
    double area = 0;
    for (const Side& side : before)
        if (std::ranges::none_of(now, [&](const Side& other) { return length(other.out - side.out) < same_way; }))
            area += side.area;
    return area;
}

// Where only an end leans, or walls are steeper, no turn leads there most of what looks another way.
bool have_turned(Sides before, const Sides& now) {
    if (before.empty()) return false;
    constexpr std::size_t enough = 20;  // the largest ones show it; some bodies have thousands
    std::ranges::sort(before, std::greater(), &Side::area);
    before.resize(std::min(before.size(), enough));
    const Side first = before.front();
    const auto ask_area_across = [&](const Side& side) { return side.area * length(cross(first.out, side.out)); };
    double across = 0;
    for (const Side& side : before) across += ask_area_across(side);
    const double lost = ask_area_of_lost(before, now);
    if (lost <= across / 2) return false;  // only a chamfer, say: a turn leaves but what looks along its axis
    const Side second = std::ranges::max(before, {}, ask_area_across);
    const Sides former = seen_from(first, second, before);
    // A quarter turn, say, would lead a broad side to a narrow end.
    const auto can_be = [](const Side& side, const Side& was) { return side.area > was.area / 2; };
    for (const Side& one : now)
        for (const Side& other : now)
            if (can_be(one, first) && can_be(other, second) &&
                std::abs(dot(one.out, other.out) - dot(first.out, second.out)) < same_way &&
                ask_area_of_lost(former, seen_from(one, other, now)) < lost / 2)
                return true;
    return false;
}

}  // namespace

bool EXTRACT_has_turned(const MODL_given_s& before, const MODL_given_s& now) {
    if (!is_solid(before.body) || !is_solid(now.body)) return false;
    if (length(ask_swapped_sizes(before, now)) > 0) return true;  // also about a bore, which is in place then
    if (has_piece_in_place(before, now)) return false;
    const Pieces former = find_pieces(before, Zelt::a_plane), present = find_pieces(now, Zelt::a_plane);
    const auto looks_elsewhere = [&](const auto& entry) {
        const auto was = former.find(entry.first);
        return was != former.end() && dot(entry.second.out, was->second.out) < parallel;
    };
    // Another source's faces get the roles of parallel ones. So this is the former source, and stands turned.
    return std::ranges::any_of(present, looks_elsewhere) || have_turned(find_sides(former), find_sides(present));
}
