// The arms of an angle: where an object was picked, which way its arm points, and loading those of a stored angle.
#include "qdutilsint/measure/dlog_measure_ang.h"

#include <algorithm>
#include <cmath>

#include "corebase/error.h"
#include "dlog_measure_arms.h"
#include "dlog_measure_load.h"
#include "gaugework/angles.h"
#include "gaugework/points.h"
#include "gaugework/single_measure.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/geom_functions.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3;
using QDS::Math::Transform;
using QDS::Math::Vector3;
using Record = DLOG__measurement_data_s;

// ---- Qualifiers ----
constexpr int thousandths = 1000;

static Transform ask_motion(tag_t object) {
    double transform[16];
    JAUTL_SINGLE_MEASURE_check_geom(object, transform);
    return Transform::from_4x4(transform);
}

// From 0 at the start to 1 at the end; along what has no length, 0.
static double ask_share(const Point3& pick, const Point3& start, const Point3& end) {
    Vector3 along = end - start;
    const double length = VEC3_unitize(along);
    // VEC3_unitize returns the length from before, which turns the distance along the line into a
    // share. From (0,0,0) to (10,0,0), a pick at (4,3,0) gives 0.4. Picks beyond the ends give
    // less than 0 or more than 1, so callers that need a limit must set it.
    return length ? VEC3_dot(pick - start, along) / length : 0;
}

static int qualify_line(tag_t line, bool exact, const Point3& pick) {
    constexpr int at_start = 100;
    Point3 ends[2] = {{}, {0, 0, 1}};
    JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(line, exact, ends);
    // The result runs from 100 at the start to 1100 at the end; a pick at a quarter of the line
    // gives 350, and one beyond an end counts as that end.
    return static_cast<int>(std::clamp(ask_share(pick, ends[0], ends[1]), 0.0, 1.0) * thousandths + at_start);
}

static bool is_nearer_to_start(tag_t curve, bool exact, const Point3& pick) {
    const QDS::Math::Matrix3& view = DSS_VIEW_ask_3x3(DSS_VIEW_ask_work_view());
    const auto* handler = QDS::Geometry::GeomFunctionsFactory::GetEdgeHandlerForTypeAndSubtype(
        RM_ask_entity_type(curve), RM_ask_entity_subtype(curve));
    // A handler may be lacking or may give no answer. In both cases the curve is judged by its two
    // end points below.
    if (const auto answer = handler ? handler->IsNearerToStart(curve, pick, view) : std::nullopt) return *answer;

    Point3 ends[2];
    JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(curve, exact, ends);
    // Looking straight along the line, both ends fall on one spot of the screen and seen distances
    // can't tell them apart, so the gap is then measured in space.
    const bool ends_are_seen_as_one = VEC3_mag(VEC3_cross(ends[1] - ends[0], view.z)) < JA_exact_enough;
    const auto gap = [&](const Point3& end) {
        // The cross product with the viewing direction drops the depth, so what remains is the
        // distance as the user sees it.
        return VEC3_mag(ends_are_seen_as_one ? pick - end : VEC3_cross(pick - end, view.z));
    };
    // The tolerance gives a tie to the start, so a pick in the middle doesn't flip with rounding.
    return gap(ends[0]) <= gap(ends[1]) + JA_exact_enough;
}

// Packs two coordinates into one number: u = 250 and v = 500 give 502250. The 2 added to v puts
// places with coordinates from 0 up at 2000 or more, clear of the 100 to 1100 that qualify_line
// uses.
static int qualify_place(long u, long v) { return static_cast<int>((v + 2) * thousandths + u); }

