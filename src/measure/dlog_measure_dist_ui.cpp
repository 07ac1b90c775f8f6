// Computes a distance: chooses how the objects are measured, and makes the ruler and the value of what comes back.
#include <algorithm>
#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "gaugework/asmo.h"
#include "gaugework/geometry_handlers.h"
#include "gaugework/measure.h"
#include "gaugework/single_measure.h"
#include "modelaid/px.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/dfo.h"
#include "widgetry/uipos.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

constexpr double tolerance = 1e-10;

// ---- Points through transforms and on the screen ----
Point3* TransformMatrix_apply_to_point(Point3* result, const Point3* point, const double m[16]) {
    const auto [x, y, z] = *point;
    const double w = m[12] * x + m[13] * y + m[14] * z + m[15];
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
    Vector3 result = apply(transform, Point3() + direction) - apply(transform, Point3());
    VEC3_unitize(result);
    return result;
}

void DLOG__convert_point_to_vdc(const Point3* point, Point3* vdc) {
    const tag_t view = DSS_VIEW_ask_work_view();
    *vdc = UIPOS_view_to_vdc(DSS_VIEW_ask_active_vseq_of_tag(view), MAP_model_to_view(view, *point));
    vdc->z = 0;
}
void DLOG__convert_vdc_to_screen(const Point3* vdc, Point3* point) {
    const DSS_view_s& view = DSS_VIEW_ask(DSS_VIEW_ask_work_view());
    *point = UIPOS_project_onto_plane(*vdc, view.centre, view.axes);
}

// ---- Objects that are not where the part has them ----
bool DLOG__check_geom(const DLOG__measurement_data_s* record, tag_t object, double transform[16]) {
    const int method = record->method, mode = record->result_kind;
    const bool may_be_displaced = mode == JA_MAXIMUM || mode == JA_NO_MODE || method == JA_DISTANCE_COLLECTORS ||
                                  method == JA_DISTANCE_RADIUS || method == JA_DISTANCE_DIAMETER ||
                                  (method == JA_DISTANCE_PROJECTED && mode == JA_MINIMUM) ||
                                  (method == JA_DISTANCE_OBJECTS && (mode == JA_MINIMUM || mode == JA_LOCAL_MINIMUM));
    return may_be_displaced && JAUTL_SINGLE_MEASURE_check_geom(object, transform);
}

namespace {
struct Place {  // of an input
    double transform[16] = {1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1};
};
}  // namespace
namespace {
struct Axis {
    Point3 point;
    Vector3 direction;
};
}  // namespace
static Axis ask_axis(tag_t object, const Place& place) {
    Axis axis;
    DFO_util_ask_point_and_normal(object, &axis.point, &axis.direction);
    return {apply(place.transform, axis.point), apply(place.transform, axis.direction)};
}

// Endless lines. Parallel ones are measured from the first one's point.
static void find_closest(const Axis& a, const Axis& b, Point3 ruler[2]) {
    const Vector3 across = VEC3_cross(a.direction, b.direction);
    const double sine = VEC3_mag(across);
    if (sine <= tolerance) {
        ruler[0] = a.point;
        ruler[1] = b.point + VEC3_dot(a.point - b.point, b.direction) * b.direction;
        return;
    }
    const Vector3 off_b = VEC3_cross(b.direction, across);
    ruler[0] = a.point + VEC3_dot(b.point - a.point, off_b) / VEC3_dot(a.direction, off_b) * a.direction;
    ruler[1] = ruler[0] - VEC3_dot(ruler[0] - b.point, across) / (sine * sine) * across;
}

static bool is_datum_axis(tag_t object) {
    int type = 0, subtype = 0;
    RM_ask_entity_type_and_subtype(object, &type, &subtype);
    return type == RM_datum_axis;
}

