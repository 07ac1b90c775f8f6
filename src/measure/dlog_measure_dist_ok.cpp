// What the user may do with a measured distance, and keeping it in the part.
#include <algorithm>

#include "dlog_measure_data.h"
#include "dlog_measure_inputs.h"
#include "dlog_measure_ok.h"
#include "modelstore/object_facts.h"
#include "occtree/as_shown.h"
#include "occtree/occ.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/so.h"
#include "viewkit/dss_view.h"
#include "widgetry/session/ui_app.h"

using Record = DLOG__measurement_data_s;

// ---- Sensitivities ----
static bool check_input(const Record* record, int kind, tag_t object) {
    // Nothing is kept from a display-only record, so any object will do there. A null tag passes
    // as well, so a caller that can't do without an input has to test for it separately.
    return record->display_only || !object || DLOG__input_can_be_kept(kind, object);
}
static bool check_inputs(const Record* record, int count) {
    for (int i = 0; i < count; ++i)
        if (!check_input(record, record->input_kind[i], record->inputs[i])) return false;
    return true;
}

static bool check_sets(const Record* record) {
    // Members of a set have no kind of their own in the record, so each is judged as an object
    // input.
    const auto check = [record](tag_t member) { return check_input(record, JA_OBJECT_INPUT, member); };
    // all_of is true for an empty list, so without the two empty tests a set with nothing in it
    // would pass.
    return !record->objects.empty() && !record->objects2.empty() && std::ranges::all_of(record->objects, check) &&
           std::ranges::all_of(record->objects2, check);
}

// A component is measured against something whole, not against a face or a curve.
static bool suit_each_other(const Record* record) {
    // Both the kind and the tag count: a point input is not taken for a component, whatever its
    // tag refers to.
    const auto is_component = [record](int input) {
        return record->input_kind[input] == JA_OBJECT_INPUT && MEASURE_is_component_or_set(record->inputs[input]);
    };
    const auto is_whole = [&](int input) {
        int type, subtype;
        RM_ask_entity_type_and_subtype(record->inputs[input], &type, &subtype);
        return is_component(input) || (type == RM_solid && subtype == RM_body) || type == RM_datum_plane;
    };
    // The rule applies only if a component takes part. Component and datum plane pass, component
    // and face fail in either order, and two faces pass because neither is a component.
    return is_component(0) ? is_whole(1) : !is_component(1) || is_whole(0);
}

static bool check_pair(const Record* record) {
    // Null tags get through check_inputs, so whether both inputs are there is decided by the
    // completeness test below.
    if (!check_inputs(record, 2) || !record->result_kind) return false;
    // -1 stands for no input still to be picked. A single curve also counts as complete if the way
    // doesn't project, since OK turns it into a length.
    const bool complete = DLOG__determine_current_input(record) == -1 ||
                          (!MEASURE_ask_way(record).projects && DLOG__is_single_curve(record));
    return complete && (record->display_only || suit_each_other(record));
}

static bool check_curves(const Record* record) {
    return record->display_only ||
           std::ranges::all_of(record->selection, DLOG__curve_can_be_kept, &SEL_selected_object_s::tag);
}

// Nothing that is kept can measure that.
static bool is_farthest_projected(const Record* record) {
    // OK and save treat this case differently: has_result lets it through for a display-only
    // record, while the save sensitivity refuses it for every record.
    const MEASURE_way_s& way = MEASURE_ask_way(record);
    return way.projects && way.takes == MEASURE_takes_two && record->result_kind == JA_MAXIMUM;
}

// Whether there is something that can be kept.
static bool has_result(const Record* record) {
    // These three rule out a result for every way of measuring, so they are tested before the way
    // is looked at.
    if (DLOG__is_displaced(record) || DLOG__is_motion_playing() || record->error_code) return false;
    const auto is_object = [record](int i) { return record->inputs[i] && record->input_kind[i] == JA_OBJECT_INPUT; };
    const MEASURE_way_s& way = MEASURE_ask_way(record);
    // A direction vector alone is not enough for a way that projects; the object that gives the
    // direction must be there too.
    if (way.projects && !record->direction_object) return false;
    switch (way.takes) {
        case MEASURE_takes_two:
            return check_pair(record) && (!is_farthest_projected(record) || record->display_only);
        case MEASURE_takes_components:
            // is_object repeats the test for a tag because check_inputs accepts null ones.
            return check_inputs(record, 2) && is_object(0) && is_object(1);
        case MEASURE_takes_sets:
            return check_sets(record);
        case MEASURE_takes_round:
            return check_inputs(record, 1) && record->inputs[0];
        case MEASURE_takes_curves:
            // The count is needed because check_curves is true for an empty selection.
            return record->measured_count > 0 && check_curves(record);
        case MEASURE_takes_places:
            return true;
        default:
            return false;
    }
}

