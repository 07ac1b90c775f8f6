// Loads stored distances and lengths into the working record, so that the user can go on with them.
#include <algorithm>

#include "dlog_measure_data.h"
#include "dlog_measure_load.h"
#include "gaugework/asmo.h"
#include "gaugework/measure.h"
#include "modelaid/px.h"
#include "modelstore/collector.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/dfo.h"
#include "tracer/evc.h"
#include "viewkit/dss_hilt.h"

using Record = DLOG__measurement_data_s;

// ---- Lengths ----
static SEL_selected_object_s as_selected(tag_t curve) {
    SEL_selected_object_s selected = SEL_make_selected_object(curve);
    double limits[2], motion[16];
    // A nonzero result means that the limits could not be had, and the point then stays as
    // SEL_make_selected_object left it. Otherwise the pick is put at the middle parameter, such as
    // 0.5 for limits 0 and 1.
    if (!EVC_ask_curve_limits(curve, limits)) EVC_evaluate(curve, (limits[0] + limits[1]) / 2, &selected.point);
    if (MEASURE_ask_asmo_transform(curve, motion))
        TransformMatrix_apply_to_point(&selected.point, &selected.point, motion);
    return selected;
}

bool DLOG__initialize_edit_length(Record* record, bool highlight, bool warn) {
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    // False lets DLOG__initialize_edit_distance go on to try a distance; past this line the answer
    // is true even if curves are missing.
    if (!scalar || MEASURE_ask_rules(scalar->GetKind()).topic != MEASURE_of_length) return false;
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const tag_t collector = record->collectors[0] = measured.collectors[0];
    record->measured_count = 0;
    bool all_known = true;
    // A collector is asked for its members; the list stored in the definition is used only where
    // there is no collector.
    for (const tag_t stored : collector ? QDS::SC_ask_members(collector) : measured.objects) {
        const tag_t curve = JAUTL_MEASURE_MANAGER_ask_occurrence(stored);
        if (JAUTL_MEASURE_MANAGER_tag_ok(curve) > 0) {
            record->selection.push_back(as_selected(curve));
            if (highlight) DSS_HILT_highlight_object(curve);
            if (!collector) ++record->measured_count;  // its members are counted when they are measured
        } else if (!(RM_ask_entity_type(curve) == RM_solid && RM_ask_sleep_state(curve))) {
            // Reached only by unusable objects that are not sleeping solids, so a sleeping solid
            // causes no warning.
            all_known = false;
        }
    }
    // Members missing from a collector go unmentioned; only a stored list gives rise to the
    // warning.
    if (!all_known && !collector) DLOG__teller(warn).unknown_objects();
    return true;
}

// ---- Distances ----
static bool load_direction(Record* record, tag_t object, bool highlight) {
    QDS::Math::Point3 point;
    if (!MEASURE_is_live(object) || DFO_util_ask_point_and_normal(object, &point, &record->direction)) return false;
    // Set only once the direction has been evaluated, so that load_sets can take it as the sign
    // that there is one.
    record->direction_object = object;
    // The evaluated point and direction are taken as work space, while the record and the drawn
    // vector use displayed space.
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, point);
    CONTEXT_adjust_direction(CONTEXT_work_space, record->direction, CONTEXT_displayed_space, record->direction);
    if (highlight) DLOG__draw_vector(point, record->direction);
    return true;
}

static void load_set(Record* record, int set, const SCALAR_definition_s& measured, bool highlight) {
    record->collectors[set] = measured.collectors[set];
    auto& objects = set ? record->objects2 : record->objects;
    objects = JAUTL_ask_objects(&measured, set);
    for (tag_t& member : objects) {
        member = JAUTL_MEASURE_MANAGER_ask_occurrence(member);
        if (highlight) DSS_HILT_highlight_object(member);
    }
}

// Without its direction the user can still go on with the sets.
static int load_sets(Record* record, const SCALAR_definition_s& measured, bool highlight, const DLOG__teller& teller) {
    const tag_t direction = measured.inputs[2];
    // load_direction runs only if the stored way projects; otherwise the measure counts as
    // complete without a direction.
    const bool complete = !MEASURE_ask_way(&measured).projects || load_direction(record, direction, highlight);
    if (record->direction_object) {
        record->inputs[2] = direction;
        record->input_kind[2] = JA_VECTOR_INPUT;
    }
    const bool has_sets = std::ranges::all_of(measured.collectors, MEASURE_is_live);
    // Either loss is reported to the teller, but only lost sets end the loading.
    if (!complete || !has_sets) teller.lost_objects();
    if (!has_sets) return DLOG_NOT_LOADED;
    for (const int set : {0, 1}) load_set(record, set, measured, highlight);
    return DLOG_LOADED_DISTANCE;
}

