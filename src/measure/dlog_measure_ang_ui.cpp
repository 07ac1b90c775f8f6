// The value of an angle, what the user may do with it, and keeping it in the part.
#include <algorithm>

#include "corebase/error.h"
#include "dlog_measure_arms.h"
#include "dlog_measure_data.h"
#include "dlog_measure_inputs.h"
#include "dlog_measure_ok.h"
#include "gaugework/angles.h"
#include "modelstore/object_facts.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/so.h"
#include "viewkit/dss_view.h"
#include "widgetry/session/ui_app.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;
using Record = DLOG__measurement_data_s;

// ---- Measuring ----
void DLOG__update_angle_geometry(Record* record, bool recompute, bool redisplay) {
    if (!recompute) return;
    const int error = JAUTL_SINGLE_MEASURE_update_ruler_line(record, record->angle_points, record->points);
    // An error from the ruler line is dropped for screen angles, whose three points are replaced
    // just below by conversion from vdc_points.
    record->error_code = record->method == JA_ANGLE_SCREEN ? 0 : error;
    if (record->method == JA_ANGLE_SCREEN)
        for (int i = 0; i < 3; ++i) DLOG__convert_vdc_to_screen(&record->vdc_points[i], &record->points[i]);
    record->caller->value =
        JAUTL_SINGLE_MEASURE_calculate_angle(record, record->calc_unit_type, record->display_unit_type, record->points);
    if (!redisplay) return;
    DLOG__manage_dynamic_gwif(record);
    DLOG__make_display_current(record);
}

bool DLOG__calculate_true_angle(Record* record) {
    // The lambda's 0 stands for success and the negation turns it into true; MEASURE_no_angle
    // comes out as false, with the angle not set.
    return !ERROR_catch("dlog_measure_ang_ui", [record]() -> int {
        DLOG__ja_data_t data = *record;  // with the picks at the ends that a measure would keep
        for (int i = 0; i < 2; ++i)
            JAUTL_MEASURE_MANAGER_get_seed_point(
                data.inputs[i], DLOG__get_qualifier(data.inputs[i], data.exact, data.input_points[i], false),
                data.exact, &data.input_points[i]);
        Point3 angle[3];
        if (!JAUTL_SINGLE_MEASURE_calculate_true_angle(&data, angle)) return MEASURE_no_angle;
        // Each arm is moved by the displacement of its own input, and the vertex, angle[1], goes
        // with the first. These calls take the record rather than the copy, because
        // DLOG__check_arm also notes the displacement there.
        const auto first = DLOG__check_arm(record, 0), second = DLOG__check_arm(record, 1);
        DLOG__set_angle(record, first(angle[1]), first(angle[0] - angle[1]), second(angle[2] - angle[1]));
        return 0;
    });
}

// Sets each pick to the end of its own line where the two lines meet, and changes nothing if
// either input is not a linear object or no ends coincide.
static bool move_picks_to_shared_end(Record* record) {
    Point3 ends[2][2];
    for (int i = 0; i < 2; ++i)
        if (record->input_kind[i] != JA_OBJECT_INPUT || !MEASURE_UTILS_is_linear(record->inputs[i], record->exact) ||
            !JAUTL_SINGLE_MEASURE_ask_coordinates_of_line(record->inputs[i], record->exact, ends[i]))
            return false;
    // Pairs are tried in this order and the first within tolerance wins. With lines from (0,0,0)
    // to (10,0,0) and from (10,0,0) to (10,5,0), the pair {0, 0} is 10 apart and is passed over,
    // {1, 0} is 0 apart, and both picks become (10,0,0).
    for (const auto& [first, second] : {std::pair{0, 0}, {1, 0}, {1, 1}, {0, 1}}) {
        if (VEC3_mag(ends[0][first] - ends[1][second]) > VEC3_length_tolerance) continue;
        record->input_points[0] = ends[0][first];
        record->input_points[1] = ends[1][second];
        return true;
    }
    return false;
}

void DLOG__adjust_for_intersection(Record* record, int which) {
    // The move stands first in the condition, so the picks are shifted to the shared end even when
    // which names neither arm and the angle itself is left alone.
    if (!move_picks_to_shared_end(record) || (which != 0 && which != 1)) return;
    Point3 point;
    Vector3 vector;
    DLOG__calculate_point_and_vector(record->inputs[which], record->input_points[which], record->exact, &point, &vector,
                                     &record->input_kind[which], record->inputs[1 - which]);
    const auto motion = DLOG__check_arm(record, which);
    // These are references into the record: after DLOG__set_angle, vertex reads the new vertex,
    // which is where the vector is drawn from.
    const auto& [arm, vertex, other_arm] = record->angle_points;
    // Input 0 supplies a new vertex as well as its arm; input 1 changes only its arm. The arm left
    // alone is passed on as a vector, its end minus the vertex.
    if (which == 0)
        DLOG__set_angle(record, motion(point), motion(vector), other_arm - vertex);
    else
        DLOG__set_angle(record, vertex, arm - vertex, motion(vector));
    DLOG__draw_vector(vertex, motion(vector));
}

