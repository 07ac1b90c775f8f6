// The properties of faces and bodies.
#include "qdutilsint/measure/dlog_measure_props.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "corebase/diagnostic.h"
#include "corebase/scope.h"
#include "dlog_measure_data.h"
#include "dlog_measure_inputs.h"
#include "dlog_measure_load.h"
#include "dlog_measure_ok.h"
#include "gaugework/properties.h"
#include "modelstore/collector.h"
#include "modelstore/part_facts.h"
#include "modelstore/solid.h"
#include "modelstore/solid_kinds.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_view.h"

using namespace QDS::Part::Unit;
using QDS::Math::Point3;
using Record = DLOG__measurement_data_s;

// ---- What faces and bodies share ----
// The stored objects as the user sees them, with null for those that are not seen.
static std::vector<tag_t> begin_loading(Record* record, const SCALAR_so* scalar) {
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    // With a feature, the result kind already in the record stands. Otherwise it is looked up from
    // the kind and output that the measure stored.
    if (!record->caller->feature)
        record->result_kind = MEASURE_ask_outputs(measured.kind).at(measured.output).result_kind;
    record->measured_count = 0;
    const tag_t collector = record->collectors[0] = measured.collectors[0];
    std::vector<tag_t> objects = collector ? QDS::SC_ask_members(collector) : measured.objects;
    // The single null makes the callers' loops run once and notice that something is missing,
    // where an empty list would pass for complete.
    if (objects.empty()) objects.push_back(NULL_TAG);  // a collector forgets the components that are deleted
    for (tag_t& object : objects) {
        object = JAUTL_MEASURE_MANAGER_ask_occurrence(object);
        // Nulled and not erased, because the loader of bodies matches objects to stored places by
        // their position.
        if (!JAUTL_MEASURE_MANAGER_tag_ok(object)) object = NULL_TAG;
    }
    return objects;
}

static void add_to_selection(Record* record, tag_t object, bool highlight) {
    // An object that the list doesn't take is neither highlighted nor counted, so the count stays
    // in step with what was added.
    if (!SEL_add_tag_to_list(&record->selection, object)) return;
    if (highlight) DSS_HILT_highlight_object(object);
    ++record->measured_count;
}

// Only an expression has its values in the unit that the caller asked for; all others are told which one they get.
static void fill_in_units(Record* record) {
    const QDS::Meanwhile wanted(record->unit_type, record->associative ? record->unit_type : NULL_TAG);
    JAUTL_MEASURE_BODIES_fill_in_units(record);
}

// What is selected is measured, whatever a collector has.
static DLOG__ja_data_t begin_measuring(Record* record, const std::vector<tag_t>& objects) {
    record->measured_count = static_cast<int>(objects.size());
    fill_in_units(record);
    // Copied after the units are filled in, so that the copy has them too. Clearing the collector
    // in the copy leaves the record's own in place.
    DLOG__ja_data_t data = *record;
    data.collectors[0] = NULL_TAG;
    data.objects = objects;
    return data;
}

static void validate(Record* record, const std::vector<tag_t>& objects) {
    for (const tag_t object : objects)
        if (!DLOG__is_followed_by_expression(object)) DLOG__validate_associative_measure(record, object);
}

// The base unit is the root part's for the same measure. With millimetres as base and inches as
// unit, 25.4 becomes 1. Passing 1 gives the bare factor, as measure_bodies does.
static double from_base(tag_t unit_type, double value) {
    const TypeRef unit = TAG_ask<Type>(unit_type)->GetRef();
    return Convert(GetBaseType(CONTEXT_ask_root_part(), GetMeasure(unit)), unit, value);
}

// The result kind is first mapped to the expression that holds it. When that holds no number, the
// result keeps what it had.
static void take_stored(double* result, const SCALAR_so* scalar, int result_kind, tag_t unit_type) {
    const double value = DLOG__ask_stored_value(scalar, MEASURE_ask_output(scalar->GetKind(), result_kind), unit_type);
    if (!std::isnan(value)) *result = value;
}

static void choose_value(Record* record) {
    // A kind outside the results leaves the caller's value as it was.
    if (record->result_kind >= 0 && record->result_kind < std::ssize(record->results))
        record->caller->value = record->results[record->result_kind];
}

