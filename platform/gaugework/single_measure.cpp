/*
 * Finds the two ends of a distance, a radius or a diameter, and the length of a curve. Inputs
 * become shapes, the geometry library finds the points on them, and these go into a ruler of three
 * points. Its length is taken between the first two, while the third keeps the point that was
 * found on the second object, so that a projection can be repeated without measuring again. The
 * dialog, whole sets of objects and displaced objects all come through the same measure function.
 */
#include "gaugework/single_measure.h"

#include <algorithm>

#include "gaugework/asmo.h"
#include "gaugework/kinds.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "modelstore/unit.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using Math::Point3;
using Math::to_point;
using Math::Vector3;
using Zelt::Ruler;
using Zelt::Shape;

// ---- Distances ----
// How far the objects are apart, or reach together, along the direction alone.
static Zelt::Result<Ruler> measure_projections(const Shape& a, const Shape& b, const Vector3& direction, bool most) {
    // A way of -1 turns the direction round, so along it each object reaches from its first point
    // to its last.
    const auto last = [&](const Shape& shape, double way) { return Zelt::extremes(shape, {way * to_zelt(direction)}); };
    const auto a_first = last(a, -1), a_last = last(a, 1), b_first = last(b, -1), b_last = last(b, 1);
    for (const auto* points : {&a_first, &a_last, &b_first, &b_last})
        if (!*points) return {{}, points->error};
    // If a reaches from 0 to 2 and b from 5 to 9, the gap onwards is 5 - 2 = 3 and the one
    // backwards 0 - 9 = -9. The minimum takes the larger gap, a ruler from 2 to 5. The maximum
    // takes the smaller one, whose ruler goes from 0 to 9 and so spans both.
    const Ruler onwards{a_last->front(), b_first->front()}, backwards{a_first->front(), b_last->front()};
    const double gap_onwards = dot(to_zelt(direction), onwards.b - onwards.a),
                 gap_backwards = dot(to_zelt(direction), backwards.a - backwards.b);
    // The gaps can't both be positive. When neither is, as with 0 to 6 and 5 to 9, both ends
    // become the same point and the distance is zero.
    if (!most && std::max(gap_onwards, gap_backwards) <= 0) return {{onwards.a, onwards.a}};  // they overlap
    return {(gap_onwards > gap_backwards) != most ? onwards : backwards};
}

// ruler[0] lies on a, the other two on b. help counts only for Zelt::distance, direction only for
// the projected modes. On an error the ruler stays as it was.
static int measure(const Zelt::Result<Shape>& a, const Zelt::Result<Shape>& b, int mode, const Ruler* help,
                   const Vector3& direction, Point3 ruler[3]) {
    if (!a || !b) return (a ? b : a).error.code;
    const bool projections = mode == JA_PROJECTED_MINIMUM || mode == JA_PROJECTED_MAXIMUM;
    const Zelt::Reach reach = mode == JA_MAXIMUM         ? Zelt::farthest
                              : mode == JA_LOCAL_MINIMUM ? Zelt::nearest_here
                                                         : Zelt::nearest;
    const auto found = projections ? measure_projections(*a, *b, direction, mode == JA_PROJECTED_MAXIMUM)
                                   : Zelt::distance(*a, *b, reach, help);
    if (!found) return found.error.code;
    ruler[0] = to_point(found->a);
    ruler[1] = ruler[2] = to_point(found->b);
    return 0;
}

// The direction must have length 1, as it is multiplied in twice. From (0, 0, 0) to (3, 4, 0)
// along X, ruler[1] becomes (3, 0, 0). ruler[2] is read but not changed, so this can be done again
// with another direction.
static void project(Point3 ruler[3], const Vector3& direction) {
    ruler[1] = ruler[0] + VEC3_dot(direction, ruler[2] - ruler[0]) * direction;
}

// A point input without a live object is measured at its stored coordinates.
static Zelt::Result<Shape> shape_of_input(const DLOG__ja_data_t* data, int input) {
    const bool is_place = data->input_kind[input] == JA_POINT_INPUT && !MEASURE_is_live(data->inputs[input]);
    if (is_place) return Zelt::point(to_zelt(data->input_points[input]));
    return JAUTL_ask_shape(MEASURE_leave_out_copies({data->inputs[input]}, {data->inputs[1 - input]}));
}

