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
    const auto foot_on = [](const gp_Pnt& point, const Shape& edge) {  // also beyond its ends
        double first, last;
        const GeomAPI_ProjectPointOnCurve foot(point, BRep_Tool::Curve(edge_in(edge), first, last));
        return foot.NbPoints() ? foot.NearestPoint() : gp_Pnt(far, far, far);
    };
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

// ---- Sharing ----
namespace {
// Where a piece lies on its surface or its curve.
class Region {
public:
    Region(const Shape& piece, const Shape& present) {
        if (in(piece).ShapeType() == TopAbs_FACE) {
            m_spread = spread(piece, present);
            for (const gp_Pnt& point : m_spread.points) m_box.Add(point);
            m_box.Enlarge(std::sqrt(m_box.SquareExtent()));
            m_border = std::make_shared<BRepTopAdaptor_FClass2d>(face_in(piece), Precision::PConfusion());
            return;
        }
        double first, last;
        const Handle(Geom_Curve) curve = BRep_Tool::Curve(edge_in(present), first, last);
        if (curve.IsNull()) throw Failure{unsuitable, "An edge has no curve."};
        m_period = curve->IsPeriodic() ? curve->Period() : 0;
        for (const TopoDS_Shape& edge : parts(in(piece), TopAbs_EDGE)) add(TopoDS::Edge(edge), curve);
    }
    double share_with(const Region& other) const {  // of the smaller one, from 0 to 1
        if (m_border) return m_box.IsOut(other.m_box) ? 0 : std::max(share_in(other), other.share_in(*this));
        double common = 0;
        for (const Range& own : m_ranges)
            for (const Range& its : other.m_ranges)
                for (const double turn : {-m_period, 0., m_period}) {
                    common += std::max(0., std::min(own.to, its.to + turn) - std::max(own.from, its.from + turn));
                    if (!m_period) break;
                }
        return common / std::min(length(), other.length());
    }

    bool is_same_as(const Region& other) const {
        const auto is_near = [](const Range& a, const Range& b) {
            return std::abs(a.from - b.from) + std::abs(a.to - b.to) < Precision::Confusion();
        };
        return m_border ? is_same(m_spread, other.m_spread) : std::ranges::equal(m_ranges, other.m_ranges, is_near);
    }

private:
    struct Range {
        double from, to;
    };
    static double place_on(const Handle(Geom_Curve) & curve, const gp_Pnt& point) {
        std::vector<double> places;  // the nearest may be an end
        for (const double end : {curve->FirstParameter(), curve->LastParameter()})
            if (!Precision::IsInfinite(end)) places.push_back(end);
        const GeomAPI_ProjectPointOnCurve foot(point, curve);
        if (foot.NbPoints()) places.push_back(foot.LowerDistanceParameter());
        if (places.empty()) throw Failure{unsuitable, "A piece has no place on its curve."};
        return *std::ranges::min_element(places, {},
                                         [&](double place) { return curve->Value(place).SquareDistance(point); });
    }
    void add(const TopoDS_Edge& edge, const Handle(Geom_Curve) & curve) {
        const BRepAdaptor_Curve along(edge);
        const auto place_of = [&](double share) {
            return place_on(curve, along.Value(std::lerp(along.FirstParameter(), along.LastParameter(), share)));
        };
        double from = place_of(0), middle = place_of(0.5), to = place_of(1);
        if (!m_period) return m_ranges.push_back({std::min(from, to), std::max(from, to)});
        const auto after = [&](double place, double start) {
            return place + m_period * std::ceil((start - place) / m_period - Precision::PConfusion());
        };
        if (after(middle, from) > after(to, from)) std::swap(from, to);
        m_ranges.push_back({from, after(to, from + Precision::PConfusion())});
    }
    double length() const {
        double sum = 0;
        for (const Range& range : m_ranges) sum += range.to - range.from;
        return sum;
    }
    double share_in(const Region& other) const {
        return share(m_spread.spots, [&](const gp_Pnt2d& spot) { return other.m_border->Perform(spot) == TopAbs_IN; });
    }

    Spread m_spread;  // of a face
    Bnd_Box m_box;
    std::shared_ptr<BRepTopAdaptor_FClass2d> m_border;
    std::vector<Range> m_ranges;  // of an edge, along the present curve
    double m_period = 0;
};
}  // namespace

Result<Shared> find_shared(const std::vector<Shape>& former, const std::vector<Shape>& present) {
    constexpr double sliver = 0.05, nearly_all = 1 - 1e-6;
    return guarded([&] {
        Shared shared{std::vector<Places>(former.size())};
        std::vector<Region> now;
        for (const Shape& piece : present) now.emplace_back(piece, present.front());
        std::vector<int> counts(now.size());  // of those that have something in common with it
        std::vector<bool> ends;               // whether a former piece, still one, ends elsewhere
        bool are_joined = false, are_divided = false, has_moved = false;
        for (std::size_t i = 0; i < former.size() && !now.empty(); ++i) {
            const Region before(former[i], present.front());
            Places& places = shared.places[i];
            for (std::size_t place = 0; place < now.size(); ++place) {
                const double share = before.share_with(now[place]);
                if (share <= sliver) continue;
                places.push_back(place);
                are_joined |= ++counts[place] > 1;
                has_moved |= share < nearly_all;
            }
            are_divided |= places.size() > 1;
            has_moved |= places.empty();
            ends.push_back(places.size() == 1 && !before.is_same_as(now[places.front()]));
        }
        for (std::size_t i = 0; i < ends.size(); ++i) has_moved |= ends[i] && counts[shared.places[i].front()] == 1;
        shared.is_told = !has_moved && !(are_joined && are_divided);
        return shared;
    });
}

Result<std::vector<Successors>> follow_pieces(const std::vector<Shape>& former, const std::vector<Shape>& present,
                                              const std::vector<Kept>& kept) {
    return guarded([&] {
        std::vector<Successors> followed(former.size());
        if (former.empty() || present.empty()) return followed;
        const std::vector<Spread> before = spread_all(former, present.front());
        const std::vector<Spread> now = spread_all(present, present.front());
        Places lost, open(now.size());  // former pieces that look for a place, and present ones that are free
        std::iota(open.begin(), open.end(), 0);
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
    });
}

}  // namespace QDS::Zelt