static int qualify_datum(tag_t plane, const Point3& pick) {
    Point3 origin;
    Vector3 normal;
    // Without an axis there is no plane to place the pick on, so the plain start qualifier has to
    // do.
    if (MEASURE_ask_axis(plane, &origin, &normal)) return JA_NEAR_START;
    const Transform motion = ask_motion(plane);
    normal = motion(normal);
    constexpr double nearly_along = 0.9;
    // The helper axis must not run along the normal, or the cross product would vanish. A normal
    // of (0,0,1) is crossed with x and gives (0,1,0); a normal of (1,0,0) is crossed with z and
    // gives (0,-1,0).
    const Vector3 u = VEC3_cross(normal, std::abs(normal.x) > nearly_along ? Vector3{0, 0, 1} : Vector3{1, 0, 0});
    const auto coordinate = [&](const Vector3& axis) {
        // The origin lies at 500, so picks on both sides of it stay positive: 20 units back gives
        // 480. A pick 700 units out would give 1200 and is held at 999, and one below 0 is held at
        // 1.
        const long value = std::lround(VEC3_dot(pick - motion(origin), axis)) + thousandths / 2;
        return value < 0 ? 1 : value > thousandths ? thousandths - 1 : value;
    };
    return qualify_place(coordinate(u), coordinate(VEC3_cross(normal, u)));
}

static int qualify_face(tag_t face, const Point3& pick) {
    const QDS::Zelt::Shape shape = PX_ask_seen_shape(face);
    const auto form = QDS::Zelt::form(shape);
    // The motion is asked once, when the lambda is made, and then applied to the corners, because
    // the shape is evaluated in the object's own space and the pick is not.
    const auto corner = [&, motion = ask_motion(face)](double u, double v) {
        return motion(QDS::Math::to_point(QDS::Zelt::evaluate(shape, u, v)->point));
    };
    // Measures along the straight line from the corner at u0, v0 to the given one. A pick at 0.3
    // of the way in u and 0.6 in v gives 300 and 600, packed as 602300.
    const auto coordinate = [&](const Point3& end) {
        return std::lround(thousandths * ask_share(pick, corner(form->u0, form->v0), end));
    };
    return qualify_place(coordinate(corner(form->u1, form->v0)), coordinate(corner(form->u0, form->v1)));
}

int DLOG__get_new_qualifier(tag_t object, bool exact, const Point3& pick, bool reverse, bool linear) {
    if (linear && MEASURE_UTILS_is_linear(object, exact)) return qualify_line(object, exact, pick);
    // The reversal swaps the two answers: a pick near the start of a reversed curve gives
    // JA_NEAR_END.
    if (JAUTL_MEASURE_MANAGER_is_a_curve(object))
        return is_nearer_to_start(object, exact, pick) != reverse ? JA_NEAR_START : JA_NEAR_END;
    const int type = RM_ask_entity_type(object);
    // A place in two coordinates needs a plane with a position. Objects that aren't planar, and
    // directions, get the start qualifier instead.
    if (!MEASURE_UTILS_is_planar(object, exact) || type == RM_direction) return JA_NEAR_START;
    return type == RM_datum_plane || type == RM_plane ? qualify_datum(object, pick) : qualify_face(object, pick);
}
int DLOG__get_qualifier(tag_t object, bool exact, const Point3& pick, bool reverse) {
    // With linear off, a line is treated like other curves and gets one of its ends, not a
    // position from 100 to 1100.
    return DLOG__get_new_qualifier(object, exact, pick, reverse, false);
}

// ---- Arms ----
bool DLOG__calculate_point_and_vector(tag_t object, const Point3& pick, int qualifier, bool exact, Point3* point,
                                      Vector3* vector, int* point_type, tag_t) {
    // ERROR_catch works with codes where 0 means success, hence the two negations: the inner turns
    // true into 0, the outer turns it back. An error caught on the way comes out as false.
    return !ERROR_catch("dlog_measure_ang", [&]() -> int {
        return !JAUTL_SINGLE_MEASURE_calculate_point_and_vector(object, pick, qualifier, exact, point, vector,
                                                                point_type);
    });
}
bool DLOG__calculate_point_and_vector(tag_t object, const Point3& pick, bool exact, Point3* point, Vector3* vector,
                                      int* point_type, tag_t other) {
    return !ERROR_catch("dlog_measure_ang", [&]() -> int {
        // The qualifier is found inside the catch as well, so an error there also ends in false
        // and doesn't reach the caller.
        const int qualifier = DLOG__get_qualifier(object, exact, pick, false);
        return !DLOG__calculate_point_and_vector(object, pick, qualifier, exact, point, vector, point_type, other);
    });
}

