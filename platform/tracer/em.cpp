/*
 * Answers questions about curves, edges and surfaces from the shape that PX_ask_seen_shape gives
 * for a tag. Where several points qualify, such as crossings, quadrants or control points, the one
 * nearest to the pick wins. What a shape does not hold, such as a spline's defining points or the
 * reversal of a surface, is kept in the object's facts. The boundary is shared state that es1411
 * builds up link by link.
 */
#include "tracer/em.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "modelaid/neighbours.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "numerix/angles.h"
#include "numerix/to_zelt.h"
#include "numerix/wcs.h"
#include "tracer/conics.h"
#include "zelt/curve_tools.h"
#include "zelt/snaps.h"
#include "zelt/topology.h"

using namespace QDS;
using Math::Point3;
using Math::to_point;

static constexpr double tolerance = 1e-6;

// ---- Curves ----
EM_end_s em23(tag_t curve, int end) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    const Zelt::Form form = *Zelt::form(shape);
    // A value other than EM_start counts as the end.
    const double parameter = end == EM_start ? form.u0 : form.u1;
    const Zelt::Spot spot = *Zelt::evaluate(shape, parameter);
    Math::Vector3 tangent = Math::to_vector(spot.along_u);
    VEC3_unitize(tangent);
    // The tangent follows the rising parameter, so it points into the curve at the start and has
    // to be turned round there.
    return {to_point(spot.point), end == EM_start ? -tangent : tangent, parameter};
}
std::array<Point3, 2> em20(tag_t curve) { return {em23(curve, EM_start).point, em23(curve, EM_end).point}; }
int em21(tag_t curve, const Point3& pick) {
    const auto [start, end] = em20(curve);
    // The start must be nearer by more than the tolerance. A tie, as on a closed curve, gives the
    // end.
    return VEC3_mag(pick - start) < VEC3_mag(pick - end) - tolerance ? EM_start : EM_end;
}
bool em19(tag_t curve) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    // The farthest points up and down bound the whole curve. If both lie at height 0 above the
    // work plane, so does everything between them.
    for (const Math::Vector3& way : {wcs.axes.z, -wcs.axes.z}) {
        const auto farthest = Zelt::extremes(shape, {Math::to_zelt(way)});
        // Without a farthest point the curve counts as not in the plane.
        if (!farthest || farthest->empty()) return false;
        if (std::abs(VEC3_dot(to_point(farthest->front()) - wcs.origin, way)) > tolerance) return false;
    }
    return true;
}
int em05(tag_t curve) {
    const auto [start, end] = em20(curve);
    // Compares the places of the two ends, so a spline that returns to its start is closed too.
    return VEC3_mag(end - start) < tolerance ? EM_closed : EM_open;
}
// The curve must have a centre, as the result is used unchecked.
Point3 em0210(tag_t curve) { return to_point(*Zelt::centre(PX_ask_seen_shape(curve))); }
Point3 em0220(tag_t curve) { return to_point(*Zelt::along(PX_ask_seen_shape(curve), 0.5)); }
int EM_ask_curve_type(tag_t curve) { return Zelt::form(PX_ask_seen_shape(curve))->kind; }

// ---- Circles and ellipses ----
std::optional<Point3> em0230(tag_t conic, double angle) {
    // The whole conic is taken, so an arc also answers for angles that lie beyond its ends.
    return CONIC_point_at_angle(*Zelt::whole_conic(PX_ask_seen_shape(conic)), angle * Math::degree);
}
std::optional<double> em0240(tag_t conic, const Point3& pick) {
    // Whether there is a point depends on the kind of curve and not on the angle, so one trial at
    // 0 vouches for the four below.
    if (!em0230(conic, 0)) return std::nullopt;
    // Of equally near quadrants the first wins, so a pick at the centre of a circle gives 0.
    return std::ranges::min({0.0, 90.0, 180.0, 270.0}, {},
                            [&](double angle) { return VEC3_mag(*em0230(conic, angle) - pick); });
}