static int find_closest(const DLOG__measurement_data_s* record, const Place places[2], Point3 ruler[2]) {
    const auto& [first, second, third] = record->inputs;
    const auto& [near_first, near_second, near_third] = record->input_points;
    const auto is_point = [&](int input) { return record->input_kind[input] == JA_POINT_INPUT; };
    if (is_point(0) || is_point(1)) {
        for (int i = 0; i < 2; ++i) ruler[i] = apply(places[i].transform, record->input_points[i]);
        if (!is_point(1)) return pxclpt_xfrm(ruler[0], second, places[1].transform, &ruler[1]);
        return is_point(0) ? 0 : pxclpt_xfrm(ruler[1], first, places[0].transform, &ruler[0]);
    }
    if (is_datum_axis(first) && is_datum_axis(second)) {
        find_closest(ask_axis(first, places[0]), ask_axis(second, places[1]), ruler);
        return 0;
    }
    return pxclso_xfrm(first, near_first, places[0].transform, second, near_second, places[1].transform, ruler);
}

static int measure_round(const DLOG__measurement_data_s* record, const Place& place, Point3 ruler[2]) {
    const auto ask =
        record->method == JA_DISTANCE_RADIUS ? JAUTL_SINGLE_MEASURE_ask_radius : JAUTL_SINGLE_MEASURE_ask_diameter;
    const int error = ask(record->inputs[0], record->input_points[0], &ruler[1], &ruler[0]);
    for (int i = 0; i < 2; ++i) ruler[i] = apply(place.transform, ruler[i]);
    return error;
}

static Vector3 ask_displaced_direction(const DLOG__measurement_data_s* record) {
    Place place;
    if (!record->direction_object || !DLOG__check_geom(record, record->direction_object, place.transform))
        return record->direction;
    return apply(place.transform, record->direction);
}

static int measure_displaced(DLOG__measurement_data_s* record) {
    const bool round = record->method == JA_DISTANCE_RADIUS || record->method == JA_DISTANCE_DIAMETER;
    const bool maximum = !round && record->result_kind == JA_MAXIMUM &&
                         (record->input_kind[0] == JA_OBJECT_INPUT || record->input_kind[1] == JA_OBJECT_INPUT);
    Place places[2];
    for (int i = 0; i < 2; ++i)
        if (!DLOG__check_geom(record, record->inputs[i], places[i].transform) && maximum)
            MEASURE_ask_asmo_transform(record->inputs[i], places[i].transform);

    Point3 ruler[2];
    const int error =
        round     ? measure_round(record, places[0], ruler)
        : maximum ? JAUTL_SINGLE_MEASURE_ask_maximum_dist(record->inputs[0], places[0].transform, record->inputs[1],
                                                          places[1].transform, &ruler[0], &ruler[1])
                  : find_closest(record, places, ruler);
    if (error) return error;
    record->points[0] = ruler[0];
    record->points[1] = record->points[2] = ruler[1];
    return 0;
}

// ---- Failures ----
static MT_rows describe_failure(int error) {
    constexpr int radius_too_small = 16, too_short = 1057, too_close = 670368, no_bodies = 670422;
    static constexpr struct {
        int error;
        const char* text;
    } texts[] = {{QDS::Zelt::unsuitable, "Measurement failed with unsuitable entities"},
                 {too_close, "Measurement failed. Items too close."},
                 {too_short, "Measurement failed. Curve too short."},
                 {radius_too_small, "Measurement failed. Radius is too small"}};
    for (const auto& known : texts)
        if (known.error == error) return {known.text};
    if (error != no_bodies) return {"Measurement failed", ERROR_decode(error)};
    return {
        QDS::System::L10N::Localize("dlog_measure_dist_ui", "invBody1",
                                    "Component to component measurement failed because no bodies could be found for "
                                    "the current settings of Associative and Always Exact.",
                                    "Analysis->Measure Distance")
            .to_locale()};
}

// ---- Update ----
static bool measures_sets(const DLOG__measurement_data_s* record) {
    return record->method == JA_DISTANCE_COLLECTORS || record->method == JA_DISTANCE_PROJECTED_COLLECTORS;
}
static bool has_inputs(const DLOG__measurement_data_s* record) {
    if (record->method == JA_DISTANCE_DIAMETER || (record->method == JA_DISTANCE_RADIUS && record->inputs[0]))
        return true;
    return measures_sets(record) || (record->input_kind[0] && record->input_kind[1]);
}

// The end goes to where the direction through the start is nearest to what was measured.
static void project(DLOG__measurement_data_s* record, const Vector3& direction) {
    auto& [start, end, measured] = record->points;
    end = start + VEC3_dot(direction, measured - start) * direction;
}

