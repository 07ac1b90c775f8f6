/*
 * Finds the exact point on a face's edge where a given function becomes 0, starting from two
 * neighbouring points of the mesh. The constructor turns the edges into sides, each with its curve
 * in space, its curve on the surface and samples of the latter, and notes which mesh points lie on
 * which side. find() looks up the sides that both points share, and search() refines the parameter
 * on each by Newton's method.
 */
#include "zelt/face_border.h"

#include <algorithm>
#include <cmath>

namespace QDS::Zelt {

FaceBorder::FaceBorder(const TopoDS_Face& face, const Mesh& mesh) {
    for (const TopoDS_Shape& shape : parts(face, TopAbs_EDGE)) {
        const TopoDS_Edge& edge = TopoDS::Edge(shape);
        const std::vector<Vec3>& points = mesh.of(wrap(edge)).points;
        if (points.size() < 2 || BRep_Tool::Degenerated(edge)) continue;
        add_side(edge, face, points);
        // Reversing the edge makes the kernel answer its other curve on the surface. Both sides
        // have the same mesh points, so find() meets both.
        if (BRep_Tool::IsClosed(edge, face)) add_side(TopoDS::Edge(edge.Reversed()), face, points);  // a seam
    }
}

void FaceBorder::add_side(const TopoDS_Edge& edge, const TopoDS_Face& face, const std::vector<Vec3>& points) {
    double first, last;
    const auto places = BRep_Tool::CurveOnSurface(edge, face, first, last);
    // Left before any point is noted, so that m_points never names a side that doesn't exist.
    if (places.IsNull()) return;
    const int number = static_cast<int>(m_sides.size());
    for (int i = 0; i < static_cast<int>(points.size()); ++i)
        m_points[{points[i].x, points[i].y, points[i].z}].emplace_back(number, i);
    Side& side = m_sides.emplace_back(BRepAdaptor_Curve(edge), places);
    // Five points give 10 stretches and 11 samples; two points give a single stretch from end to
    // end.
    const std::size_t count = points.size() > 2 ? 2 * points.size() : 1;
    for (std::size_t i = 0; i <= count; ++i) {
        const double parameter = std::lerp(first, last, double(i) / count);
        const gp_Pnt2d place = places->Value(parameter);
        side.samples.push_back({parameter, {place.X(), place.Y()}});
    }
}

FaceBorder::Spot FaceBorder::spot(const Side& side, double parameter) {
    gp_Pnt point;
    gp_Vec along;
    gp_Pnt2d place;
    gp_Vec2d place_along;
    side.curve.D1(parameter, point, along);
    side.places->D1(parameter, place, place_along);
    return {vec(point), vec(along), {place.X(), place.Y()}, {place_along.X(), place_along.Y()}};
}

// In u and v, not a length in space.
static double distance(const FaceBorder::Place& a, const FaceBorder::Place& b) {
    return std::hypot(a[0] - b[0], a[1] - b[1]);
}

// A tube may cross one straight side twice, so the search begins between the samples.
double FaceBorder::find_nearest(const Side& side, const Place& place) {
    double nearest = 0, least = INFINITY;
    for (std::size_t i = 1; i < side.samples.size(); ++i) {
        const auto& [from, a] = side.samples[i - 1];
        const auto& [to, b] = side.samples[i];
        const double u = b[0] - a[0], v = b[1] - a[1], ahead = (place[0] - a[0]) * u + (place[1] - a[1]) * v;
        // How far along the stretch the place lies, held between 0 and 1. From (0, 0) to (2, 0),
        // the place (1, 3) gives 2 / 4, half way. A stretch of no length has ahead at 0, so
        // nothing is divided by 0.
        const double part = ahead > 0 ? std::min(ahead / (u * u + v * v), 1.) : 0;
        const double off = distance(place, {a[0] + part * u, a[1] + part * v});
        if (off < least) least = off, nearest = std::lerp(from, to, part);
    }
    return nearest;
}

std::optional<FaceBorder::Spot> FaceBorder::search(const Side& side, Vec3 near, double farthest, const Place& place,
                                                   const Level& level) {
    // By their places, since a circle's two ends are one point.
    double at = find_nearest(side, place);
    for (int step = 0; step < 20; ++step) {
        const Spot here = spot(side, at);
        const auto [value, slope] = level(here);
        // A value of 0.5 with a slope of 2 moves the parameter back by 0.25. Where the level is
        // flat, the infinite move ends at the first parameter after clamping.
        const double move = slope != 0 ? value / slope : INFINITY;
        // The step is measured in space, and relative to the distance from the origin, as rounding
        // grows with it. A zero too far from the mesh points is refused.
        if (std::abs(move) * length(here.along) < 1e-12 * (1 + length(here.point)))
            return length(here.point - near) < farthest ? std::optional(here) : std::nullopt;
        // Keeps to the edge's own range; a zero beyond its end is never reached, and the steps run
        // out.
        at = std::clamp(at - move, side.samples.front().first, side.samples.back().first);
    }
    return {};
}

std::optional<FaceBorder::Spot> FaceBorder::find(Vec3 a, Vec3 b, Vec3 near, const Place& place,
                                                 const Level& level) const {
    // Coordinates must match exactly, so a and b have to be the mesh's own points, unchanged.
    const auto at_a = m_points.find({a.x, a.y, a.z}), at_b = m_points.find({b.x, b.y, b.z});
    if (at_a == m_points.end() || at_b == m_points.end()) return {};
    std::optional<Spot> best;
    double least = INFINITY;
    for (const auto& [number, i] : at_a->second)
        for (const auto& [other, j] : at_b->second) {
            // Only neighbours on one side count: points 3 and 4 of it do, 3 and 5 don't.
            if (number != other || std::abs(i - j) != 1) continue;
            const auto found = search(m_sides[number], near, length(b - a), place, level);
            if (!found) continue;
            const double off = distance(found->place, place);
            // On a cylinder's seam, u is 0 on one side and about 6.28 on the other; for a place at
            // 6.2 the second wins.
            if (off < least) least = off, best = found;
        }
    return best;
}

}  // namespace QDS::Zelt
