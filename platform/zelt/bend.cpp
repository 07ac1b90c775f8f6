/*
 * Measures the curvature of faces and curves, and rebuilds curves from such measurements. For
 * faces, the relief at a place is turned into its two main curvatures and their directions. For
 * curves, a Track holds sample points together with a function that gives the exact place for a
 * share of the length; Milestones translates between shares and samples. Cutting, measuring and
 * rebuilding a track all go through that function, so they work for any source of tracks.
 */
#include "zelt/bend.h"

#include <BRepAdaptor_Curve.hxx>
#include <Geom2d_Curve.hxx>
#include <TColStd_Array1OfReal.hxx>
#include <TopExp_Explorer.hxx>
#include <algorithm>
#include <cmath>
#include <memory>
#include <numbers>

#include "zelt/relief.h"
#include "zelt/tracks.h"

namespace QDS::Zelt {

static FaceBend bend_at(const BRepAdaptor_Surface& surface, int outwards, double u, double v) {
    const auto settled = settled_relief(surface, outwards, checked(u), checked(v));
    if (!settled) throw Failure{unsuitable, "The face has no direction there."};
    const Relief& relief = *settled;
    // The angle from relief.x to the direction of greatest curvature. With xx = 1, yy = 3 and xy =
    // 0, atan2 gives 180 degrees and turn is 90, so it lies along relief.y. Where all directions
    // bend alike, atan2(0, 0) gives 0 and relief.x is taken.
    const double turn = std::atan2(2 * relief.xy, relief.xx - relief.yy) / 2;
    const gp_Vec greatest = std::cos(turn) * relief.x + std::sin(turn) * relief.y;
    return {vec(relief.point),
            vec(relief.normal),
            relief.mean() + relief.spread(),
            relief.mean() - relief.spread(),
            vec(greatest),
            vec(relief.normal.Crossed(greatest)),
            relief.xx,
            relief.bend_along(relief.along_v.Normalized()),
            relief.is_settled};
}

Result<FaceBend> bend(const Shape& shape, double u, double v) {
    return guarded([&] {
        const TopoDS_Face& face = face_in(shape);
        return bend_at(smooth_surface(face), outwards(face), u, v);
    });
}

Result<Bends> bends(const Shape& shape) {
    return guarded([&]() -> Bends {
        const TopoDS_Face& face = face_in(shape);
        // The returned function outlives this call, so it owns the surface; its copies share the
        // one object.
        const std::shared_ptr<const BRepAdaptor_Surface> surface(new BRepAdaptor_Surface(smooth_surface(face)));
        return [surface, side = outwards(face)](double u, double v) {
            return guarded([&] { return bend_at(*surface, side, u, v); });
        };
    });
}

// Weights the two main curvatures by the squared parts of the direction. With 3 and 1, a direction
// halfway between them gives 2. Its length cancels out, and a part along the normal drops out; a
// direction with nothing in the face gives 0.
double bend_along(const FaceBend& place, Vec3 direction) {
    const double a = dot(direction, place.along_greatest), b = dot(direction, place.along_least);
    const double size = a * a + b * b;
    return size > 0 ? (a * a * place.greatest + b * b * place.least) / size : 0;
}

Result<std::vector<Rim>> rims(const Shape& shape) {
    return guarded([&] {
        std::vector<Rim> rims;
        const TopoDS_Face face = face_in(shape);
        for (TopExp_Explorer edge(face, TopAbs_EDGE); edge.More(); edge.Next()) {
            double first, last;
            // The orientation of the edge counts here: a seam is visited once in each, and gives a
            // rim on either side of the parameter range.
            const auto curve = BRep_Tool::CurveOnSurface(TopoDS::Edge(edge.Current()), face, first, last);
            if (curve.IsNull()) continue;
            rims.push_back([=](double share) {
                const gp_Pnt2d place = curve->Value(std::lerp(first, last, std::clamp(share, 0., 1.)));
                return std::array{place.X(), place.Y()};
            });
        }
        return rims;
    });
}

// ---- Tracks ----
Milestones::Milestones(const std::vector<Vec3>& points) {
    // Lengths run up from 0: points that are 3 and then 4 apart give 0, 3, 7.
    for (std::size_t i = 0; i < points.size(); ++i)
        m_lengths.push_back(i ? m_lengths.back() + length(points[i] - points[i - 1]) : 0);
}
std::pair<std::size_t, double> Milestones::find(double share) const {
    const double wanted = std::clamp(share, 0., 1.) * m_lengths.back();
    const auto next = std::ranges::upper_bound(m_lengths, wanted);
    const auto piece = std::clamp<std::size_t>(next - m_lengths.begin(), 1, m_lengths.size() - 1) - 1;
    const double size = m_lengths[piece + 1] - m_lengths[piece];
    return {piece, size > 0 ? (wanted - m_lengths[piece]) / size : 0};
}

Track piece_of(const Track& whole, double from, double to) {
    if (from <= 0 && to >= 1) return whole;
    const Milestones milestones(whole.points);
    Track piece{.points = {whole(from).point}, .is_straight = whole.is_straight};
    // Keeps only samples strictly between the cuts, as the cuts themselves are added as exact
    // places.
    for (std::size_t i = 0; i < whole.points.size(); ++i)
        if (const double share = milestones.share(i); share > from && share < to)
            piece.points.push_back(whole.points[i]);
    piece.points.push_back(whole(to).point);
    piece.length = Milestones(piece.points).total();
    // Maps the piece's 0 to 1 onto from to to, and holds a copy of the function, so the whole
    // track may go away.
    piece.ask_place = [ask = whole.ask_place, from, to](double share) { return ask(std::lerp(from, to, share)); };
    return piece;
}

static Track::Place place_on(const BRepAdaptor_Curve& curve, double parameter) {
    gp_Pnt point;
    gp_Vec first, second;
    curve.D2(parameter, point, first, second);
    const double speed = first.Magnitude();
    if (speed < gp::Resolution()) return {vec(point), {}, {}, {}};
    const gp_Vec along = first / speed;
    // Only the part of the second derivative across the curve bends it; dividing by the squared
    // speed makes the result independent of the parameter. A circle of radius 2 by its angle has
    // speed 2 and second derivative 2, so the bend is 2 / 4 = 0.5.
    return {vec(point), vec(along), vec((second - second.Dot(along) * along) / (speed * speed)), {}};
}

static Track follow(const TopoDS_Edge& edge) {
    const BRepAdaptor_Curve curve(edge);
    const int spans = curve.NbIntervals(GeomAbs_C2);
    // One span gets 60 pieces; 20 spans get 6 each, not 3. Samples fall on the ends of the spans,
    // so no piece reaches across a place where the curvature may jump.
    const int pieces = std::max(6, 60 / spans);
    TColStd_Array1OfReal ends(1, spans + 1);
    curve.Intervals(ends, GeomAbs_C2);
    std::vector<double> parameters{ends(1)};
    for (int span = 1; span <= spans; ++span)
        for (int i = 1; i <= pieces; ++i)
            parameters.push_back(std::lerp(ends(span), ends(span + 1), double(i) / pieces));

    Track track{.is_straight = curve.GetType() == GeomAbs_Line};
    for (const double parameter : parameters) track.points.push_back(vec(curve.Value(parameter)));
    const Milestones milestones(track.points);
    track.length = milestones.total();
    track.ask_place = [=](double share) {
        // Shares are of the length along the samples, while the curve wants its parameter, so it
        // is interpolated within the piece found.
        const auto [piece, part] = milestones.find(share);
        const double parameter = std::lerp(parameters[piece], parameters[piece + 1], part);
        return *guarded([&] { return place_on(curve, parameter); });
    };
    return track;
}

Result<Track> track(const Shape& curve, double from, double to) {
    return guarded([&] {
        finite_in(curve);
        const double start = std::clamp(from, 0., 1.), end = std::clamp(to, 0., 1.);
        if (start >= end) throw Failure{unsuitable, "Nothing of the curve is left."};
        return piece_of(follow(edge_in(curve)), start, end);
    });
}

// Adds up arcs instead of chords, with the bend taken at the middle of each part. At bend 1, a
// chord of 1 gives half = 0.5 and a length of 2 * asin(0.5) = 1.047. Nearly straight parts count
// as their chord, as do those whose chord is too long for an arc of that bend.
double true_length(const Track& track) {
    if (track.is_straight) return track.length;
    constexpr int parts = 4;
    double sum = 0;
    const Milestones milestones(track.points);
    Vec3 last = track(0).point;
    for (std::size_t i = 1; i < track.points.size(); ++i)
        for (int part = 1; part <= parts; ++part) {
            const double from = milestones.share(i - 1), step = (milestones.share(i) - from) / parts;
            const Vec3 next = track(from + part * step).point;
            const double chord = length(next - last), bend = length(track(from + (part - 0.5) * step).bend);
            const double half = bend * chord / 2;  // of an arc's angle, its sine
            sum += half > 1e-6 && half < 1 ? 2 / bend * std::asin(half) : chord;
            last = next;
        }
    return sum;
}

// An arc bends alike everywhere, around one centre.
static Result<Shape> arc_of(const Track& track) {
    // The bend is as long as 1 / radius, so dividing it by its square gives the way to the centre.
    // A straight place gets a centre at infinity, which fails the comparison below.
    const auto centre_at = [&](double share) {
        const Track::Place place = track(share);
        const double bend = length(place.bend);
        return bend > 0 ? place.point + 1 / (bend * bend) * place.bend : Vec3{INFINITY, 0, 0};
    };
    const Track::Place start = track(0);
    constexpr double pi = std::numbers::pi;
    const double radius = 1 / length(start.bend);
    const Vec3 centre = centre_at(0), normal = radius * cross(start.along, start.bend);
    // Asks for "not less" because a start without bend leads to NaN here, which must count as no
    // arc, too.
    for (const double share : {0.13, 0.38, 0.62, 0.87, 1.})
        if (!(length(centre_at(share) - centre) < 1e-6 * radius)) return {{}, {unsuitable, "It is no arc."}};
    const Vec3 x = 1 / radius * (start.point - centre);
    // x points from the centre to the start, and the normal comes from tangent and bend, so the
    // arc begins at angle 0 and runs in the track's sense. The cap keeps rounding from exceeding a
    // full turn.
    return arc({centre, x, cross(normal, x), normal}, radius, 0, std::min(true_length(track) / radius, 2 * pi));
}

Result<Shape> curve_of(const Track& track) {
    const Vec3 start = track(0).point, end = track(1).point;
    if (track.is_straight) return line(start, end);
    if (const auto found = arc_of(track)) return found;
    const int pieces = std::clamp<int>(2 * track.points.size(), 24, 400);
    const bool is_closed = length(end - start) < 1e-6;
    std::vector<Vec3> through;
    // On a closed track the last place equals the first and is left out, since the spline is told
    // to close itself.
    for (int i = 0; i <= pieces - is_closed; ++i) through.push_back(track(double(i) / pieces).point);
    return spline(through, is_closed);
}

}  // namespace QDS::Zelt