bool DLOG__get_dist_ok_sensitivity(const Record* record) {
    // If the dialog doesn't use OK for keeping, the button stays sensitive whatever was measured.
    return !DLOG__measure_uses_ok(record) || has_result(record);
}
bool DLOG__get_dist_save_sensitivity(const Record* record) {
    // Saving is judged only where OK is not used for keeping, so has_result decides at most one of
    // the two sensitivities for a given record.
    if (DLOG__measure_uses_ok(record) || DSS_LYT_is_drawing()) return false;
    return has_result(record) && !is_farthest_projected(record);
}
bool DLOG__get_line_sensitivity(const Record* record) {
    return !DLOG__measure_uses_ok(record) && !DSS_LYT_is_drawing() && !DLOG__is_motion_playing();
}

// ---- OK ----
static bool keep(Record* record, const OrvaneOpen::MeasureClass& measure_class) {
    return record->associative ? DLOG__commit_measure_expression(record, measure_class)
                               : DLOG__commit_measure_feature(record, measure_class);
}
int DLOG__create_length_smart_object(Record* record) {
    return DLOG__commit_measure_expression(record, OrvaneOpen::MeasureLength);
}

static bool is_length(const Record* record) {
    return record->type == DLOG_MEASURE_LENGTH || MEASURE_ask_way(record).takes == MEASURE_takes_curves;
}

// An expression of a component's part can't follow what only the assembly around it knows.
static bool can_only_be_text(const Record* record) {
    if (!record->associative || !CONTEXT_ask_in_context()) return false;
    const auto is_outside = [](tag_t object) { return OCC_is_occurrence(OCC_ask_own_of_work_part(object)); };
    for (int i = 0; i < 2; ++i) {
        // A linked point stands in the way only while interpart links are off. For the direction
        // below, a link is enough by itself, whatever that setting is.
        const bool is_linked = record->input_kind[i] == JA_POINT_INPUT && SO_is_an_ip_so(record->inputs[i]);
        if ((is_linked && !cdUIaskInterpart()) || is_outside(record->inputs[i])) return true;
    }
    if (MEASURE_ask_way(record).projects &&
        (is_outside(record->direction_object) || SO_is_an_ip_so(record->direction_object)))
        return true;
    // A length is described by its selection and not by the two inputs. A single curve is found
    // here too, because turn_into_length has filled the selection before this is called.
    if (is_length(record)) return std::ranges::any_of(SEL_ask_tags_in_list(&record->selection), is_outside);
    return DLOG__measures_sets(record) &&
           (std::ranges::any_of(record->objects, is_outside) || std::ranges::any_of(record->objects2, is_outside));
}

static bool keep_distance(Record* record) {
    const DLOG_measurement_data_t& caller = *record->caller;
    if (!DLOG__measures_sets(record)) {
        // Sets are held in objects and objects2, so only the other ways need inputs: the first one
        // every time, the second unless something round is measured.
        if (!record->inputs[0] || (!record->inputs[1] && !DLOG__measures_round(record))) {
            record->commit_error = QDS::Zelt::unsuitable;
            return false;
        }
        // An edit has either a feature or, for an associative record, a measure already. A measure
        // without a feature still counts as new when the record is not associative.
        const bool is_new = !caller.feature && !(record->associative && caller.measure);
        for (const tag_t input : {record->inputs[0], record->inputs[1]})
            if (is_new && LINE_is_axis_line(input)) SO_reset_update_after_modeling_option(input, SO_within_modeling);
    }
    return keep(record, OrvaneOpen::MeasureDistance);
}

// One curve alone is kept as a length, and labelled like one.
static void turn_into_length(Record* record) {
    // The new type makes is_length true from here on, which is how the rest of OK learns of the
    // change.
    record->type = DLOG_MEASURE_LENGTH;
    record->method = JA_DISTANCE_LENGTH;
    // The list replaces the earlier selection and must be set before the arc length is computed
    // from it.
    record->selection = SEL_list_s{{.tag = record->inputs[0], .point = record->input_points[0]}};
    DLOG__compute_arc_length(record, &record->selection);
}

int DLOG__process_dist_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record);
    // Returning true here only ends the callback; nothing has been kept.
    if (!DLOG__get_dist_ok_sensitivity(record) || record->display_only) return true;
    if (DLOG__measures_on_screen(record)) {  // nothing in the part could follow that
        DLOG__hand_back_value(record);
        return true;
    }
    // Taken before turn_into_length can change the type, so that a length from the start is told
    // from a curve that becomes one.
    const bool was_length = is_length(record);
    if (!was_length) DLOG__clear_graphics_objects(record);
    // This has to come before can_only_be_text, which looks at the selection for a length and at
    // the inputs for a distance.
    if (!was_length && DLOG__is_single_curve(record)) turn_into_length(record);
    if (can_only_be_text(record)) {
        DLOG__hand_back_value(record);
        return true;
    }
    if (was_length) return keep(record, OrvaneOpen::MeasureLength) && DLOG__end_ok(record, true);
    // is_length is asked again because was_length is false for a curve that has just been turned
    // into a length.
    return DLOG__end_ok(record, is_length(record) ? keep(record, OrvaneOpen::MeasureLength) : keep_distance(record));
}