static void load_input(Record* record, int input, const SCALAR_definition_s& measured) {
    const tag_t object = record->inputs[input] = JAUTL_MEASURE_MANAGER_ask_occurrence(measured.inputs[input]);
    const bool known = JAUTL_MEASURE_MANAGER_tag_ok(object) > 0;
    record->input_kind[input] = known ? JA_OBJECT_INPUT : JA_NO_INPUT;
    double transform[16];
    // The part is compared first, so DLOG__check_geom is asked only about known objects that
    // belong to the root part.
    record->transformed[input] = known && PART_ask_part_of_object(object) == CONTEXT_ask_root_part() &&
                                 DLOG__check_geom(record, object, transform);
    QDS::Math::Point3& point = record->input_points[input];
    CONTEXT_adjust_point(CONTEXT_work_space, measured.input_points[input], CONTEXT_displayed_space, point);
    // A point object overrides the stored pick with its own position, so one that has moved since
    // is measured where it is now.
    if (RM_ask_entity_type(object) == RM_point) point = PX_ask_point_on(object);
}

static int load_objects(Record* record, const SCALAR_so* scalar, bool highlight, const DLOG__teller& teller) {
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    // Round measures have a single input, so input 1 stays null after the clearing below.
    const int count = DLOG__measures_round(record) ? 1 : 2;
    const std::vector<tag_t> objects(measured.inputs, measured.inputs + count);
    // These tests come before the clearing, so a failure leaves the record's inputs as they were.
    // The objects are tested first, which keeps load_direction from drawing a vector for a measure
    // whose objects are lost.
    if (!std::ranges::all_of(objects, MEASURE_is_live) ||
        (MEASURE_ask_way(&measured).projects && !load_direction(record, measured.inputs[2], highlight))) {
        teller.lost_objects();
        return DLOG_NOT_LOADED;
    }
    std::ranges::fill(record->inputs, NULL_TAG);
    std::ranges::fill(record->input_kind, JA_NO_INPUT);
    JAUTL_MEASURE_MANAGER_ensure_parts_fully_loaded(objects);
    for (int i = 0; i < count; ++i) load_input(record, i, measured);
    record->edit_loaded = true;

    // Only one message is given: unknown objects take precedence over moved ones, and movement is
    // looked for only when there are two inputs.
    if (std::count(record->input_kind, record->input_kind + count, JA_NO_INPUT))
        teller.unknown_objects();
    else if (count == 2 &&
             (DLOG__has_moved(record->inputs[0], scalar, 0) || DLOG__has_moved(record->inputs[1], scalar, 1)))
        teller.moved_objects();
    for (int i = 0; i < count; ++i)
        if (highlight && record->input_kind[i]) DSS_HILT_highlight_object(record->inputs[i]);
    return DLOG_LOADED_DISTANCE;
}

int DLOG__initialize_edit_distance(Record* record, bool highlight, bool warn) {
    if (DLOG__initialize_edit_length(record, highlight, warn)) {
        record->type = DLOG_MEASURE_LENGTH;
        record->method = JA_DISTANCE_LENGTH;
        return DLOG_LOADED_LENGTH;
    }
    const DLOG_measurement_data_t& caller = *record->caller;
    if (DLOG__find_measurement_type(caller.feature, caller.measure) != DLOG_MEASURE_DISTANCE) return DLOG_NOT_LOADED;
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const bool of_component_set = caller.feature && measured.kind == SCALAR_distance &&
                                  RM_ask_entity_type(measured.inputs[0]) == RM_component_set;
    // A distance feature whose first input is a component set gets the component set method,
    // whatever method was stored.
    record->method = of_component_set ? JA_DISTANCE_COMPONENT_SETS : measured.method;
    record->result_kind = measured.result_kind;
    // The record, not the stored definition, is asked whether it measures sets, so its method and
    // result kind have to be set before this.
    return DLOG__measures_sets(record) ? load_sets(record, measured, highlight, DLOG__teller(warn))
                                       : load_objects(record, scalar, highlight, DLOG__teller(warn));
}
// Loads in the same way, with warn off.
int DLOG__initialize_edit_distance(Record* record, bool highlight) {
    return DLOG__initialize_edit_distance(record, highlight, false);
}
