#include "zelt/lineage.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBndLib.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <Bnd_Box.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Precision.hxx>
#include <cmath>
#include <functional>
#include <limits>
#include <numeric>
#include <utility>

#include "spots.h"
#include "zelt/kernel.h"

namespace QDS::Zelt {

std::vector<Shape> members(const Shape& group) {
    if (!is_group(group)) return {group};
    std::vector<Shape> members;
    for (TopoDS_Iterator member(group->shape); member.More(); member.Next()) members.push_back(wrap(member.Value()));
    return members;
}

// ---- Following pieces ----
static Places all_of(std::size_t count) {
    Places all(count);
    std::iota(all.begin(), all.end(), 0);
    return all;
}

namespace {
// A piece as points all over it.
struct Spread {
    std::vector<gp_Pnt2d> spots;  // of a face
    std::vector<gp_Pnt> points;
    gp_Pnt middle;
};
}  // namespace

// A former face is taken to where its surface is now.
static Spread spread(const Shape& piece, const Shape& present) {
    Spread spread;
    if (in(piece).ShapeType() == TopAbs_FACE) {
        const BRepAdaptor_Surface surface(face_in(present), false);
        spread.spots = spots_on(face_in(piece));
        for (const gp_Pnt2d& spot : spread.spots) spread.points.push_back(surface.Value(spot.X(), spot.Y()));
    } else {
        constexpr int count = 24;
        const BRepAdaptor_Curve curve(edge_in(piece));
        for (int i = 0; i < count; ++i)
            spread.points.push_back(
                curve.Value(std::lerp(curve.FirstParameter(), curve.LastParameter(), (i + 0.5) / count)));
    }
    gp_XYZ sum;
    for (const gp_Pnt& point : spread.points) sum += point.XYZ();
    spread.middle = sum / double(spread.points.size());
    return spread;
}
static double gap(const Spread& one, const Spread& other) {
    double least = std::numeric_limits<double>::max();
    for (const gp_Pnt& point : one.points) least = std::min(least, point.SquareDistance(other.middle));
    for (const gp_Pnt& point : other.points) least = std::min(least, point.SquareDistance(one.middle));
    return least;
}

static bool is_same(const Spread& one, const Spread& other) {
    const auto is_near = [](const gp_Pnt& a, const gp_Pnt& b) { return a.IsEqual(b, Precision::Confusion()); };
    return is_near(one.middle, other.middle) && std::ranges::equal(one.points, other.points, is_near);
}
static Places find_same(const Spread& piece, const std::vector<Spread>& all) {
    const auto found = std::ranges::find_if(all, [&](const Spread& one) { return is_same(piece, one); });
    return found == all.end() ? Places() : Places{std::size_t(found - all.begin())};
}

// Puts the partner of each of the fewer in the same place among the others, and those left over behind, so that the
// squares of all ways are least together.
static void pair_up(const std::vector<Spread>& here, const Places& fewer, const std::vector<Spread>& there,
                    Places& more) {
    const auto way = [&](std::size_t i, std::size_t j) {
        return i < fewer.size() ? here[fewer[i]].middle.SquareDistance(there[more[j]].middle) : 0;
    };
    for (bool is_better = true; is_better;) {
        is_better = false;
        for (std::size_t i = 0; i < fewer.size(); ++i)
            for (std::size_t j = i + 1; j < more.size(); ++j) {
                if (way(i, j) + way(j, i) >= way(i, i) + way(j, j) - Precision::Confusion()) continue;
                std::swap(more[i], more[j]);
                is_better = true;
            }
    }
}

static gp_Pnt foot_on(const gp_Pnt& point, const Shape& edge) {  // also beyond its ends
    double first, last;
    const GeomAPI_ProjectPointOnCurve foot(point, BRep_Tool::Curve(edge_in(edge), first, last));
    return foot.NbPoints() ? foot.NearestPoint() : gp_Pnt(far, far, far);
}

static double share(const auto& all, const auto& is_meant) {
    return double(std::ranges::count_if(all, is_meant)) / double(all.size());
}
// Says of former pieces how much of them, from 0 to 1, is part of the present one, which another piece beside them has
// become. Edges of one curve may have gone elsewhere.
static std::function<double(const Spread&)> ask_parts(const Shape& present, const Shape& beside) {
    if (in(present).ShapeType() == TopAbs_FACE) {
        const auto border = std::make_shared<BRepTopAdaptor_FClass2d>(face_in(present), Precision::PConfusion());
        const auto is_inside = [border](const gp_Pnt2d& spot) { return border->Perform(spot) == TopAbs_IN; };
        Bnd_Box box;
        BRepBndLib::Add(in(present), box);
        const auto is_near = [box](const gp_Pnt& point) { return !box.IsOut(point); };
        return [=](const Spread& piece) {
            return std::ranges::any_of(piece.points, is_near) ? share(piece.spots, is_inside) : 0;
        };
    }
    const auto is_on = [=](const gp_Pnt& point) {
        if (!foot_on(point, beside).IsEqual(point, Precision::Confusion())) return false;
        const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(foot_on(point, present)).Vertex(), in(present));
        return gap.IsDone() && gap.Value() < Precision::Confusion();
    };
    return [is_on](const Spread& piece) { return share(piece.points, is_on); };
}