// ---- What can be kept ----
static bool check_points(const Record* record) {
    return std::ranges::none_of(record->inputs, DLOG__is_unsuitable_point);
}

static bool check_objects(const Record* record) {
    const auto& [first, second, third] = record->inputs;
    if (!first || !second || record->input_kind[0] != JA_OBJECT_INPUT || record->input_kind[1] != JA_OBJECT_INPUT)
        return false;
    if (record->display_only) return true;

    const bool is_true_angle = record->result_kind == JA_TRUE_ANGLE;
    // An edge of subtype RM_cae_edge counts as straight without a test of its geometry.
    const auto is_straight = [record](tag_t object) {
        return JAUTL_MEASURE_MANAGER_is_a_curve(object) &&
               (RM_ask_entity_subtype(object) == RM_cae_edge || MEASURE_UTILS_is_linear(object, record->exact));
    };
    const auto is_planar = [record](tag_t object) { return MEASURE_UTILS_is_planar(object, record->exact); };
    for (const tag_t object : {first, second}) {
        // Bent curves are accepted for a true angle only; planes and transient objects are refused
        // for every result kind.
        const bool is_bent = JAUTL_MEASURE_MANAGER_is_a_curve(object) && !is_straight(object);
        if ((is_bent && !is_true_angle) || RM_ask_entity_type(object) == RM_plane || RM_is_transient(object))
            return false;
    }
    if (!is_true_angle) return true;
    // A planar object needs a planar or straight partner, in either order. A planar face with a
    // straight edge passes, the same face with a bent curve that is not itself planar fails, and
    // two objects that are both not planar pass.
    return is_planar(first) ? is_planar(second) || is_straight(second) : !is_planar(second) || is_straight(first);
}

static bool can_be_kept(const Record* record) {
    if (record->result_kind == JA_ANGLE_IN_WCS_PLANE || DLOG__is_displaced(record) || DLOG__is_motion_playing())
        return false;
    for (int i = 0; i < 2; ++i)
        if (record->inputs[i] && record->input_kind[i] == JA_OBJECT_INPUT && !DLOG__arm_can_be_kept(record->inputs[i]))
            return false;
    if (record->method == JA_ANGLE_POINTS)
        return record->angle_state == DLOG_THREE_POINTS_GIVEN && check_points(record);
    // Methods other than points and objects, the screen angle among them, are never kept.
    return record->method == JA_ANGLE_OBJECTS && check_objects(record) && record->angle_state == DLOG_TWO_OBJECTS_GIVEN;
}

bool DLOG__get_angle_ok_state(const Record* record) { return !DLOG__measure_uses_ok(record) || can_be_kept(record); }
// Saving is offered only in dialogs that do not use OK, and not on a drawing.
bool DLOG__get_angle_save_state(const Record* record) {
    return !DLOG__measure_uses_ok(record) && !DSS_LYT_is_drawing() && can_be_kept(record);
}

// ---- OK ----
static bool can_only_be_text(const Record* record) {
    const auto is_outside = [](tag_t object) { return OCC_is_occurrence(OCC_ask_own_of_work_part(object)); };
    if (record->method == JA_ANGLE_OBJECTS)
        return DSS_LYT_is_drawing() || is_outside(record->inputs[0]) || is_outside(record->inputs[1]);
    // For points the order of tests decides: an input that is outside makes the result text even
    // if cdUIaskInterpart answers true, and only when it answers false do the SO points matter.
    if (!CONTEXT_ask_in_context()) return false;
    if (std::ranges::any_of(record->inputs, is_outside)) return true;
    if (cdUIaskInterpart()) return false;
    for (int i = 0; i < 3; ++i)
        if (record->input_kind[i] == JA_POINT_INPUT && SO_is_an_ip_so(record->inputs[i])) return true;
    return false;
}

static bool keep(Record* record) {
    const bool of_objects = record->method == JA_ANGLE_OBJECTS;
    // An angle between objects does not need the third input, so a null there is no reason to
    // refuse; an angle through points needs all three.
    if (std::count(record->inputs, record->inputs + (of_objects ? 2 : 3), NULL_TAG)) {
        record->commit_error = QDS::Zelt::unsuitable;
        return false;
    }
    const bool edits = record->caller->feature || (record->associative && record->caller->measure);
    for (const tag_t input : record->inputs)
        if (edits && LINE_is_axis_line(input)) SO_reset_update_after_modeling_option(input, SO_within_modeling);
    return record->associative ? DLOG__commit_measure_expression(record, OrvaneOpen::MeasureAngle, of_objects)
                               : DLOG__commit_measure_feature(record, OrvaneOpen::MeasureAngle, of_objects);
}

int DLOG__process_ang_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record);
    if (!DLOG__get_angle_ok_state(record) || record->display_only) return true;
    if (record->method != JA_ANGLE_POINTS && record->method != JA_ANGLE_OBJECTS) return DLOG__end_ok(record, true);
    DLOG__clear_graphics_objects(record);
    // Only an associative measure can fall back to its plain value; any other goes to keep, whose
    // result is passed on to DLOG__end_ok.
    if (!record->associative || !can_only_be_text(record)) return DLOG__end_ok(record, keep(record));
    DLOG__hand_back_value(record);
    return true;
}