static int measure_sets(DLOG__measurement_data_s* record) {
    auto& [start, end, third] = record->points;
    double value = 0;
    record->inputs[2] = record->direction_object;
    return JAUTL_SINGLE_MEASURE_ask_collector_distance(record, &value, &start, &end, &third);
}
static int measure_objects(DLOG__measurement_data_s* record) {
    if (!record->result_kind || (!record->transformed[0] && !record->transformed[1]))
        return JAUTL_SINGLE_MEASURE_setup_ruler(record, true, record->points, &record->direction);
    const int error = measure_displaced(record);
    if (!error && record->method == JA_DISTANCE_PROJECTED) project(record, ask_displaced_direction(record));
    return error;
}

static void show(DLOG__measurement_data_s* record) {
    if (record->error_code)
        DLOG__hide_dynamic_gwif(record);
    else
        DLOG__manage_dynamic_gwif(record);
    DLOG__make_display_current(record);
}

void DLOG__update_math_and_geometry(bool recompute, bool redisplay, DLOG__measurement_data_s* record) {
    if (!has_inputs(record)) return;
    auto* const handler = QDS::UI::Geometry::GeomUIFunctionsFactory::GetHandlerForISPTags(record->inputs);
    double size = 0;
    if (recompute) {
        record->error_code = ERROR_catch("dlog_measure_dist_ui", [&] {
            if (measures_sets(record)) return measure_sets(record);
            return handler ? handler->ComputeRuler(*record, record->points, &record->direction, &size)
                           : measure_objects(record);
        });
        record->approximate = JAUTL_SINGLE_MEASURE_ask_approximate(record);
        if (record->error_code) mtErrorDialog("Measurement", describe_failure(record->error_code));
    }
    if (record->method == JA_DISTANCE_SCREEN)
        for (int i = 0; i < 2; ++i) DLOG__convert_vdc_to_screen(&record->vdc_points[i], &record->points[i]);

    DLOG__initialize_distance_conversion(record);
    const tag_t base_unit = record->unit_type = record->calc_unit_type, info_unit = record->display_unit_type;
    record->caller->value = !handler ? JAUTL_SINGLE_MEASURE_ruler_length(record->points, false, base_unit, info_unit)
                            : size   ? handler->GetSize(size, base_unit, info_unit)
                                     : handler->GetRulerLength(record->points, base_unit, info_unit);
    if (redisplay) show(record);
}

// ---- Stored measures ----
static double ask_stored_value(const SCALAR_so* scalar, tag_t unit_type) {
    using namespace QDS::Part::Unit;
    const auto expressions = scalar->GetExpressions();
    const auto* number = expressions.empty() || !expressions[0]
                             ? nullptr
                             : std::get_if<QDS::Formula::Number>(&expressions[0]->GetValue());
    const auto* unit = TAG_ask<Type>(unit_type);
    return number && unit ? Convert(number->scale, GetScale(unit->GetRef()), number->value) : NAN;
}

void DLOG__refresh_stored_distance(const FEATURE_RECORD* measure, DLOG__measurement_data_s* record) {
    static constexpr SCALAR_kind_e kept[] = {SCALAR_collectors,         SCALAR_projected_collectors,
                                             SCALAR_distance,           SCALAR_maximum_distance,
                                             SCALAR_projected_distance, SCALAR_local_distance};
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(measure));
    if (!scalar || !std::ranges::count(kept, scalar->GetKind()))
        return DLOG__update_math_and_geometry(true, false, record);

    // Where assembly motion has taken the objects since, the ruler goes along.
    const SCALAR_result_s& result = scalar->GetResult();
    Place places[2];
    if (!measures_sets(record))
        for (int i = 0; i < 2; ++i) MEASURE_ask_asmo_transform(record->inputs[i], places[i].transform);
    auto& [start, end, measured] = record->points;
    start = apply(places[0].transform, result.points[0]);
    end = measured = apply(places[1].transform, result.points[2]);
    if (record->direction_object) project(record, record->direction);
    record->approximate = result.approximate;
    DLOG__update_math_and_geometry(false, false, record);
    if (std::abs(record->caller->value - ask_stored_value(scalar, record->display_unit_type)) > 0.001)
        DLOG__update_math_and_geometry(true, false, record);
}