static std::vector<Spread> spread_all(const std::vector<Shape>& pieces, const Shape& present) {
    std::vector<Spread> all;
    for (const Shape& piece : pieces) all.push_back(spread(piece, present));
    return all;
}

Result<std::vector<Places>> find_unchanged(const std::vector<Shape>& former, const std::vector<Shape>& present) {
    return guarded([&] {
        std::vector<Places> places(former.size());
        if (present.empty()) return places;
        const std::vector<Spread> now = spread_all(present, present.front());
        for (std::size_t i = 0; i < former.size(); ++i) places[i] = find_same(spread(former[i], present.front()), now);
        return places;
    });
}

static std::vector<Successors> follow(const std::vector<Shape>& former, const std::vector<Shape>& present,
                                      const std::vector<Kept>& kept) {
    std::vector<Successors> followed(former.size());
    if (former.empty() || present.empty()) return followed;
    const std::vector<Spread> before = spread_all(former, present.front());
    const std::vector<Spread> now = spread_all(present, present.front());
    Places lost, open = all_of(now.size());  // former pieces that look for a place, and present ones that are free
    const auto give = [&](std::size_t piece, const Places& places) {
        for (const std::size_t place : places) std::erase(open, place);
        followed[piece].pieces = places;
    };
    const auto way = [&](std::size_t piece, std::size_t place) {
        return before[piece].middle.SquareDistance(now[place].middle);
    };
    for (std::size_t i = 0; i < before.size(); ++i) {
        give(i, find_same(before[i], now));
        if (followed[i].pieces.empty()) lost.push_back(i);
    }
    if (lost.size() > 1) {  // a single one has all the rest
        for (const std::size_t piece : lost) {
            give(piece, kept[piece].pieces);
            if (!kept[piece].pieces.empty() && !kept[piece].are_all())
                followed[piece].way = way(piece, kept[piece].pieces.front());
        }
        std::erase_if(lost, [&](std::size_t piece) { return kept[piece].are_all(); });
    }

    if (lost.size() < open.size())
        pair_up(before, lost, now, open);
    else
        pair_up(now, open, before, lost);
    const std::size_t pairs = std::min(lost.size(), open.size());
    for (std::size_t i = 0; i < pairs; ++i) {
        followed[lost[i]].pieces.push_back(open[i]);
        followed[lost[i]].way = way(lost[i], open[i]);
    }
    for (std::size_t i = pairs; i < open.size() && pairs; ++i) {  // the others are parts of those
        const auto far_from = [&](std::size_t piece) { return gap(before[piece], now[open[i]]); };
        followed[*std::ranges::min_element(lost, {}, far_from)].pieces.push_back(open[i]);
    }
    const std::vector<Successors> found = followed;
    for (std::size_t place = 0; place < now.size() && pairs < lost.size(); ++place) {
        const auto has_it = [&](const Successors& one) { return std::ranges::count(one.pieces, place) > 0; };
        const auto part_of = ask_parts(present[place], former[std::ranges::find_if(found, has_it) - found.begin()]);
        // The others are part of something, or gone. One that still has pieces gets what has swallowed another of
        // its, but not a neighbour that has only grown towards it.
        const auto is_swallowed = [&](const Shape& piece) { return part_of(spread(piece, present.front())) == 1; };
        for (std::size_t i = pairs; i < lost.size(); ++i) {
            const Places& its = found[lost[i]].pieces;
            if (std::ranges::count(its, place)) continue;
            if (its.empty() ? part_of(before[lost[i]]) > 0 : std::ranges::any_of(kept[lost[i]].lost, is_swallowed))
                followed[lost[i]].pieces.push_back(place);
        }
    }
    return followed;
}

