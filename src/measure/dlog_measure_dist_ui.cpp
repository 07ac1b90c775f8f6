// Computes a distance: chooses how the objects are measured, and makes the ruler and the value of what comes back.
#include <algorithm>
#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "dlog_measure_data.h"
#include "dlog_measure_load.h"
#include "gaugework/asmo.h"
#include "gaugework/displaced.h"
#include "gaugework/geometry_handlers.h"
#include "gaugework/measure.h"
#include "gaugework/single_measure.h"
#include "modelaid/px.h"
#include "modelstore/object_facts.h"
#include "modelstore/update.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/dfo.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

// Compared with the sine of the angle between two unit directions; at or below it the lines count
// as parallel.
constexpr double tolerance = 1e-10;

// ---- Points through transforms and on the screen ----
Point3* TransformMatrix_apply_to_point(Point3* result, const Point3* point, const double m[16]) {
    // The coordinates are copied before anything is written, so result and point may be the same
    // object.
    const auto [x, y, z] = *point;
    // The matrix is stored row by row, and its last row gives the divisor. With 0, 0, 0, 1 there,
    // w is 1 and the division changes nothing.
    const double w = m[12] * x + m[13] * y + m[14] * z + m[15];
    // A w too close to zero is replaced by 1e-19 with the same sign, so -1e-25 becomes -1e-19.
    // Zero counts as positive. This keeps the divisions below from dividing by zero.
    const double divisor = std::abs(w) >= 1e-19 ? w : std::copysign(1e-19, w >= 0 ? 1 : -1);
    *result = {(m[0] * x + m[1] * y + m[2] * z + m[3]) / divisor, (m[4] * x + m[5] * y + m[6] * z + m[7]) / divisor,
               (m[8] * x + m[9] * y + m[10] * z + m[11]) / divisor};
    return result;
}
static Point3 apply(const double transform[16], const Point3& point) {
    Point3 result;
    return *TransformMatrix_apply_to_point(&result, &point, transform);
}
static Vector3 apply(const double transform[16], const Vector3& direction) {
    // Taking the difference of two transformed points cancels the translation. Under a move by (5,
    // 0, 0), the direction (1, 0, 0) gives (6, 0, 0) - (5, 0, 0), which is (1, 0, 0) again.
    // Unitizing then takes out any scale.
    Vector3 result = apply(transform, Point3() + direction) - apply(transform, Point3());
    VEC3_unitize(result);
    return result;
}

void DLOG__convert_point_to_vdc(const Point3* point, Point3* vdc) {
    const tag_t view = DSS_VIEW_ask_work_view();
    *vdc = UIPOS_view_to_vdc(DSS_VIEW_ask_active_vseq_of_tag(view), MAP_model_to_view(view, *point));
    // The depth is dropped, so distances between such points are measured in the plane of the
    // screen alone.
    vdc->z = 0;
}
void DLOG__convert_vdc_to_screen(const Point3* vdc, Point3* point) {
    const DSS_view_s& view = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    *point = UIPOS_project_onto_plane(*vdc, view.centre, view.axes);
}

// ---- Objects that are not where the part has them ----
bool DLOG__check_geom(const DLOG__measurement_data_s* record, tag_t object, double transform[16]) {
    const int mode = record->result_kind;
    // The farthest distance always allows a displaced object. Other kinds do so up to the limit
    // the way sets, and beyond it the transform is left unwritten, so callers must fill it
    // beforehand.
    const bool may_be_displaced = mode == JA_MAXIMUM || mode <= MEASURE_ask_way(record).displaced;
    return may_be_displaced && JAUTL_SINGLE_MEASURE_check_geom(object, transform);
}