static bool can_be_kept(Record* record) {
    // The count is tested before it is set anew, so a selection of which nothing could be measured
    // is refused.
    if (DSS_LYT_is_drawing() || record->measured_count < 1) return false;
    // This changes the record: if three are selected and one was left out for having no mass, the
    // count goes from 2 back to 3.
    record->measured_count = static_cast<int>(record->selection.size());
    return std::ranges::all_of(record->selection, [](const SEL_selected_object_s& picked) {
        // Entries without a tag don't stand in the way.
        return !picked.tag || DLOG__belongs_to_work_part(picked.tag);
    });
}

// ---- Faces ----
int DLOG__initialize_edit_face(Record* record, bool highlight, bool warn) {
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    if (!scalar) return false;
    bool all_known = true;
    for (const tag_t face : begin_loading(record, scalar)) {
        const bool is_face = RM_is_solid(face, RM_face);
        // A collector's members are taken whatever they are, as long as they are seen; objects
        // stored one by one have to be faces.
        if (record->collectors[0] ? face != NULL_TAG : is_face)
            add_to_selection(record, face, highlight);
        else
            all_known = false;
    }
    // With a collector, missing faces are told only while some stored object isn't loaded. Without
    // one they are always passed on to the teller.
    if (!all_known && (!record->collectors[0] || !DLOG__teller::is_all_loaded(scalar)))
        DLOG__teller(warn).dropped_objects(
            scalar, "Some faces for this measure could not be identified in the current design context");
    // Losing faces doesn't fail the loading; only a missing scalar does.
    return true;
}

static DLOG__ja_data_t begin_faces(Record* record, const SEL_list_s* selection) {
    double tolerance, values[12];
    int selector;
    // Only the display factor is kept in the record; the other answers are dropped with the
    // locals.
    DLOG_ask_measurement_tols(&tolerance, &record->display_factors[0], &selector, values);
    return begin_measuring(record, SEL_ask_tags_in_list(selection));
}

static void show_faces(Record* record, const DLOG__ja_data_t& faces, bool redisplay) {
    DLOG__initialize_distance_conversion(record);
    // Reads the results, so they have to be filled in before this function is called.
    choose_value(record);
    Point3 low, high;
    // The label goes to the middle of the box: corners (0, 0, 0) and (4, 2, 0) give (2, 1, 0). If
    // the box can't be found, the former point stays.
    if (!JAUTL_MEASURE_FACES_ask_bbox(&faces, &low, &high)) record->points[1] = low + 0.5 * (high - low);
    if (redisplay) DLOG__manage_dynamic_gwif(record);
}

constexpr int accuracy_achieved = 2;  // among the results of faces

void DLOG__calculate_face_props(Record* record, SEL_list_s* selection, bool redisplay) {
    // Comes first because it also fills in the units to which the results are converted below.
    const DLOG__ja_data_t faces = begin_faces(record, selection);
    validate(record, faces.objects);
    record->error_code = 0;
    // An empty selection is no error; the former results stay, but the count is already 0, so
    // nothing can be kept.
    if (faces.objects.empty()) return;
    double area = 0, perimeter = 0;
    // Area and perimeter go through locals, since they come in base units and a failure must not
    // replace the former ones.
    record->error_code =
        JAUTL_MEASURE_FACES_calculate_properties(&faces, &area, &perimeter, &record->results[accuracy_achieved]);
    if (record->error_code) return;
    record->results[DLOG_FACE_AREA] = from_base(record->area_unit, area);
    record->results[DLOG_FACE_PERIMETER] = from_base(record->length_unit, perimeter);
    show_faces(record, faces, redisplay);
}

// Nothing is measured again: the value is taken from the results that the last calculation or
// refresh left.
void DLOG__switch_result(Record* record, int choice) {
    record->result_kind = choice;
    DLOG__initialize_distance_conversion(record);
    choose_value(record);
    DLOG__manage_dynamic_gwif(record);
}

void DLOG__refresh_stored_face(const FEATURE_RECORD* measure, Record* record, SEL_list_s* selection, bool redisplay) {
    // The selection serves for the units, the count and the place of the label; the area and
    // perimeter come from the stored expressions.
    const DLOG__ja_data_t faces = begin_faces(record, selection);
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(measure));
    // One expression for the area and one for the perimeter. With any other number the results in
    // the record stay.
    if (scalar && scalar->GetExpressions().size() == 2) {
        take_stored(&record->results[DLOG_FACE_AREA], scalar, DLOG_FACE_AREA, record->area_unit);
        take_stored(&record->results[DLOG_FACE_PERIMETER], scalar, DLOG_FACE_PERIMETER, record->length_unit);
        // Cleared so that the accuracy of an earlier calculation doesn't stand beside stored
        // values.
        record->results[accuracy_achieved] = 0;
    }
    if (!faces.objects.empty()) show_faces(record, faces, redisplay);
}