// ---- Lines ----
// An edge may run along several, as that of a bore which is open to a side does. Its pieces, line by line; those of a
// face all together.
static std::vector<Places> find_lines(const std::vector<Shape>& pieces) {
    std::vector<Places> lines;
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        const auto has_it = [&](const Places& line) {
            if (in(pieces[i]).ShapeType() == TopAbs_FACE) return true;
            const gp_Pnt point = spread(pieces[i], pieces[i]).points.front();
            return foot_on(point, pieces[line.front()]).IsEqual(point, Precision::Confusion());
        };
        const auto line = std::ranges::find_if(lines, has_it);
        (line == lines.end() ? lines.emplace_back() : *line).push_back(i);
    }
    return lines;
}

Result<bool> have_several_lines(const std::vector<Shape>& pieces) {
    return guarded([&] { return find_lines(pieces).size() > 1; });
}

template <class T> static std::vector<T> pick(const std::vector<T>& all, const Places& places) {
    std::vector<T> picked;
    for (const std::size_t place : places) picked.push_back(all[place]);
    return picked;
}

namespace {
struct Line {  // its pieces, then and now
    Places former, present;
};
}  // namespace
// Lines move as a whole, whatever divides them. Where there are more or fewer than before, all count as one.
static std::vector<Line> pair_lines(const std::vector<Shape>& former, const std::vector<Shape>& present) {
    const std::vector<Places> before = find_lines(former), now = find_lines(present);
    if (before.size() != now.size() || now.size() < 2) return {{all_of(former.size()), all_of(present.size())}};
    const gp_Pnt beside = spread(present.front(), present.front()).middle;
    const auto feet_on = [&](const std::vector<Places>& lines, const std::vector<Shape>& pieces) {
        std::vector<Spread> feet;
        for (const Places& line : lines) feet.push_back({{}, {}, foot_on(beside, pieces[line.front()])});
        return feet;
    };
    Places partners = all_of(now.size());
    pair_up(feet_on(before, former), all_of(before.size()), feet_on(now, present), partners);
    std::vector<Line> lines;
    for (std::size_t i = 0; i < before.size(); ++i) lines.push_back({before[i], now[partners[i]]});
    return lines;
}

static std::vector<Kept> ask_kept_on(const Line& line, const std::vector<Kept>& kept) {
    std::vector<Kept> kept_there = pick(kept, line.former);
    for (Kept& one : kept_there) {
        const Places its = std::exchange(one.pieces, {});
        for (std::size_t i = 0; i < line.present.size(); ++i)
            if (std::ranges::count(its, line.present[i])) one.pieces.push_back(i);
    }
    return kept_there;
}

Result<std::vector<Successors>> follow_pieces(const std::vector<Shape>& former, const std::vector<Shape>& present,
                                              const std::vector<Kept>& kept) {
    return guarded([&] {
        std::vector<Successors> followed(former.size());
        for (const Line& line : pair_lines(former, present)) {
            const std::vector<Successors> found =
                follow(pick(former, line.former), pick(present, line.present), ask_kept_on(line, kept));
            for (std::size_t i = 0; i < found.size(); ++i)
                followed[line.former[i]] = {pick(line.present, found[i].pieces), found[i].way};
        }
        return followed;
    });
}

}  // namespace QDS::Zelt