namespace {
struct Place {  // of an input
    // Starts as the identity, so an object for which no transform is found stays where it is.
    double transform[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
};
struct Axis {
    Point3 point;
    Vector3 direction;
};
}  // namespace
static Axis ask_axis(tag_t object, const Place& place) {
    Axis axis;
    DFO_util_ask_point_and_normal(object, &axis.point, &axis.direction);
    // Only an axis that belongs to the work part is converted from work to displayed space. The
    // conversion comes before the place is applied, so the transform acts on displayed
    // coordinates.
    if (PART_ask_part_of_object(object) == CONTEXT_ask_work_part()) {
        CONTEXT_adjust_point(CONTEXT_work_space, axis.point, CONTEXT_displayed_space, axis.point);
        CONTEXT_adjust_direction(CONTEXT_work_space, axis.direction, CONTEXT_displayed_space, axis.direction);
    }
    return {apply(place.transform, axis.point), apply(place.transform, axis.direction)};
}

// Endless lines. Parallel ones are measured from the first one's point.
static void find_closest(const Axis& a, const Axis& b, Point3 ruler[2]) {
    const Vector3 across = VEC3_cross(a.direction, b.direction);
    // The directions have unit length, so the length of their cross product is the sine of the
    // angle between them.
    const double sine = VEC3_mag(across);
    if (sine <= tolerance) {
        ruler[0] = a.point;
        // The foot of a's point on b. With a's point at (4, 3, 0) and b along x through the
        // origin, the dot product is 4, the foot is (4, 0, 0) and the distance 3.
        ruler[1] = b.point + VEC3_dot(a.point - b.point, b.direction) * b.direction;
        return;
    }
    // Perpendicular to b and to the common normal, so the first end is where line a crosses the
    // plane that holds b and that normal. The divisor there equals the squared sine, which can't
    // be zero once parallel lines have returned.
    const Vector3 off_b = VEC3_cross(b.direction, across);
    ruler[0] = a.point + VEC3_dot(b.point - a.point, off_b) / VEC3_dot(a.direction, off_b) * a.direction;
    // Goes from a to b along the common normal; the squared sine makes up for across not having
    // unit length. With a along x through the origin and b along y through (2, 5, 3), the ends are
    // (2, 0, 0) and (2, 0, 3).
    ruler[1] = ruler[0] - VEC3_dot(ruler[0] - b.point, across) / (sine * sine) * across;
}

static bool is_facet_body(tag_t object) { return RM_ask_entity_type(object) == RM_facet_body; }
static bool either(const DLOG__measurement_data_s* record, bool (*is)(tag_t)) {
    return is(record->inputs[0]) || is(record->inputs[1]);
}

static int measure_components(DLOG__measurement_data_s* record, Point3 ruler[2]) {
    tag_t closest[2];
    if (const int error = MEASURE_distance_between_components(record->inputs[0], record->inputs[1], ruler, closest))
        return error;
    // The result is exact only if exactness was asked for and neither of the closest objects found
    // is a facet body.
    record->approximate = is_facet_body(closest[0]) || is_facet_body(closest[1]) || !record->exact;
    return 0;
}

// The axis of a face is where the face has gone, whatever is said of the line.
static int measure_axis_lines(const DLOG__measurement_data_s* record, const Place places[2], Point3 ruler[2]) {
    const Place unmoved;
    tag_t lines[2];
    const double* transforms[2];
    for (int i = 0; i < 2; ++i) {
        lines[i] = MEASURE_check_centerline(record->inputs[i]);
        // An axis line is measured with the identity, while a line taken from any other input gets
        // the transform of that input.
        transforms[i] = LINE_is_axis_line(record->inputs[i]) ? unmoved.transform : places[i].transform;
        // A centreline that differs from the input exists just for this measurement, so it is
        // logged for deletion. Without the comparison the input itself would be logged.
        if (lines[i] != record->inputs[i]) UPDATE_log_entity_to_delete(lines[i]);
    }
    return pxclso_xfrm(lines[0], {}, transforms[0], lines[1], {}, transforms[1], ruler);
}

static int find_closest(DLOG__measurement_data_s* record, const Place places[2], Point3 ruler[2]) {
    const auto& [first, second, third] = record->inputs;
    const auto& [near_first, near_second, near_third] = record->input_points;
    // Components come first because they have their own measurement, which also sets the
    // approximate mark; none of the cases below is meant for them.
    if (either(record, MEASURE_is_component_or_set)) return measure_components(record, ruler);
    record->approximate = either(record, is_facet_body);  // and measured as any other
    if (record->result_kind == JA_LOCAL_MINIMUM) {
        // Added with |= so that the mark already set for a facet body is not lost.
        record->approximate |= either(record, JAUTL_SINGLE_MEASURE_IsApproximateObject);
        return JAUTL_SINGLE_MEASURE_ask_local_dist(record, places[0].transform, places[1].transform, ruler);
    }

    const auto is = [&](int input, int type) { return RM_ask_entity_type(record->inputs[input]) == type; };
    // A point may come as a point input or as an object input whose entity is a point; both are
    // measured from input_points.
    const auto is_point = [&](int input) { return record->input_kind[input] == JA_POINT_INPUT || is(input, RM_point); };
    if (is_point(0) || is_point(1)) {
        // Both ends are filled from the picked points. For an input that is not a point this is
        // only a start, which pxclpt_xfrm overwrites below.
        for (int i = 0; i < 2; ++i) ruler[i] = apply(places[i].transform, record->input_points[i]);
        if (!is_point(1)) return pxclpt_xfrm(ruler[0], second, places[1].transform, &ruler[1]);
        // Between two points nothing is left to search, since the ruler already holds both ends.
        return is_point(0) ? 0 : pxclpt_xfrm(ruler[1], first, places[0].transform, &ruler[0]);
    }
    // Only a pair of datum axes is solved as endless lines here. An axis against something else
    // goes on to the general cases.
    if (is(0, RM_datum_axis) && is(1, RM_datum_axis)) {
        find_closest(ask_axis(first, places[0]), ask_axis(second, places[1]), ruler);
        return 0;
    }
    record->approximate |= either(record, JAUTL_SINGLE_MEASURE_IsApproximateObject);
    if (either(record, LINE_is_axis_line)) return measure_axis_lines(record, places, ruler);
    // The picked points go along with the objects here, unlike for axis lines, where empty points
    // are passed.
    return pxclso_xfrm(first, near_first, places[0].transform, second, near_second, places[1].transform, ruler);
}

static int measure_round(const DLOG__measurement_data_s* record, const Place& place, Point3 ruler[2]) {
    const int error =
        MEASURE_ask_way(record).find_ends(record->inputs[0], record->input_points[0], &ruler[1], &ruler[0]);
    for (int i = 0; i < 2; ++i) ruler[i] = apply(place.transform, ruler[i]);
    return error;
}

static Vector3 ask_displaced_direction(const DLOG__measurement_data_s* record) {
    Place place;
    // The direction follows its object if that is displaced; without an object, or with one in its
    // usual place, the recorded direction is used as it is.
    if (!record->direction_object || !DLOG__check_geom(record, record->direction_object, place.transform))
        return record->direction;
    return apply(place.transform, record->direction);
}

static int measure_displaced(DLOG__measurement_data_s* record) {
    const bool round = DLOG__measures_round(record);
    // Two points have just one distance between them, so without at least one object the closest
    // search serves for the maximum too.
    const bool maximum = !round && record->result_kind == JA_MAXIMUM &&
                         (record->input_kind[0] == JA_OBJECT_INPUT || record->input_kind[1] == JA_OBJECT_INPUT);
    Place places[2];
    // An input that is not displaced keeps the identity, except for a maximum, where it gets the
    // transform of assembly motion, if there is one.
    for (int i = 0; i < 2; ++i)
        if (!DLOG__check_geom(record, record->inputs[i], places[i].transform) && maximum)
            MEASURE_ask_asmo_transform(record->inputs[i], places[i].transform);

    Point3 ruler[2];
    const int error = round     ? measure_round(record, places[0], ruler)
                      : maximum ? JAUTL_SINGLE_MEASURE_ask_maximum_dist(record, places[0].transform,
                                                                        places[1].transform, &ruler[0], &ruler[1])
                                : find_closest(record, places, ruler);
    // The points are written only after success, so a failure leaves the previous ruler in the
    // record.
    if (error) return error;
    record->points[0] = ruler[0];
    // The third point remembers what was measured, because project moves the second one.
    record->points[1] = record->points[2] = ruler[1];
    return 0;
}

// ---- Failures ----
static MT_rows describe_failure(int error) {
    static constexpr struct {
        int error;
        const char* text;
    } texts[] = {{QDS::Zelt::unsuitable, "Measurement failed with unsuitable entities"},
                 {MEASURE_items_too_close, "Measurement failed. Items too close."},
                 {MEASURE_curve_too_short, "Measurement failed. Curve too short."},
                 {MEASURE_radius_too_small, "Measurement failed. Radius is too small"}};
    for (const auto& known : texts)
        if (known.error == error) return {known.text};
    // A code without a text of its own gets the general message together with its decoded error.
    // Missing bodies get a longer text, which names the settings that matter.
    if (error != MEASURE_no_bodies) return {"Measurement failed", ERROR_decode(error)};
    return {
        QDS::System::L10N::Localize("dlog_measure_dist_ui", "invBody1",
                                    "Component to component measurement failed because no bodies could be found for "
                                    "the current settings of Associative and Always Exact.",
                                    "Analysis->Measure Distance")
            .to_locale()};
}

// ---- Update ----
static bool has_inputs(const DLOG__measurement_data_s* record) {
    // A diameter may go on without an input tag. Other round measurements without one still have
    // to pass the test for two input kinds below.
    if (DLOG__measures_round(record) && (record->inputs[0] || record->method == JA_DISTANCE_DIAMETER)) return true;
    return DLOG__measures_sets(record) || (record->input_kind[0] && record->input_kind[1]);
}

// The end goes to where the direction through the start is nearest to what was measured.
static void project(DLOG__measurement_data_s* record, const Vector3& direction) {
    auto& [start, end, measured] = record->points;
    // The direction must have unit length. From (0, 0, 0) with (3, 4, 0) measured and the
    // direction (1, 0, 0), the end becomes (3, 0, 0), so the ruler is 3 long instead of 5. The
    // measured point stays, so projecting again starts from the same place.
    end = start + VEC3_dot(direction, measured - start) * direction;
}

static int measure_sets(DLOG__measurement_data_s* record) {
    auto& [start, end, third] = record->points;
    // This value is not used afterwards; the caller's value is taken from the ruler once the
    // points are set.
    double value = 0;
    // The direction object is put in the third input before the record is handed over for
    // measuring.
    record->inputs[2] = record->direction_object;
    return JAUTL_SINGLE_MEASURE_ask_collector_distance(record, &value, &start, &end, &third);
}
static int measure_objects(DLOG__measurement_data_s* record) {
    // The ordinary ruler is enough if neither input is transformed or no result kind is set.
    // Otherwise the displaced objects are measured first and the result is projected afterwards.
    if (!record->result_kind || (!record->transformed[0] && !record->transformed[1])) {
        record->approximate = JAUTL_SINGLE_MEASURE_ask_approximate(record);
        return JAUTL_SINGLE_MEASURE_setup_ruler(record, true, record->points, &record->direction);
    }
    const int error = measure_displaced(record);
    if (!error && MEASURE_ask_way(record).projects) project(record, ask_displaced_direction(record));
    return error;
}

static void show(DLOG__measurement_data_s* record) {
    if (record->error_code)
        DLOG__hide_dynamic_gwif(record);
    else
        DLOG__manage_dynamic_gwif(record);
    DLOG__make_display_current(record);
}

static void take_value_from_ruler(DLOG__measurement_data_s* record) {
    // Comes first because the units read below belong to this conversion.
    DLOG__initialize_distance_conversion(record);
    record->unit_type = record->calc_unit_type;
    record->caller->value =
        JAUTL_SINGLE_MEASURE_ruler_length(record->points, false, record->calc_unit_type, record->display_unit_type);
}

void DLOG__update_math_and_geometry(bool recompute, bool redisplay, DLOG__measurement_data_s* record) {
    // With inputs still to be picked, the record, the caller's value and the graphics all stay as
    // they were.
    if (!has_inputs(record)) return;
    const bool sets = DLOG__measures_sets(record);
    // Sets are held outside inputs, so no handler is looked up for them.
    auto* handler = sets ? nullptr : QDS::UI::Geometry::GeomUIFunctionsFactory::GetHandlerForISPTags(record->inputs);
    double size = 0;
    // Sets are measured on every call, even if recompute is false.
    if (recompute || sets) {
        record->approximate = false;
        // Whatever is raised inside becomes an error code, so the dialog goes on and can report
        // it. A handler, where there is one, replaces the ordinary computation.
        record->error_code = ERROR_catch("dlog_measure_dist_ui", [&] {
            if (handler) return handler->ComputeRuler(*record, record->points, &record->direction, &size);
            return sets ? measure_sets(record) : measure_objects(record);
        });
        if (record->error_code) mtErrorDialog("Measurement", describe_failure(record->error_code));
    }
    // On-screen ends replace whatever was computed above. This comes before the value is taken, so
    // that the value belongs to the ruler shown.
    if (DLOG__measures_on_screen(record))
        for (int i = 0; i < 2; ++i) DLOG__convert_vdc_to_screen(&record->vdc_points[i], &record->points[i]);

    // Needed even with a handler: it settles the units the handler is given, and the handler then
    // overwrites the value.
    take_value_from_ruler(record);
    if (handler) {
        const tag_t base_unit = record->calc_unit_type, info_unit = record->display_unit_type;
        // size is filled only by ComputeRuler, so it can be used only after a recompute. Otherwise
        // it would still be 0, and the length of the ruler is used instead.
        record->caller->value = recompute && DLOG__measures_round(record)
                                    ? handler->GetSize(size, base_unit, info_unit)
                                    : handler->GetRulerLength(record->points, base_unit, info_unit);
    }
    if (redisplay) show(record);
}

// ---- Stored measures ----
// Where assembly motion has taken an object since it was measured; a component goes with its first body that moves.
static Place ask_motion(tag_t object) {
    Place place;
    for (const tag_t solid : MEASURE__find_solids_in_component(object))
        if (MEASURE_ask_asmo_transform(solid, place.transform)) return place;
    // Reached only if no solid of the object has moved; the object's own motion is then taken.
    MEASURE_ask_asmo_transform(object, place.transform);
    return place;
}

static void take_stored_ruler(const SCALAR_result_s& result, DLOG__measurement_data_s* record) {
    const bool sets = DLOG__measures_sets(record);
    const auto seen = [&](const Point3& stored, int input) {
        const Point3 point = CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(stored);
        // Motion is applied after the change to displayed space, and only to inputs. The points of
        // sets are taken without it, since a set is not one object that could be asked.
        return sets ? point : apply(ask_motion(record->inputs[input]).transform, point);
    };
    auto& [start, end, measured] = record->points;
    start = seen(result.points[0], 0);
    // Stored point 2 is used for both the end and the measured point. A way that projects then
    // works out its end from that, along the record's direction.
    end = measured = seen(result.points[2], 1);
    if (MEASURE_ask_way(record).projects) project(record, record->direction);
    record->approximate = !sets && result.approximate;
    take_value_from_ruler(record);
}

void DLOG__refresh_stored_distance(const FEATURE_RECORD* measure, DLOG__measurement_data_s* record) {
    constexpr double most_difference = 0.001;
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(measure));
    // Without a stored scalar there is no ruler to reuse, so the distance is measured anew.
    const MEASURE_ruler_e ruler = scalar ? MEASURE_ask_rules(scalar->GetKind()).ruler : MEASURE_ruler_anew;
    if (ruler == MEASURE_ruler_kept) return take_stored_ruler(scalar->GetResult(), record);
    // A stored ruler of this sort is taken first and then compared with the stored value. A
    // difference of 0.0004 keeps it, while 0.002 leads to a new measurement. Axis lines skip the
    // check and are measured anew.
    if (ruler == MEASURE_ruler_checked && !either(record, LINE_is_axis_line)) {
        take_stored_ruler(scalar->GetResult(), record);
        const double stored = DLOG__ask_stored_value(scalar, 0, record->display_unit_type);
        if (std::abs(record->caller->value - stored) <= most_difference) return;
    }
    DLOG__update_math_and_geometry(true, false, record);
}