Transform DLOG__check_arm(Record* record, int input) {
    double transform[16];
    // The outcome is stored in the record too. An arm that isn't transformed gets the identity, so
    // callers can apply the result without asking.
    record->transformed[input] = DLOG__check_geom(record, record->inputs[input], transform);
    return record->transformed[input] ? Transform::from_4x4(transform) : Transform();
}

void DLOG__set_angle(Record* record, Point3 vertex, Vector3 first, Vector3 second) {
    // The vertex stands in the middle. Vertex (1,1,0) with arms (2,0,0) and (0,3,0) gives (3,1,0),
    // (1,1,0), (1,4,0). The arguments are copies, so a caller may pass a point out of the very
    // arrays that are overwritten below.
    const Point3 angle[] = {vertex + first, vertex, vertex + second};
    std::ranges::copy(angle, record->angle_points);
    std::ranges::copy(angle, record->points);
}

// ---- Loading ----
static void load_points(Record* record, const SCALAR_definition_s& measured) {
    Point3* points = record->input_points;
    for (int i = 0; i < 3; ++i) {
        record->inputs[i] = measured.inputs[i];
        record->input_kind[i] = JA_POINT_INPUT;
        MEASURE_ask_point(measured.inputs[i], &points[i]);
        points[i] = ask_motion(measured.inputs[i])(points[i]);
    }
    // The second input is the vertex, and the arms run from it to the first and the third.
    DLOG__set_angle(record, points[1], points[0] - points[1], points[2] - points[1]);
}

static void load_arms(Record* record, bool highlight) {
    Point3 points[2];
    Vector3 vectors[2];
    for (int i = 0; i < 2; ++i) {
        const tag_t object = record->inputs[i];
        DLOG__calculate_point_and_vector(object, record->input_points[i], record->exact, &points[i], &vectors[i],
                                         &record->input_kind[i], NULL_TAG);
        // Cleared first, because DLOG__check_arm, which would set it, is called just for objects
        // of the root part. Others keep the identity and a false flag.
        record->transformed[i] = false;
        const bool in_root = PART_ask_part_of_object(object) == CONTEXT_ask_root_part();
        const Transform motion = in_root ? DLOG__check_arm(record, i) : Transform();
        points[i] = motion(points[i]);
        vectors[i] = motion(vectors[i]);
        if (highlight) DLOG__draw_vector(points[i], vectors[i]);
    }
    // The vertex is the first arm's point. The second arm lends its direction alone; its point
    // serves for nothing but the highlighting above.
    DLOG__set_angle(record, points[0], vectors[0], vectors[1]);
}

static void load_objects(Record* record, const SCALAR_so* scalar, bool highlight, const DLOG__teller& teller) {
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    // The parts are loaded before the occurrences of the inputs are asked for and checked.
    JAUTL_MEASURE_MANAGER_ensure_parts_fully_loaded({measured.inputs[0], measured.inputs[1]});
    for (int i = 0; i < 2; ++i) {
        const tag_t object = JAUTL_MEASURE_MANAGER_ask_occurrence(measured.inputs[i]);
        // An occurrence that fails the check is treated like one that wasn't found, so the test
        // for missing inputs below covers both.
        record->inputs[i] = JAUTL_MEASURE_MANAGER_tag_ok(object) ? object : NULL_TAG;
        record->input_kind[i] = record->inputs[i] ? JA_OBJECT_INPUT : JA_NO_INPUT;
    }
    // The points are cleared before the early return, so an incomplete angle doesn't keep those of
    // an earlier measurement.
    std::ranges::fill(record->input_points, Point3());
    std::ranges::fill(record->angle_points, Point3());
    if (!record->inputs[0] || !record->inputs[1]) {
        teller.unknown_objects();
        // The record is left usable but incomplete, and DLOG__initialize_edit_angle still returns
        // true in this case.
        record->angle_state = DLOG_ANGLE_INCOMPLETE;
        record->angle_qualifier = 0;
        return;
    }

    if (DLOG__has_moved(record->inputs[0], scalar, 0) || DLOG__has_moved(record->inputs[1], scalar, 1))
        teller.moved_objects();
    for (int i = 0; i < 2; ++i) {
        // The point set here is handed on by address, so it is the starting value for the seed
        // point that belongs to the stored end.
        record->input_points[i] = PX_ask_point_on(record->inputs[i]);
        JAUTL_MEASURE_MANAGER_get_seed_point(record->inputs[i], JA_qualifier_of_end(measured.ends[i]), record->exact,
                                             &record->input_points[i]);
        if (highlight) DSS_HILT_highlight_object(record->inputs[i]);
    }
    if (record->result_kind == JA_TRUE_ANGLE)
        DLOG__calculate_true_angle(record);
    else
        load_arms(record, highlight);
}