// ---- Intersections ----
static std::optional<Point3> nearest(const std::vector<Zelt::Vec3>& points, const Point3& pick) {
    // The minimum of an empty range is undefined, so this has to come first.
    if (points.empty()) return std::nullopt;
    return to_point(std::ranges::min(points, {}, [&](Zelt::Vec3 point) { return VEC3_mag(to_point(point) - pick); }));
}
std::optional<Point3> em10(tag_t curve, tag_t other, const Point3& pick) {
    const Zelt::Shape a = PX_ask_seen_shape(curve), b = PX_ask_seen_shape(other);
    // The order decides: a crossing on the curves themselves wins over one on their extensions,
    // even if that is nearer to the pick.
    const std::pair<Zelt::Shape, Zelt::Shape> tries[] = {{a, b}, {*Zelt::extended(a), *Zelt::extended(b)}};
    for (const auto& [first, second] : tries)
        if (const auto point = nearest(*Zelt::crossings(first, second), pick)) return point;
    // Reached when the curves miss each other in space, even extended. They are then compared as
    // seen along the Z axis of the work coordinate system.
    for (const auto& [first, second] : tries)
        if (const auto point = nearest(*Zelt::crossings_as_seen(first, second, Math::to_zelt(wcs.axes.z)), pick))
            return point;
    return std::nullopt;
}
bool EM_lies_in(const Zelt::Shape& curve, const Zelt::Shape& surface) {
    const auto form = Zelt::form(curve);
    // Samples three places, which for limits 0 and 10 are 1, 4 and 8. A curve that merely crosses
    // the surface is off it at one of them at least, unless it happens to cross at all three.
    return form && std::ranges::all_of(std::array{0.1, 0.4, 0.8}, [&](double share) {
               const auto spot = Zelt::evaluate(curve, std::lerp(form->u0, form->u1, share));
               const auto beside = spot ? Zelt::project(surface, spot->point) : spot;
               // A place that cannot be evaluated or projected counts as off the surface.
               return beside && VEC3_mag(to_point(beside->point) - to_point(spot->point)) < 1e-7;
           });
}
std::optional<Point3> ComputeIntersectionPoint(tag_t curve, const std::vector<tag_t>& faces, const Point3& pick) {
    const Zelt::Shape shape = PX_ask_seen_shape(curve);
    std::vector<Zelt::Vec3> points;
    for (const Zelt::Shape& path : {shape, *Zelt::extended(shape)}) {
        // The points of all the faces are gathered before the nearest is chosen. A face that the
        // curve lies in is left out, as it would give no single place.
        for (const tag_t face : faces)
            if (const Zelt::Shape surface = PX_ask_seen_shape(face); !EM_lies_in(shape, surface))
                std::ranges::copy(*Zelt::crossings(path, surface), back_inserter(points));
        // The extended curve is tried only if the curve itself meets none of the faces.
        if (!points.empty()) break;
    }
    return nearest(points, pick);
}

// ---- Splines ----
std::vector<Point3> BCEV_eval_unique_knot_points(tag_t curve) {
    std::vector<Point3> points;
    for (const Zelt::Vec3& knot : *Zelt::knot_points(PX_ask_seen_shape(curve))) points.push_back(to_point(knot));
    return points;
}
bool bc_is_spline_parameterized(tag_t curve) { return !RM_ask_facts(curve).defining_points.empty(); }
BC_df_data_s BC_read_df_data(tag_t curve) {
    return {RM_ask_facts(curve).defining_dimension, RM_ask_facts(curve).defining_points};
}

// ---- Any object ----
static std::vector<Point3> ask_control_points(tag_t curve, Zelt::Kind kind) {
    const bool round = kind == Zelt::a_circle || kind == Zelt::an_ellipse;
    // The start of a full circle is an arbitrary place, so its centre is the one control point.
    if (round && em05(curve) == EM_closed) return {em0210(curve)};
    // Empty unless the curve is a spline. The ends are added in any case, so b405 has something to
    // choose from.
    std::vector<Point3> points = BCEV_eval_unique_knot_points(curve);
    for (const Point3& end : em20(curve)) points.push_back(end);
    if (round || kind == Zelt::a_line) points.push_back(em0220(curve));
    return points;
}
Point3 b405(tag_t object, const Point3& pick) {
    const Zelt::Form form = *Zelt::form(PX_ask_seen_shape(object));
    // Endless shapes, such as datum planes and axes, have no middle or ends and go on to the
    // closest point below.
    if (Zelt::is_face(form.kind) && !form.endless) return PX_ask_point_on(object);
    if (Zelt::is_curve(form.kind) && !form.endless)
        return std::ranges::min(ask_control_points(object, form.kind), {},
                                [&](const Point3& point) { return VEC3_mag(point - pick); });
    Point3 nearest = pick;
    pxerr(pxclpt_xfrm(pick, object, nullptr, &nearest), "b405");
    return nearest;
}

// ---- Surfaces ----
int sp314(tag_t surface, EM_normal_s* normal) {
    // A tag that is its own body stands for that body, and its first face is used. Other tags are
    // taken as the face itself.
    const std::vector<tag_t> faces = es7009(surface) == surface ? pxgtfa({surface}) : std::vector<tag_t>();
    const tag_t face = faces.empty() ? surface : faces.front();
    const auto spot = Zelt::project(PX_ask_seen_shape(face), Math::to_zelt(PX_ask_point_on(face)));
    // The reversal is read from the tag that was passed in, not from the face found for it, and it
    // turns the normal by a factor of -1.
    const int sense = RM_ask_facts(surface).reversed ? -1 : 1;
    // On failure the caller's normal is left as it was.
    if (spot) *normal = {to_point(spot->point), sense * Math::to_vector(spot->normal), sense};
    return spot.error.code;
}
void es1619(tag_t surface) {
    // Changes a flag on the object behind the shown one and leaves the geometry alone. A second
    // call undoes the first.
    bool& reversed = RM_facts(OM_ask_object_tag(PART_ask_shown<RM_entity>(surface))).reversed;
    reversed = !reversed;
}

// ---- The boundary ----
static std::vector<bedat_s> boundary;
void es1411(const bedat_s& link) {
    // Links of other states are appended to what is there, so a chain has to begin with
    // ES_first_of_chain or it continues the old one.
    if (link.state == ES_first_of_chain) boundary.clear();
    boundary.push_back(link);
}
// This is the live list, which the next es1411 changes. Copy it to keep it.
const std::vector<bedat_s>& ES_ask_boundary() { return boundary; }
