#include "zelt/snaps.h"

#include <BRepAdaptor_Curve.hxx>
#include <ElCLib.hxx>
#include <GCPnts_AbscissaPoint.hxx>
#include <GeomAdaptor_Surface.hxx>
#include <Precision.hxx>
#include <numbers>

#include "zelt/arcs.h"
#include "zelt/kernel.h"

namespace QDS::Zelt {

Result<Vec3> along(const Shape& shape, double share) {
    return guarded([&] {
        finite_in(shape);
        const BRepAdaptor_Curve curve(edge_in(shape));
        if (share <= 0) return vec(curve.Value(curve.FirstParameter()));
        if (share >= 1) return vec(curve.Value(curve.LastParameter()));
        constexpr double tolerance = 1e-10;
        const double way = share * GCPnts_AbscissaPoint::Length(curve, tolerance);
        return vec(curve.Value(GCPnts_AbscissaPoint(tolerance, curve, way, curve.FirstParameter()).Parameter()));
    });
}

Result<Vec3> centre(const Shape& shape) {
    const Form its = *form(shape);
    if (its.kind == a_circle || its.kind == an_ellipse || its.kind == a_sphere) return {its.at.origin};
    return {{}, {unsuitable, "It has no centre."}};
}

Result<Frame> axes_beside(const Shape& rim) {
    return guarded([&] {
        if (form(rim)->kind != a_circle) throw Failure{unsuitable, "A circle is needed."};
        const auto beside = find_cylinder_beside(TopoDS::Edge(parts(in(rim), TopAbs_EDGE).front()));
        if (!beside) throw Failure{unsuitable, "It borders no cylinder."};
        const gp_Cylinder cylinder = GeomAdaptor_Surface(beside->surface).Cylinder();
        const gp_Ax3 axes = cylinder.Transformed(beside->place.Transformation()).Position();
        const Vec3 x = vec(axes.XDirection()), y = vec(axes.YDirection());
        return Frame{vec(axes.Location()), x, y, cross(x, y)};
    });
}

namespace {
struct Gap {
    double start, width;
    double middle() const { return start + width / 2; }
};
}  // namespace
constexpr double full_turn = 2 * std::numbers::pi;
static std::vector<Gap> gaps_in(const Shape& rim, const Frame& from) {
    std::vector<std::pair<double, double>> arcs;  // where they start and end
    for (const TopoDS_Shape& piece : pieces_in(rim)) {
        const BRepAdaptor_Curve arc(TopoDS::Edge(piece));
        const double first = arc.FirstParameter(), last = arc.LastParameter();
        const bool is_backwards = dot(vec(arc.Circle().Axis().Direction()), from.z) < 0;
        const Vec3 spoke = vec(arc.Value(is_backwards ? last : first)) - from.origin;
        const double start = ElCLib::InPeriod(std::atan2(dot(spoke, from.y), dot(spoke, from.x)), 0, full_turn);
        arcs.emplace_back(start, start + last - first);
    }
    std::ranges::sort(arcs);
    const double no_gap = Precision::Confusion() / form(rim)->radius;  // the pieces of a whole rim meet within that
    std::vector<Gap> gaps;
    for (std::size_t i = 0; i < arcs.size(); ++i) {
        const double end = arcs[i].second, next = i + 1 < arcs.size() ? arcs[i + 1].first : arcs[0].first + full_turn;
        if (next - end > no_gap) gaps.push_back({end, next - end});
    }
    return gaps;
}
// Those that a cut has opened, by its corners; else what the rim's former start lies in.
static std::vector<Gap> ask_own_gaps(std::vector<Gap> gaps, double radius, const Frame& from,
                                     const std::vector<Vec3>& corners) {
    const auto is_corner = [&](double angle) {
        const Vec3 end = from(radius * Vec3{std::cos(angle), std::sin(angle), 0});
        constexpr double same_place = 1e-5;
        return std::ranges::any_of(corners, [&](Vec3 corner) { return length(corner - end) <= same_place; });
    };
    const auto is_cut = [&](const Gap& gap) { return is_corner(gap.start) || is_corner(gap.start + gap.width); };
    const auto is_at_start = [](const Gap& gap) { return ElCLib::InPeriod(-gap.start, 0, full_turn) < gap.width; };
    const bool is_there = std::ranges::any_of(gaps, is_cut);
    std::erase_if(gaps, [&](const Gap& gap) { return !(is_there ? is_cut(gap) : is_at_start(gap)); });
    return gaps;
}
Result<Shape> arc_between_cuts(const Shape& rim, const Frame& from, double turn,
                               const std::optional<std::vector<Vec3>>& corners) {
    const Form circle = *form(rim);
    if (circle.kind != a_circle) return {{}, {unsuitable, "A circle is needed."}};
    return guarded([&] {
        Gap own{turn, full_turn - turn};
        const double before = own.middle();
        const auto way_to = [&](const Gap& gap) {  // rounded, or noise would choose between two that are as near
            return std::round(1e6 * std::abs(std::remainder(gap.middle() - before, full_turn)));
        };
        std::vector<Gap> gaps = gaps_in(rim, from);
        if (corners) gaps = ask_own_gaps(gaps, circle.radius, from, *corners);
        if (!gaps.empty()) own = std::ranges::min(gaps, {}, way_to);
        const double start = own.start + own.width;
        const auto path = arc(from, circle.radius, start, start + full_turn - own.width);
        if (!path) throw path.error;
        return *path;
    });
}

Result<Form> whole_conic(const Shape& curve) {
    Form whole = *form(curve);
    if (whole.kind != a_circle && whole.kind != an_ellipse)
        return {{}, {unsuitable, "A circle or an ellipse is needed."}};
    const auto axes = axes_beside(curve);
    const bool begins_elsewhere = axes && length(axes->x - whole.at.x) > Precision::Angular();
    if (begins_elsewhere) whole.at = {whole.at.origin, axes->x, axes->y, axes->z};
    return {whole, {}};
}

Result<std::vector<Vec3>> quadrants(const Shape& shape) {
    const auto whole = whole_conic(shape);
    if (!whole) return {{}, whole.error};
    return guarded([&] {
        const BRepAdaptor_Curve curve(edge_in(shape));
        const Frame own = form(shape)->at;
        const double zero = std::atan2(dot(whole->at.x, own.y), dot(whole->at.x, own.x));
        constexpr double quarter = std::numbers::pi / 2;
        const double from = curve.FirstParameter() - Precision::PConfusion();
        std::vector<Vec3> points;
        for (int i = 0; i < 4; ++i) {
            const double angle = ElCLib::InPeriod(zero + i * quarter, from, from + 4 * quarter);
            if (angle <= curve.LastParameter() + Precision::PConfusion()) points.push_back(vec(curve.Value(angle)));
        }
        return points;
    });
}

}  // namespace QDS::Zelt
