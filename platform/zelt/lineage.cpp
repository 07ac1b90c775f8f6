#include "zelt/lineage.h"

#include <BRepAdaptor_Curve.hxx>
#include <BRepAdaptor_Surface.hxx>
#include <BRepBuilderAPI_MakeVertex.hxx>
#include <BRepExtrema_DistShapeShape.hxx>
#include <BRepTopAdaptor_FClass2d.hxx>
#include <GeomAPI_ProjectPointOnCurve.hxx>
#include <Precision.hxx>
#include <cmath>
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
struct Spread {  // a piece as points all over it
    std::vector<gp_Pnt> points;
    gp_Pnt middle;
};
}  // namespace

// A former face is taken to where its surface is now.
static Spread spread(const Shape& piece, const Shape& present) {
    Spread spread;
    if (in(piece).ShapeType() == TopAbs_FACE) {
        const BRepAdaptor_Surface surface(face_in(present), false);
        for (const gp_Pnt2d& spot : spots_on(face_in(piece)))
            spread.points.push_back(surface.Value(spot.X(), spot.Y()));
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

// Pairs the fewer with as many of the others, so that the squares of all ways are least together.
static std::vector<std::size_t> pair_up(const std::vector<Spread>& fewer, const std::vector<Spread>& more) {
    std::vector<std::size_t> partners(more.size());  // beyond the fewer: those left over
    std::iota(partners.begin(), partners.end(), 0);
    const auto way = [&](std::size_t one, std::size_t partner) {
        return one < fewer.size() ? fewer[one].middle.SquareDistance(more[partner].middle) : 0;
    };
    for (bool is_better = true; is_better;) {
        is_better = false;
        for (std::size_t i = 0; i < fewer.size(); ++i)
            for (std::size_t j = i + 1; j < more.size(); ++j) {
                const double now = way(i, partners[i]) + way(j, partners[j]);
                if (way(i, partners[j]) + way(j, partners[i]) >= now - Precision::Confusion()) continue;
                std::swap(partners[i], partners[j]);
                is_better = true;
            }
    }
    return partners;
}

// The piece, and another one beside it that has become the present one. Edges of one curve may have gone elsewhere.
static bool is_part(const Shape& piece, const Shape& beside, const Shape& present) {
    if (in(piece).ShapeType() == TopAbs_FACE) {
        const BRepTopAdaptor_FClass2d border(face_in(present), Precision::PConfusion());
        const auto is_inside = [&](const gp_Pnt2d& spot) { return border.Perform(spot) == TopAbs_IN; };
        return std::ranges::any_of(spots_on(face_in(piece)), is_inside);
    }
    const auto foot_on = [](const gp_Pnt& point, const Shape& edge) {  // also beyond its ends
        double first, last;
        const GeomAPI_ProjectPointOnCurve foot(point, BRep_Tool::Curve(edge_in(edge), first, last));
        return foot.NbPoints() ? foot.NearestPoint() : gp_Pnt(far, far, far);
    };
    const auto is_on = [&](const gp_Pnt& point) {
        if (!foot_on(point, beside).IsEqual(point, Precision::Confusion())) return false;
        const BRepExtrema_DistShapeShape gap(BRepBuilderAPI_MakeVertex(foot_on(point, present)).Vertex(), in(present));
        return gap.IsDone() && gap.Value() < Precision::Confusion();
    };
    return std::ranges::any_of(spread(piece, present).points, is_on);
}

Result<std::vector<Successors>> follow_pieces(const std::vector<Shape>& former, const std::vector<Shape>& present) {
    return guarded([&] {
        std::vector<Successors> followed(former.size());
        if (former.empty() || present.empty()) return followed;
        std::vector<Spread> before, now;
        for (const Shape& piece : former) before.push_back(spread(piece, present.front()));
        for (const Shape& piece : present) now.push_back(spread(piece, present.front()));
        const auto put = [&](std::size_t piece, std::size_t place) {
            followed[piece] = {{place}, before[piece].middle.SquareDistance(now[place].middle)};
        };

        if (before.size() < now.size()) {
            const std::vector<std::size_t> partners = pair_up(before, now);
            for (std::size_t i = 0; i < before.size(); ++i) put(i, partners[i]);
            for (std::size_t i = before.size(); i < now.size(); ++i) {  // the others are parts of those
                const auto far_from = [&](const Spread& piece) { return gap(piece, now[partners[i]]); };
                const auto nearest = std::ranges::min_element(before, {}, far_from) - before.begin();
                followed[nearest].pieces.push_back(partners[i]);
            }
            return followed;
        }
        const std::vector<std::size_t> partners = pair_up(now, before);
        for (std::size_t place = 0; place < now.size(); ++place) put(partners[place], place);
        for (std::size_t i = now.size(); i < before.size(); ++i)  // the others are part of something, or gone
            for (std::size_t place = 0; place < now.size(); ++place)
                if (is_part(former[partners[i]], former[partners[place]], present[place]))
                    followed[partners[i]].pieces.push_back(place);
        return followed;
    });
}

}  // namespace QDS::Zelt
