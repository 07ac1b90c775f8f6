// Extremes: the farthest point along directions, and radius, angle and circle about an axis.
#include <algorithm>

#include "dlog_measure_data.h"
#include "dlog_measure_inputs.h"
#include "dlog_measure_load.h"
#include "dlog_measure_ok.h"
#include "gaugework/extremes.h"
#include "modelstore/collector.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "qdutilsint/measure/dlog_measure_point.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3;
using Record = DLOG__measurement_data_s;

// Rows are picked by using the method number as the index, so their order must follow the method
// constants.
static const struct {
    int ja_kind;
    const OrvaneOpen::MeasureClass* measure_class;
} methods[] = {{JA_KIND_EXTREME_POINT, &OrvaneOpen::MeasureRectangularExtreme},
               {JA_KIND_POLAR_RADIUS, &OrvaneOpen::MeasurePolarRadius},
               {JA_KIND_POLAR_ANGLE, &OrvaneOpen::MeasurePolarAngle},
               {JA_KIND_POLAR_AREA, &OrvaneOpen::MeasurePolarArea}};

static bool is_polar(const Record* record) {
    // Works only while the polar methods have consecutive numbers from radius to area.
    return record->method >= JA_EXTREME_RADIUS && record->method <= JA_EXTREME_AREA;
}
static QDS::Math::Transform to_displayed() {
    return CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space);
}

// ---- Loading ----
static tag_t ask_stored_unit(const SCALAR_definition_s& measured) {
    // An extreme point doesn't use the stored unit. It gets the base length unit of the root part,
    // while an angle stored without a unit gets degrees.
    if (measured.unit_type && measured.method != JA_EXTREME_POINT) return measured.unit_type;
    return OM_ask_object_tag(AskObject(measured.method == JA_EXTREME_ANGLE
                                           ? GetTypeWithName(MEASURE_ANGLE, "degrees")
                                           : GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH)));
}

int DLOG__initialize_edit_extreme(Record* record, bool highlight, bool) {
    // Anything that is not an extreme is turned down before the record is touched.
    if (DLOG__find_measurement_type(record->caller->feature, NULL_TAG) != DLOG_MEASURE_EXTREMES) return false;
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    record->type = DLOG_MEASURE_EXTREMES;
    record->method = measured.method;
    record->ja_kind = methods[measured.method].ja_kind;
    // Every kind other than the least is loaded as the greatest, so the record ends up with one of
    // these two.
    record->result_kind = measured.result_kind == JA_LEAST ? JA_LEAST : JA_GREATEST;
    record->unit_type = ask_stored_unit(measured);
    std::ranges::copy(measured.inputs, record->inputs);
    // The stored inputs are loaded, but their kinds are cleared, so nothing counts as picked by
    // kind.
    std::ranges::fill(record->input_kind, JA_NO_INPUT);
    // For an angle the second stored input also serves as the direction object.
    if (record->method == JA_EXTREME_ANGLE) record->direction_object = measured.inputs[1];
    if (record->method == JA_EXTREME_POINT) {
        // The stored point stays in work space here, while the list used for showing gets it in
        // displayed space.
        record->extreme_point = scalar->GetResult().points[0];
        record->extreme_points = {to_displayed()(record->extreme_point)};
    }

    record->collectors[0] = measured.collectors[0];
    record->objects = QDS::SC_ask_members(measured.collectors[0]);
    record->measured_count = static_cast<int>(record->objects.size());
    // The occurrence is highlighted rather than the member itself.
    for (const tag_t member : record->objects)
        if (highlight) DSS_HILT_highlight_object(JAUTL_MEASURE_MANAGER_ask_occurrence(member));
    return true;
}

// ---- Measuring ----
static int find_extreme_point(Record* record) {
    // Emptied first so that points of an earlier measurement can't remain in the list.
    record->extreme_points.clear();
    const int error = JAUTL_SINGLE_MEASURE_ask_extreme_point(record, &record->extreme_point, &record->extreme_points);
    const auto [x, y, z] = record->extreme_point;
    // The caller gets the coordinates as they were measured, before the conversion to displayed
    // space below, which changes only the list.
    std::ranges::copy(std::initializer_list{x, y, z}, record->caller->result_point);
    record->caller->has_result_point = 1;
    for (Point3& point : record->extreme_points) point = to_displayed()(point);
    // front needs a point in the list, so it is read only after success. Both ends of the ruler
    // are the same point, as nothing is measured between two places.
    if (!error) record->points[0] = record->points[1] = record->extreme_points.front();
    return error;
}

static int find_polar_extreme(Record* record) {
    auto& [start, end, third] = record->points;
    double* value = &record->caller->value;
    const bool is_angle = record->method == JA_EXTREME_ANGLE;
    const auto ask_radius = record->method == JA_EXTREME_RADIUS ? JAUTL_SINGLE_MEASURE_ask_extreme_radius
                                                                : JAUTL_SINGLE_MEASURE_ask_extreme_area;
    if (const int error =
            is_angle ? JAUTL_SINGLE_MEASURE_ask_extreme_angle(record, value, &end, &third, &start, &record->direction)
                     : ask_radius(record, value, &start, &end, &record->direction))
        return error;
    // Radius and area set only two points, so the third is converted for an angle alone. An error
    // has returned by now, and the points are still in work space.
    for (int i = 0; i < (is_angle ? 3 : 2); ++i) record->points[i] = to_displayed()(record->points[i]);
    // Must be converted before the test below, which compares it with arms that are already in
    // displayed space.
    record->direction = to_displayed()(record->direction);
    // Above 180 degrees it is the reflex angle of its arms.
    record->create_option =
        is_angle && *value > 0 && VEC3_angle_between(third - end, start - end, record->direction) < 0;
    return 0;
}

void DLOG__calculate_extremes(Record* record) {
    // A method that is neither the extreme point nor polar leaves the error code as it was.
    if (record->method == JA_EXTREME_POINT) record->error_code = find_extreme_point(record);
    if (is_polar(record)) record->error_code = find_polar_extreme(record);
}

// ---- Keeping ----
static bool can_be_kept(const Record* record) {
    if (DLOG__is_motion_playing() || record->error_code) return false;
    // An extreme point needs only a clean measurement with no motion playing; the tests below are
    // for polar methods.
    if (!is_polar(record)) return true;
    // Area is not held to the test of its first input, but its objects must still be fit for
    // keeping like those of radius and angle.
    if (record->method != JA_EXTREME_AREA && DLOG__is_unsuitable_point(record->inputs[0])) return false;
    return record->display_only || std::ranges::all_of(record->objects, DLOG__curve_can_be_kept);
}
bool DLOG__get_extreme_ok_state(const Record* record) { return !DLOG__measure_uses_ok(record) || can_be_kept(record); }
bool DLOG__get_extreme_save_state(const Record* record) {
    // Saving is refused on a drawing and wherever OK does the keeping, so the two buttons never
    // both depend on can_be_kept.
    return !DLOG__measure_uses_ok(record) && !DSS_LYT_is_drawing() && can_be_kept(record);
}

int DLOG__process_extreme_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record);
    if (!DLOG__get_extreme_ok_state(record) || record->display_only) return true;
    DLOG__clear_graphics_objects(record);
    // An unknown method ends as a success with nothing kept. The test also stands before the table
    // lookup, which would otherwise read a row that isn't there.
    const bool is_known = record->method == JA_EXTREME_POINT || is_polar(record);
    return DLOG__end_ok(record,
                        !is_known || DLOG__commit_measure_feature(record, *methods[record->method].measure_class));
}