// find_ends gives the rim first, but the ruler starts from the other end.
static int measure_round(const DLOG__ja_data_t* data, Point3 ruler[3]) {
    Point3 rim, start;
    if (const int error = MEASURE_ask_way(data).find_ends(data->inputs[0], data->input_points[0], &rim, &start))
        return error;
    ruler[0] = start;
    ruler[1] = ruler[2] = rim;
    return 0;
}

// Without recompute, ruler[0] and ruler[2] must still hold the points of an earlier call, and only
// the projection is renewed. The caller's direction is itself brought to length 1, before anything
// is measured along it; one that can't be is refused.
int JAUTL_SINGLE_MEASURE_setup_ruler(const DLOG__ja_data_t* data, bool recompute, Point3 ruler[3], Vector3* direction) {
    const MEASURE_way_s& way = MEASURE_ask_way(data);
    if (way.takes == MEASURE_takes_places) return 0;  // which the dialog has
    if (way.takes == MEASURE_takes_round) return recompute ? measure_round(data, ruler) : 0;
    if (way.projects && !VEC3_unitize(*direction)) return Zelt::unsuitable;
    if (recompute) {
        const Ruler help{to_zelt(data->input_points[0]), to_zelt(data->input_points[1])};
        if (const int error =
                measure(shape_of_input(data, 0), shape_of_input(data, 1), data->result_kind, &help, *direction, ruler))
            return error;
    }
    if (way.projects) project(ruler, *direction);
    return 0;
}

bool JAUTL_SINGLE_MEASURE_ask_approximate(const DLOG__ja_data_t* data) {
    return !data->exact || std::any_of(data->inputs, data->inputs + 2, JAUTL_SINGLE_MEASURE_IsApproximateObject);
}
// The larger figure is the coarser one, and the result is no better than the worse of its two
// objects.
double JAUTL_SINGLE_MEASURE_ask_accuracy(const DLOG__ja_data_t* data) {
    return std::max(RM_ask_facts(data->inputs[0]).facet_accuracy, RM_ask_facts(data->inputs[1]).facet_accuracy);
}

// In a projected measurement this is the length along the direction alone, since ruler[1] has been
// moved there.
double JAUTL_SINGLE_MEASURE_ruler_length(const Point3 ruler[3], bool, tag_t base_unit, tag_t info_unit) {
    return UNIT_convert_value(base_unit, info_unit, VEC3_mag(ruler[1] - ruler[0]));
}

static Zelt::Result<Shape> shape_of_set(const DLOG__ja_data_t* data, int set) {
    return JAUTL_ask_shape(MEASURE_leave_out_copies(JAUTL_ask_objects(data, set), JAUTL_ask_objects(data, 1 - set)));
}

int JAUTL_SINGLE_MEASURE_ask_collector_distance(const DLOG__ja_data_t* data, double* value, Point3* start, Point3* end,
                                                Point3* third) {
    const bool projected = MEASURE_ask_way(data).projects;
    Vector3 direction;
    if (projected)
        if (const int error = JAUTL_ask_direction(data->inputs[2], &direction)) return error;
    Point3 ruler[3];
    if (const int error =
            measure(shape_of_set(data, 0), shape_of_set(data, 1), data->result_kind, nullptr, direction, ruler))
        return error;
    if (projected) project(ruler, direction);
    *start = ruler[0];
    *end = ruler[1];
    // The point on the second set before projection, for callers that want it; the others pass
    // null.
    if (third) *third = ruler[2];
    *value = VEC3_mag(ruler[1] - ruler[0]);
    return 0;
}

int JAUTL_SINGLE_MEASURE_ask_arc_length(tag_t curve, tag_t base_unit, tag_t info_unit, bool exact, double* length,
                                        bool* approximate) {
    const auto whole = Zelt::mass(PX_ask_seen_shape(curve), Zelt::its_edges);
    if (!whole) return whole.error.code;
    // Compared before the conversion, so the limit doesn't shift with the unit that is shown.
    if (whole->amount < VEC3_length_tolerance) return MEASURE_curve_too_short;
    *length = UNIT_convert_value(base_unit, info_unit, whole->amount);
    *approximate = !exact || JAUTL_SINGLE_MEASURE_IsApproximateObject(curve);
    return 0;
}

// ---- Displaced objects ----
bool JAUTL_SINGLE_MEASURE_check_geom(tag_t object, double transform[16]) {
    return MEASURE_ask_asmo_transform(object, transform);
}