// The record isn't const because the test for keeping sets its count. Where OK isn't used for
// keeping, that test doesn't run and the count stays.
bool DLOG__is_face_ok(Record* record) { return !DLOG__measure_uses_ok(record) || can_be_kept(record); }
bool DLOG__is_face_save_ok(Record* record) { return !DLOG__measure_uses_ok(record) && can_be_kept(record); }

static bool keep_faces(Record* record) {
    using namespace OrvaneOpen;
    // An expression follows a single result, so the last argument tells whether it is the
    // perimeter.
    if (record->associative)
        return DLOG__commit_measure_expression(record, MeasureFaces, false, record->result_kind == DLOG_FACE_PERIMETER);
    // A measure that is already a feature is committed as one even in a part for analysis.
    if (record->caller->feature || !PART_is_cae_part(CONTEXT_ask_work_part()))
        return DLOG__commit_measure_feature(record, MeasureFaces);
    tag_t object = NULL_TAG;  // a part for analysis keeps no measure, but the journal has it
    // The object is disposed of only if it was made, and a failure to do so is logged without
    // failing OK.
    if (!DLOG__create_measure_object(record, false, &object))
        JAM_log_failure(GenericMeasure.Dispose.journalled(object));
    DLOG__hand_back_value(record, "%f");
    return true;
}

int DLOG__process_face_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record, DLOG__measure_uses_ok(record));
    if (!DLOG__is_face_ok(record) || record->display_only) return true;
    // The graphics weren't cleared here, so on failure there are none to bring back and
    // DLOG__end_ok is skipped.
    return keep_faces(record) && DLOG__end_ok(record, true);
}

// ---- Bodies ----
int DLOG__initialize_edit_volume(Record* record, bool highlight, bool warn) {
    const SCALAR_so* scalar = DLOG__ask_edited_scalar(record);
    if (!scalar) return false;
    // The first message takes the permission to warn with it. Three lost bodies therefore give one
    // message, and a lost body also silences a later one about moved objects.
    const auto once = [&warn] { return DLOG__teller(std::exchange(warn, false)); };
    std::size_t place = 2;  // those of the objects follow those of the inputs
    for (const tag_t object : begin_loading(record, scalar)) {
        const std::vector<tag_t> bodies = MEASURE_ask_solid_bodies(object);
        if (bodies.empty())
            once().dropped_objects(
                scalar, "Some bodies for this measure could not be identified in the current design context");
        else if (!record->collectors[0] && DLOG__has_moved(object, scalar, place))
            once().moved_objects();
        // One object, such as a component, may bring several bodies but has only one place.
        for (const tag_t body : bodies) add_to_selection(record, body, highlight);
        // Counted for missing objects too: if the first is lost, the second is still compared with
        // place 3.
        ++place;
    }
    return true;
}

// The order has to be that of the results from DLOG_VOLUME to DLOG_WEIGHT: measure_bodies walks
// both side by side, and DLOG__refresh_stored_body indexes this by kind.
static std::array<tag_t, 5> ask_result_units(const Record* record) {
    return {record->volume_unit, record->area_unit, record->mass_unit, record->length_unit, record->weight_unit};
}

namespace {
// The destructor lifts the suppression on every way out, early returns included. Copying is ruled
// out because a copy's end would lift it too soon.
struct UndoUnheard {  // by the labels, for as long as this lives
    UndoUnheard() { DLOG__set_feedback_undo_suppressed(true); }
    ~UndoUnheard() { DLOG__set_feedback_undo_suppressed(false); }
    UndoUnheard(const UndoUnheard&) = delete;
};
}  // namespace