// The stored measure says which angle it is, whatever the user has measured last.
static void load_options(Record* record, const SCALAR_definition_s& measured) {
    constexpr int true_angle_option = 2;
    const bool of_points = measured.method == JA_ANGLE_POINTS;
    record->create_option = measured.create_option;
    record->unit_type = measured.unit_type;
    // An angle of three points keeps the kind already in the record, unless that is the one in the
    // WCS plane.
    if (!of_points || record->result_kind == JA_ANGLE_IN_WCS_PLANE) record->result_kind = measured.result_kind;
    // Options from 2 up stand for a true angle with the rest of the option in what remains: a
    // stored 3 becomes JA_TRUE_ANGLE with option 1. For three points with a feature from the
    // caller, the option stays as stored.
    if (record->create_option < true_angle_option || (of_points && record->caller->feature)) return;
    record->result_kind = JA_TRUE_ANGLE;
    record->create_option -= true_angle_option;
}

int DLOG__initialize_edit_angle(Record* record, bool highlight, bool warn) {
    const DLOG_measurement_data_t& caller = *record->caller;
    // Leaves before anything in the record is changed, so a measure of another type doesn't
    // disturb it.
    if (DLOG__find_measurement_type(caller.feature, caller.measure) != DLOG_MEASURE_ANGLE) return false;
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const bool of_points = measured.method == JA_ANGLE_POINTS;
    // Must come before load_objects, which chooses between a true angle and plain arms by the
    // result kind set here.
    load_options(record, measured);
    record->method = of_points ? JA_ANGLE_POINTS : JA_ANGLE_OBJECTS;
    record->angle_state = of_points ? DLOG_THREE_POINTS_GIVEN : DLOG_TWO_OBJECTS_GIVEN;
    record->angle_qualifier = -1;
    record->edit_loaded = true;

    const DLOG__teller teller(warn);
    // Three inputs count for points and two for objects. If one is no longer live, the edit is
    // refused, though the options, method and state set above remain in the record.
    if (!std::all_of(measured.inputs, measured.inputs + (of_points ? 3 : 2), MEASURE_is_live)) {
        teller.tell(
            {"This associated objects for this measure were not found.", "The measurement will need to be recreated."});
        return false;
    }
    if (of_points)
        load_points(record, measured);
    else
        load_objects(record, scalar, highlight, teller);
    return true;
}

void DLOG__refresh_stored_angle(const FEATURE_RECORD* measure, Record* record) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(measure));
    // Without a stored angle the geometry is worked out anew from the record, and the value is
    // left to that call.
    if (!scalar || DLOG__find_measurement_type(measure, NULL_TAG) != DLOG_MEASURE_ANGLE)
        return DLOG__update_angle_geometry(record, true, false);
    if (scalar->GetDefinition().method == JA_ANGLE_OBJECTS) {
        const auto& [arm, vertex, other_arm] = scalar->GetResult().points;
        const Transform seen = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space);
        // The stored points give the two directions, turned from work space into displayed space,
        // while the vertex stays where the record already has it.
        DLOG__set_angle(record, record->points[1], seen(arm - vertex), seen(other_arm - vertex));
    }
    // NaN means that no value is stored; the caller then keeps the one it has.
    if (const double value = DLOG__ask_stored_value(scalar, 0, record->display_unit_type); !std::isnan(value))
        record->caller->value = value;
}