// Only for modes without a projection, as the direction is left empty. A shape that can't be had
// is passed on as it is, and measure returns its error.
static int measure_displaced(const DLOG__ja_data_t* data, int mode, const double transform_a[16],
                             const double transform_b[16], Point3* start, Point3* end) {
    const auto displaced = [data](int input, const double* transform) {
        const auto shape = shape_of_input(data, input);
        return shape ? Zelt::moved(*shape, to_zelt(Math::Transform::from_4x4(transform))) : shape;
    };
    // The picked points move along with their objects; otherwise a local minimum would be sought
    // from where the objects were before.
    const auto pick = [data](int input, const double* transform) {
        return to_zelt(Math::Transform::from_4x4(transform)(data->input_points[input]));
    };
    const Ruler help{pick(0, transform_a), pick(1, transform_b)};
    Point3 ruler[3];
    const int error = measure(displaced(0, transform_a), displaced(1, transform_b), mode, &help, {}, ruler);
    if (error) return error;
    *start = ruler[0];
    *end = ruler[1];
    return 0;
}
int JAUTL_SINGLE_MEASURE_ask_maximum_dist(const DLOG__ja_data_t* data, const double transform_a[16],
                                          const double transform_b[16], Point3* start, Point3* end) {
    return measure_displaced(data, JA_MAXIMUM, transform_a, transform_b, start, end);
}
int JAUTL_SINGLE_MEASURE_ask_local_dist(const DLOG__ja_data_t* data, const double transform_a[16],
                                        const double transform_b[16], Point3 ruler[2]) {
    return measure_displaced(data, JA_LOCAL_MINIMUM, transform_a, transform_b, &ruler[0], &ruler[1]);
}

// ---- Round objects ----
// Where the radius that ends at a point of the object begins.
static Zelt::Result<Zelt::Vec3> centre_below(const Zelt::Form& form, Zelt::Vec3 rim) {
    // on_axis is the foot of the perpendicular from the rim: for (3, 4, 7) and the Z axis it is
    // (0, 0, 7), which makes the radius 5. For a torus with form.radius 10 around the origin, a
    // rim at (13, 0, 4) leads to (10, 0, 0), again a radius of 5.
    const Zelt::Vec3 off = rim - form.at.origin;
    const Zelt::Vec3 on_axis = form.at.origin + dot(off, form.at.z) * form.at.z;
    switch (form.kind) {
        case Zelt::a_circle:
        case Zelt::a_cylinder:
        case Zelt::a_cone:
            return {on_axis};
        case Zelt::a_sphere:
            return {form.at.origin};
        case Zelt::a_torus:  // of its tube
            return {form.at.origin + form.radius / length(rim - on_axis) * (rim - on_axis)};
        default:
            return {{}, {Zelt::unsuitable, "The object is not round."}};
    }
}

// The given point is first brought onto the object, because the radius of a cone depends on where
// it is taken. At the tip of a cone it vanishes and is refused. Both results are set only after
// the last check.
int JAUTL_SINGLE_MEASURE_ask_radius(tag_t object, const Point3& near, Point3* rim, Point3* centre) {
    if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) return MEASURE_input_lost;
    const Shape shape = PX_ask_seen_shape(object);
    const auto form = Zelt::form(shape);
    if (!form) return form.error.code;
    const auto spot = Zelt::project(shape, to_zelt(near));
    if (!spot) return spot.error.code;
    const auto below = centre_below(*form, spot->point);
    if (!below) return below.error.code;
    if (length(spot->point - *below) < VEC3_length_tolerance) return MEASURE_radius_too_small;
    *rim = to_point(spot->point);
    *centre = to_point(*below);
    return 0;
}

// The rim is mirrored in the centre: with the rim at (5, 0, 0) and the centre at (2, 0, 0), the
// opposite end is (-1, 0, 0), 6 away for a radius of 3.
int JAUTL_SINGLE_MEASURE_ask_diameter(tag_t object, const Point3& near, Point3* rim, Point3* opposite) {
    Point3 centre;
    if (const int error = JAUTL_SINGLE_MEASURE_ask_radius(object, near, rim, &centre)) return error;
    *opposite = centre - (*rim - centre);
    return 0;
}

// JA_LOCAL_MINIMUM gives 0, as does any mode that isn't named here.
int JAUTL_SINGLE_MEASURE_determine_projected_type_from_mode(int mode) {
    return mode == JA_PROJECTED_MINIMUM ? 1 : mode == JA_PROJECTED_MAXIMUM ? 2 : mode == JA_MAXIMUM ? 3 : 0;
}