// All but the five results go into the record.
static int measure_bodies(Record* record, const std::vector<tag_t>& objects, double results[5]) {
    double tolerance, accuracy;
    DLOG_ask_measurement_tols(&tolerance, &accuracy, &record->inner_option, record->display_factors + 1);
    // The option is one higher in the record than as asked, 0 becoming 1. It is asked anew on each
    // run, so the step doesn't add up.
    ++record->inner_option;
    const DLOG__ja_data_t bodies = begin_measuring(record, objects);
    Point3 centroid;
    QDS::Math::Vector3 moments;
    QDS::Math::Matrix3 axes;
    const UndoUnheard unheard;
    if (const int error =
            JAUTL_MEASURE_BODIES_calculate_properties(&bodies, results, &centroid, &record->points[1], &moments, &axes))
        return error;

    // The calculation gives base units, and each result has its own unit. The pointer moves along
    // with the units and is past the five results afterwards.
    for (const tag_t unit : ask_result_units(record)) {
        *results = from_base(unit, *results);
        ++results;
    }
    const double length = from_base(record->length_unit, 1);
    // Only the offset from the origin can be scaled, so the point is turned into a vector and
    // back.
    record->centroid = Point3() + length * (centroid - Point3());
    // Moments are mass times length squared. With a length factor of 0.1 and a mass factor of
    // 0.001 they are multiplied by 0.1 * 0.1 * 0.001 = 0.00001.
    record->moments = from_base(record->mass_unit, length * length) * moments;
    // Taken as a vector from the origin, without the length factor that the centroid gets.
    record->direction = record->points[1] - Point3();
    // Keeps the axes right-handed. With x (1, 0, 0), y (0, 1, 0) and z (0, 0, -1) the product is
    // -1, so z becomes (0, 0, 1).
    if (VEC3_dot(axes.z, VEC3_cross(axes.x, axes.y)) < 0) axes.z = -axes.z;
    record->body_axes = axes;
    return 0;
}

static bool has_no_mass(tag_t object) {
    // Geometry for analysis passes without being a solid body, but it has to be live like the
    // rest.
    return !MEASURE_is_live(object) ||
           (!ES_solid_is_a_solid_body(object) && RM_ask_entity_type(object) != RM_cae_geometry);
}

void DLOG__calculate_mass_props(Record* record, SEL_list_s* selection, bool redisplay) {
    std::vector<tag_t> bodies = SEL_ask_tags_in_list(selection);
    // Unsuitable objects leave only this copy, not the selection. One diagnostic covers them, and
    // the others are still measured.
    if (std::erase_if(bodies, has_no_mass))
        QDS::Diagnostic::LogDiagnostic(nat110("Some of the selected entities are invalid for mass properties"));
    // Set before the return below, so that with nothing to measure the count of an earlier run
    // can't let the measure be kept.
    record->measured_count = record->error_code = 0;
    if (bodies.empty()) return;
    validate(record, bodies);
    record->error_code = measure_bodies(record, bodies, record->results);
    // After an error the caller's value stays and the graphics aren't updated.
    if (record->error_code) return;
    choose_value(record);
    if (redisplay) DLOG__manage_dynamic_gwif(record);
}

void DLOG__refresh_stored_body(Record* record, const FEATURE_RECORD* measure, SEL_list_s* selection, bool redisplay) {
    // The stored values are converted to these units, so they have to be known first, even when
    // nothing is selected.
    fill_in_units(record);
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(measure));
    // With fewer expressions than results, none is taken and the caller's value stays.
    if (scalar && scalar->GetExpressions().size() >= std::size(record->results)) {
        for (int kind = DLOG_VOLUME; kind <= DLOG_WEIGHT; ++kind)
            take_stored(&record->results[kind], scalar, kind, ask_result_units(record)[kind]);
        choose_value(record);
    }
    // Stays 0 for an empty selection; otherwise measure_bodies sets it again.
    record->measured_count = 0;
    if (selection->empty()) return;
    // The bodies are measured for their centroid, moments and axes. The five values go here so
    // that the stored ones in the record aren't overwritten.
    double unused[5];
    record->error_code = measure_bodies(record, SEL_ask_tags_in_list(selection), unused);
    if (redisplay) DLOG__manage_dynamic_gwif(record);
}

// Bodies are kept under the same conditions as faces.
bool DLOG__is_body_ok(Record* record) { return DLOG__is_face_ok(record); }
bool DLOG__is_mass_prop_save_ok(Record* record) { return DLOG__is_face_save_ok(record); }

int DLOG__process_mass_ok(DLG_cb_data_s*, Record* record) {
    DLOG__begin_ok(record, DLOG__measure_uses_ok(record));
    if (!DLOG__is_body_ok(record) || record->display_only) return true;
    // Cleared before the commit, so both outcomes go through DLOG__end_ok, which rebuilds the
    // display when nothing was kept.
    DLOG__clear_graphics_objects(record);
    return DLOG__end_ok(record, record->associative ? DLOG__commit_body_measure_expression(record)
                                                    : DLOG__commit_body_measure_feature(record));
}
