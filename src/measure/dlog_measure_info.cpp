// Listings of measurements: by a measure object, which the journal records, or where there is none, from the record.
#include "qdutilsint/measure/dlog_measure_info.h"

#include <algorithm>

#include "corebase/scope.h"
#include "dlog_measure_data.h"
#include "dlog_measure_ok.h"
#include "gaugework/angles.h"
#include "gaugework/information.h"
#include "modelstore/displayable.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "toolshelf/listwin.h"

using OrvaneOpen::GenericMeasure;
using Record = DLOG__measurement_data_s;

// ---- By a measure object. False when nothing was listed. ----
static bool list_object(Record* record) {
    const bool is_new_angle = record->type == DLOG_MEASURE_ANGLE && !record->caller->feature;
    tag_t object = NULL_TAG;
    if (DLOG__create_measure_object(record, is_new_angle && record->method == JA_ANGLE_OBJECTS, &object)) return false;
    int error = is_new_angle ? GenericMeasure.SetResultKind.journalled(object, record->result_kind) : 0;
    if (!error) error = GenericMeasure.Information.journalled(object);
    JAM_log_failure(GenericMeasure.Dispose.journalled(object));
    return !error;
}

// Of what is picked now, not of the measure that is being edited.
static bool list_new_object(Record* record) {
    const QDS::Meanwhile restored(record->caller->feature, nullptr);
    return list_object(record);
}

static void list_failure() {
    const BASE_LISTWIN_device device;
    listUIaddLine("");
    listUIaddLine(nat110("Invalid measurement objects - information not available"));
}

// ---- From the record ----
static void find_screen_points(Record* record, int count) {
    for (int i = 0; i < count; ++i) DLOG__convert_vdc_to_screen(&record->vdc_points[i], &record->screen_points[i]);
}

// An expression's field may have asked for another unit than listings have.
static double to_listed_unit(const Record* record, double value) {
    tag_t calc_unit = NULL_TAG, listed_unit = NULL_TAG;
    DLOG__ask_measurement_unit_types(record->type, nullptr, record->result_kind, record->method, &calc_unit,
                                     &listed_unit);
    return UNIT_convert_value(record->display_unit_type, listed_unit, value);
}
static double ask_listed_value(const Record* record) { return to_listed_unit(record, record->caller->value); }

// Of a face, away from the body, as the user knows it from elsewhere. The distance along it is the same either way.
static QDS::Math::Vector3 ask_listed_direction(const Record* record) {
    QDS::Math::Point3 point;
    QDS::Math::Vector3 direction;
    return MEASURE_ask_axis(record->direction_object, &point, &direction) ? record->direction : direction;
}

// ---- The kinds ----
static bool has_distance_object(const Record* record) {
    const MEASURE_way_s& way = MEASURE_ask_way(record);
    const bool has_facets = RM_ask_entity_type(record->inputs[0]) == RM_facet_body ||
                            RM_ask_entity_type(record->inputs[1]) == RM_facet_body;
    return !DLOG__is_displaced(record) && !CONTEXT_ask_in_context() && !has_facets &&
           !(way.projects && (way.takes == MEASURE_takes_sets || record->result_kind == JA_MAXIMUM));
}

void DLOG__output_distance_info(Record* record) {
    const MEASURE_takes_e takes = MEASURE_ask_way(record).takes;
    if (takes == MEASURE_takes_places) {
        find_screen_points(record, 2);
        JAUTL_SINGLE_MEASURE_output_distance_info(record);
    } else if (record->result_kind && has_distance_object(record)) {
        if (!list_new_object(record)) list_failure();
    } else if (record->result_kind && CONTEXT_ask_in_context() && takes == MEASURE_takes_path) {
        list_object(record);
    } else {
        JAUTL_SINGLE_MEASURE_output_distance_info(record, record->points[0], ask_listed_direction(record),
                                                  ask_listed_value(record));
    }
}

static bool list_angle(Record* record) {
    if (DLOG__is_displaced(record) || std::count(record->input_kind, record->input_kind + 2, JA_DIRECTION_INPUT))
        return false;
    if (record->result_kind == JA_ANGLE_IN_WCS_PLANE) {
        const JAM_pause unrecorded;  // no measure can be kept so, nor replayed
        return list_new_object(record);
    }
    if (record->method != JA_ANGLE_SCREEN) return list_new_object(record);
    find_screen_points(record, 3);
    JAUTL_SINGLE_MEASURE_output_angle_info(record);
    return true;
}
void DLOG__output_angle_info(Record* record) {
    if (!list_angle(record)) JAUTL_SINGLE_MEASURE_output_angle_info(record, ask_listed_value(record));
}

void DLOG__output_point_info(Record* record) {
    // A measure object knows no work coordinate system, and nothing outside of the work part.
    if (record->result_kind != JA_POINT_IN_WCS && list_new_object(record)) return;
    const auto [x, y, z] = record->point_coordinates;
    JAUTL_SINGLE_MEASURE_output_point_info(
        record, {to_listed_unit(record, x), to_listed_unit(record, y), to_listed_unit(record, z)});
}

void DLOG__output_arclength_info(Record* record) {
    record->objects = SEL_ask_tags_in_list(&record->selection);
    record->measured_count = static_cast<int>(record->objects.size());
    JAUTL_SINGLE_MEASURE_output_arclength_info(record);
}

void DLOG__output_mass_prop_info(Record* record) {
    if (!list_new_object(record)) list_failure();
}
void DLOG__output_face_prop_info(Record* record) {
    if (!list_new_object(record)) list_failure();
}
void DLOG__output_points_on_curve_info(Record* record) { DLOG__output_face_prop_info(record); }
