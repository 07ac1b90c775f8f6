// What the user may do with a measured distance, and keeping it in the part.
#include <algorithm>

#include "dlog_measure_data.h"
#include "dlog_measure_inputs.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "src/pending/measuring.h"
#include "viewkit/dss_view.h"
#include "widgetry/ui_app.h"

using Record = DLOG__measurement_data_s;

// ---- Sensitivities ----
static bool is_motion_playing() { return UI_APP_ask_task_environment_name() == "QD_ASSY_SEQ_MOT"; }
static bool is_displaced(const Record* record) { return record->transformed[0] || record->transformed[1]; }

// One curve alone is measured along its length.
static bool is_single_curve(const Record* record) {
    return DLOG__determine_current_input(record) == 1 && record->input_kind[0] == JA_OBJECT_INPUT &&
           JAUTL_MEASURE_MANAGER_is_a_curve(record->inputs[0]);
}

static bool check_objects(const Record* record, const std::vector<tag_t>& objects) {
    return record->display_only || std::ranges::all_of(objects, DLOG__can_be_kept);
}

static bool check_pair(const Record* record) {
    const auto& [first, second, third] = record->inputs;
    if (!record->result_kind) return false;
    if (is_single_curve(record)) return record->method != JA_DISTANCE_PROJECTED && check_objects(record, {first});
    return first && second && check_objects(record, {first, second});
}

// Whether there is something that can be kept.
static bool has_result(const Record* record) {
    if (is_displaced(record) || is_motion_playing() || record->error_code) return false;
    const bool has_sets = !record->objects.empty() && !record->objects2.empty() &&
                          check_objects(record, record->objects) && check_objects(record, record->objects2);
    switch (record->method) {
        case JA_DISTANCE_OBJECTS:
            return check_pair(record);
        case JA_DISTANCE_COLLECTORS:
            return has_sets;
        case JA_DISTANCE_PROJECTED:
            return record->direction_object && check_pair(record) &&
                   (record->result_kind != JA_MAXIMUM || record->display_only);
        case JA_DISTANCE_PROJECTED_COLLECTORS:
            return record->direction_object && has_sets;
        case JA_DISTANCE_SCREEN:
            return true;
        case JA_DISTANCE_LENGTH:
            return record->measured_count > 0 && check_objects(record, DLOG__ask_measured_objects(record));
        case JA_DISTANCE_RADIUS:
        case JA_DISTANCE_DIAMETER:
            return record->inputs[0] && check_objects(record, {record->inputs[0]});
        default:
            return false;
    }
}

bool DLOG__get_dist_ok_sensitivity(const Record* record) {
    return !DLOG__measure_uses_ok(record) || has_result(record);
}
bool DLOG__get_dist_save_sensitivity(const Record* record) {
    if (DLOG__measure_uses_ok(record) || DSS_LYT_is_drawing()) return false;
    return has_result(record) && (record->method != JA_DISTANCE_PROJECTED || record->result_kind != JA_MAXIMUM);
}
bool DLOG__get_line_sensitivity(const Record* record) {
    return !DLOG__measure_uses_ok(record) && !DSS_LYT_is_drawing() && !is_motion_playing();
}

// ---- OK ----
static bool keep(Record* record, const OrvaneOpen::MeasureClass& measure_class) {
    return record->associative ? DLOG__commit_measure_expression(record, measure_class)
                               : DLOG__commit_measure_feature(record, measure_class);
}
int DLOG__create_length_smart_object(Record* record) {
    return DLOG__commit_measure_expression(record, OrvaneOpen::MeasureLength);
}

// An expression can't follow what belongs to another part.
static bool can_only_be_text(const Record* record) {
    const auto is_of_other_part = [](tag_t object) { return object && DLOG__is_of_other_part(object); };
    return record->associative &&
           (std::ranges::any_of(record->inputs, is_of_other_part) || is_of_other_part(record->direction_object));
}

static bool keep_distance(Record* record) {
    if (is_single_curve(record)) return keep(record, OrvaneOpen::MeasureLength);
    if (!can_only_be_text(record)) return keep(record, OrvaneOpen::MeasureDistance);
    record->caller->formula = QDS::UString::format("%12.10f", record->caller->value).to_locale();
    return true;
}

int DLOG__process_dist_ok(DLG_cb_data_s*, Record* record) {
    DLOG_measurement_data_t& caller = *record->caller;
    DLOG__remember_measure_choices(record);
    caller.unit_type = TAG_ask<QDS::Part::Unit::Type>(record->display_unit_type);
    if (!DLOG__get_dist_ok_sensitivity(record) || record->display_only) return true;
    if (record->type == DLOG_MEASURE_LENGTH || record->method == JA_DISTANCE_LENGTH)
        return keep(record, OrvaneOpen::MeasureLength);

    DLOG__clear_graphics_objects(record);
    if (!keep_distance(record)) {
        DLOG__create_root_disp_obj(record);
        DLOG__make_display_current(record);
        return false;
    }
    if (!caller.formula.empty()) {
        STR_copy_nchars(record->requirement.requirement_text, caller.formula, 256);
        DLOG__create_requirement_check(record);
    }
    DLOG__update_measure_label_on_ok(record);
    return true;
}
