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

struct Piece {
    Zelt::Vec3 out, middle;  // out of a solid; else along its axis or line
    double radius;           // below 0 where the solid lies around it
    Zelt::Form form;
    Zelt::Shape shape;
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
        const bool is_hollow = of_solid && dot(middle.normal, middle.point - form.at.origin) < 0;
        pieces[roles[i]] = {of_solid ? middle.normal : form.at.z, middle.point, is_hollow ? -form.radius : form.radius,
                            form, shapes[i]};
    }
    return pieces;
}

// ---- Pieces ----
constexpr double parallel = 0.999, noise = 1e-3;

struct Wall {  // a flat face; it is new, or has gone, where it lacks one of its places
    Zelt::Vec3 out;
    std::optional<Zelt::Vec3> before, now;

    double ask_way() const { return before && now ? dot(*now - *before, out) : HUGE_VAL; }
    bool lies_beyond(const Wall& other) const {
        const auto is_further = [&](const auto& here, const auto& there) {
            return here && there && dot(*here - *there, other.out) > noise;
        };
        return is_further(before, other.before) || is_further(now, other.now);
    }
};

// An opening's wall may have been taken for another one's. That can't be where only the ends of the body have moved, or
// just one of its walls, or all by the same way.
std::set<std::string> find_mistakable_walls(const MODL_given_s& before, const MODL_given_s& now,
                                            Zelt::Vec3 way_of_whole) {
    std::map<std::string, Wall> walls;  // by their roles
    for (const auto& [role, face] : find_pieces(before, Zelt::a_plane))
        walls[role] = {face.out, face.middle + way_of_whole, {}};
    for (const auto& [role, face] : find_pieces(now, Zelt::a_plane)) {
        walls[role].out = face.out;
        walls[role].now = face.middle;
    }
    const auto any_like = [&walls](const Wall& wall, const auto& is_so) {
        return std::ranges::any_of(walls, [&](const auto& entry) {
            return dot(entry.second.out, wall.out) > parallel && is_so(entry.second);
        });
    };
    std::set<std::string> ends, found;
    for (const auto& [role, wall] : walls)
        if (wall.before && wall.now && !any_like(wall, [&](const Wall& other) { return other.lies_beyond(wall); }))
            ends.insert(role);
    for (const std::string& role : ends) walls.erase(role);
    for (const auto& [role, wall] : walls) {
        const double way = wall.ask_way();
        const auto differs = [way](const Wall& other) {
            return std::abs(other.ask_way()) > noise && std::abs(other.ask_way() - way) > noise;
        };
        if (way < HUGE_VAL && std::abs(way) > noise && any_like(wall, differs)) found.insert(role);
    }
    return found;
}

}  // namespace

// Whether a bore, or its rim in a sheet, lies clear of its place. A longer step of a turned part moves all beyond it
// along their axis, so there only a wall of another radius counts.
static bool lies_clear(const Zelt::Form& before, const Zelt::Form& now, Zelt::Vec3 way_of_whole) {
    const auto ask_middle = [](const Zelt::Form& form) { return form.at.origin + (form.v0 + form.v1) / 2 * form.at.z; };
    const Zelt::Vec3 way = ask_middle(now) - ask_middle(before) - way_of_whole;
    const double along = dot(way, now.at.z), lengths = before.v1 - before.v0 + now.v1 - now.v0;
    return length(way - along * now.at.z) > std::max(before.radius, now.radius) ||
           (now.kind == Zelt::a_cylinder && std::abs(now.radius - before.radius) > noise &&
            std::abs(along) > lengths / 2 + noise);
}

// Whether another step of a turned part has got the radius that this one had: each may have been taken for the other.
static bool may_be_another_step(const Piece& before, const Piece& now, const Pieces& former, const Pieces& present) {
    const auto is_alike = [&before](const Piece& piece) { return std::abs(piece.radius - before.radius) < noise; };
    const auto has_got_it = [&](const auto& entry) {
        const auto& [role, piece] = entry;
        const Zelt::Frame &there = piece.form.at, &here = now.form.at;
        const bool is_on_axis =
            length(cross(there.origin - here.origin, here.z)) < noise && std::abs(dot(there.z, here.z)) > parallel;
        const auto was = former.find(role);
        return is_on_axis && is_alike(piece) && (was == former.end() || !is_alike(was->second));
    };
    return !is_alike(now) && std::ranges::any_of(present, has_got_it);
}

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
    const auto sorted = [](Zelt::Vec3 size) {
        std::array sizes{size.x, size.y, size.z};
        std::ranges::sort(sizes);
        return Zelt::Vec3{sizes[0], sizes[1], sizes[2]};
    };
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
    const bool is_body = kind == EXTRACT_kind::body, is_sheet = !is_solid(now.body);
    const auto find_round = [=](const MODL_given_s& given) {
        Pieces round = is_body ? find_pieces(given, Zelt::a_cylinder) : Pieces();
        if (is_sheet) round.merge(find_pieces(given, Zelt::a_circle));
        return round;
    };
    const Zelt::Vec3 way_of_whole = EXTRACT_ask_way_of_whole(before, now);
    const Pieces former = find_round(before), present = find_round(now);
    std::set<std::string> found = is_body ? find_mistakable_walls(before, now, way_of_whole) : std::set<std::string>();
    for (const auto& [role, piece] : present)
        if (const auto was = former.find(role);
            was != former.end() && (lies_clear(was->second.form, piece.form, way_of_whole) ||
                                    may_be_another_step(was->second, piece, former, present)))
            found.insert(role);
    found.merge(find_swapped_sides(before, now));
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
