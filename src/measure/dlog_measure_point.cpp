// The coordinates of a point.
#include "qdutilsint/measure/dlog_measure_point.h"

#include "dlog_measure_inputs.h"
#include "dlog_measure_load.h"
#include "dlog_measure_ok.h"
#include "gaugework/points.h"
#include "numerix/wcs.h"
#include "occtree/as_shown.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3;
using QDS::Math::Transform;
using Record = DLOG__measurement_data_s;

int DLOG__initialize_edit_point(Record* record, bool highlight, bool) {
    // Any other kind of measure is refused before the record is touched.
    if (DLOG__find_measurement_type(record->caller->feature, NULL_TAG) != DLOG_MEASURE_POINT) return false;
    const SCALAR_definition_s& measured = DLOG__ask_edited_scalar(record)->GetDefinition();
    record->type = DLOG_MEASURE_POINT;
    record->ja_kind = JA_KIND_POINT;
    // The second stored input is the coordinate system; without one the point was measured in
    // absolute coordinates.
    record->result_kind = measured.inputs[1] ? JA_POINT_IN_CSYS : JA_POINT_ABSOLUTE;
    record->unit_type = OM_ask_object_tag(AskObject(GetBaseType(CONTEXT_ask_root_part(), MEASURE_LENGTH)));
    for (int i = 0; i < 2; ++i) {
        const tag_t input = record->inputs[i] = measured.inputs[i];
        // An empty slot is marked as no input, so a measure without a system loads with its second
        // input free.
        record->input_kind[i] = input ? JA_OBJECT_INPUT : JA_NO_INPUT;
        if (highlight && PART_ask_shown<QDS::DisplayableObject>(input))
            DSS_HILT_highlight_object(JAUTL_MEASURE_MANAGER_ask_occurrence(input));
    }
    return true;
}

// ---- Measuring ----
static int ask_system(const Record* record, Transform* system) {
    // A chosen system comes first. If that kind of result is asked for before a system is picked,
    // the absolute one below stands in.
    if (record->result_kind == JA_POINT_IN_CSYS && record->inputs[1])
        return MEASURE_ask_coordinate_system(record->inputs[1], system);
    *system = record->result_kind == JA_POINT_IN_WCS
                  ? Transform{wcs.origin, wcs.axes}
                  : CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space);
    return 0;
}

void DLOG__calculate_point_measurement(Record* record) {
    // The record's own point is the start, and a tagged object replaces it below. With neither,
    // the default point is measured.
    Point3 point = record->input_kind[0] == JA_POINT_INPUT ? record->input_points[0] : Point3();
    Transform system;
    record->error_code = record->inputs[0] ? MEASURE_ask_point(record->inputs[0], &point) : 0;
    // The system is asked for only once the point is known. After an error the lines below still
    // fill in the record, so error_code has to be read before the value is used.
    if (!record->error_code) record->error_code = ask_system(record, &system);

    record->input_points[0] = record->absolute_point = record->points[1] = point;
    record->input_points[1] = record->reference_origin = record->points[0] = system.origin;
    // Converting 1 gives the factor for the display unit. With unturned axes, a factor of 1, the
    // point (4, 6, 0) and the origin (1, 2, 0), the coordinates are (3, 4, 0) and the value is 5.
    const auto coordinates = DLOG__convert_to_display_unit(record, 1) * (system.axes * (point - system.origin));
    record->point_coordinates = Point3() + coordinates;
    record->caller->value = VEC3_mag(coordinates);
}

// ---- Keeping ----
static bool can_be_kept(const Record* record) {
    const auto& [point, system, third] = record->inputs;
    // A result in the WCS can be shown but not kept.
    if (DLOG__is_motion_playing() || record->error_code || record->result_kind == JA_POINT_IN_WCS) return false;
    if (record->input_kind[0] == JA_POINT_INPUT && DLOG__is_unsuitable_point(point)) return false;
    // No system is fine; a chosen one has to belong to the work part.
    return !system || PART_ask_part_of_object(OCC_ask_own_of_work_part(system)) == CONTEXT_ask_work_part();
}
// When the dialog doesn't use OK for keeping, OK is open without any test, and Save below takes
// over the test instead.
bool DLOG__get_point_ok_state(const Record* record) { return !DLOG__measure_uses_ok(record) || can_be_kept(record); }
bool DLOG__get_point_save_state(const Record* record) {
    return !DLOG__measure_uses_ok(record) && !DSS_LYT_is_drawing() && can_be_kept(record);
}

int DLOG__process_point_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record);
    // True here lets OK succeed with nothing kept.
    if (!DLOG__get_point_ok_state(record) || record->display_only) return true;
    // The graphics go before the measure is made; if making it fails, DLOG__end_ok brings them
    // back.
    DLOG__clear_graphics_objects(record);
    return DLOG__end_ok(record, DLOG__create_point_measure(record));
}
