// Loads stored distances and lengths into the working record, so that the user can go on with them.
#include <algorithm>

#include "dlog_measure_inputs.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"
#include "modelstore/solid.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"
#include "spacework/dfo.h"
#include "tracer/evc.h"
#include "viewkit/dss_hilt.h"

using Record = DLOG__measurement_data_s;

// ---- What the user is told ----
namespace {
class Teller {
public:
    explicit Teller(bool warns) : m_warns(warns) {}
    void lost_objects() const {
        tell({"The associated objects for this measure were not found.", "The measurement will need to be recreated."});
    }
    void unknown_objects() const {
        tell({"Some objects for this measure could not be identified in the current design context."});
    }

private:
    void tell(const MT_rows& lines) const {
        if (m_warns) mtMessage("Measurement", lines);
    }
    const bool m_warns;
};
}  // namespace

static const SCALAR_so* find_scalar(const Record* record) {
    const DLOG_measurement_data_t& caller = *record->caller;
    return SCALAR_ask(caller.feature ? caller.feature->tag() : caller.measure);
}

// ---- Lengths ----
static SEL_selected_object_s as_selected(tag_t object) {
    SEL_selected_object_s selected{.tag = object};
    RM_ask_entity_type_and_subtype(object, &selected.type, &selected.subtype);
    double limits[2];
    if (!EVC_ask_curve_limits(object, limits)) EVC_evaluate(object, (limits[0] + limits[1]) / 2, &selected.point);
    return selected;
}

bool DLOG__initialize_edit_length(Record* record, bool highlight, bool warn) {
    const SCALAR_so* scalar = find_scalar(record);
    if (!scalar || scalar->GetKind() != SCALAR_length) return false;
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    record->measured_count = 0;
    record->collectors[0] = measured.collectors[0];
    const auto add = [&](tag_t curve) {
        record->selection.push_back(as_selected(curve));
        if (highlight) DSS_HILT_highlight_object(curve);
    };
    if (const auto* collector = TAG_ask<QDS::SC_collector>(record->collectors[0])) {
        for (const QDS::OM::Object* member : collector->AskQdEids()) add(member->tag());
        return true;  // they are counted when they are measured
    }
    for (const tag_t curve : measured.objects)
        if (DLOG__is_in_context(curve)) add(curve), ++record->measured_count;
    if (record->measured_count < static_cast<int>(measured.objects.size())) Teller(warn).unknown_objects();
    return true;
}

// ---- Distances ----
static bool load_direction(Record* record, tag_t object, bool highlight) {
    QDS::Math::Point3 point;
    if (DFO_util_ask_point_and_normal(object, &point, &record->direction)) return false;
    record->direction_object = object;
    CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, point);
    CONTEXT_adjust_direction(CONTEXT_work_space, record->direction, CONTEXT_displayed_space, record->direction);
    if (highlight) DLOG__draw_vector(point, record->direction);
    return true;
}

static bool load_set(Record* record, int set, const SCALAR_definition_s& measured, bool highlight) {
    const auto* collector = TAG_ask<QDS::SC_collector>(measured.collectors[set]);
    if (!collector) return false;
    record->collectors[set] = collector->tag();
    auto& objects = set ? record->objects2 : record->objects;
    for (const QDS::OM::Object* member : collector->AskQdEids()) {
        objects.push_back(member->tag());
        if (highlight) DSS_HILT_highlight_object(member->tag());
    }
    return true;
}

// Without its direction the user can still go on with the sets.
static int load_sets(Record* record, const SCALAR_definition_s& measured, bool highlight, const Teller& teller) {
    const tag_t direction = measured.inputs[2];
    const bool complete = measured.kind == SCALAR_collectors || load_direction(record, direction, highlight);
    if (record->direction_object) {
        record->inputs[2] = direction;
        record->input_kind[2] = JA_VECTOR_INPUT;
    }
    const bool loaded = load_set(record, 0, measured, highlight) && load_set(record, 1, measured, highlight);
    if (!complete || !loaded) teller.lost_objects();
    return loaded ? DLOG_LOADED_DISTANCE : DLOG_NOT_LOADED;
}

static bool load_input(Record* record, int input, const SCALAR_definition_s& measured) {
    const tag_t object = record->inputs[input] = measured.inputs[input];
    const bool known = DLOG__is_in_context(object);
    record->input_kind[input] = known ? JA_OBJECT_INPUT : JA_NO_INPUT;
    double transform[16];
    record->transformed[input] = known && PART_ask_part_of_object(object) == CONTEXT_ask_root_part() &&
                                 DLOG__check_geom(record, object, transform);
    record->input_points[input] = measured.input_points[input];
    return known;
}

int DLOG__initialize_edit_distance(Record* record, bool highlight, bool warn) {
    if (DLOG__initialize_edit_length(record, highlight, warn)) {
        record->type = DLOG_MEASURE_LENGTH;
        record->method = JA_DISTANCE_LENGTH;
        return DLOG_LOADED_LENGTH;
    }
    const DLOG_measurement_data_t& caller = *record->caller;
    if (DLOG__find_measurement_type(caller.feature, caller.measure) != DLOG_MEASURE_DISTANCE) return DLOG_NOT_LOADED;
    const SCALAR_definition_s& measured = find_scalar(record)->GetDefinition();
    const Teller teller(warn);
    record->method = measured.method;
    record->result_kind = measured.result_kind;

    if (measured.kind == SCALAR_collectors || measured.kind == SCALAR_projected_collectors)
        return load_sets(record, measured, highlight, teller);

    const int count = record->method == JA_DISTANCE_RADIUS || record->method == JA_DISTANCE_DIAMETER ? 1 : 2;
    if (!std::all_of(measured.inputs, measured.inputs + count, TAG_ask_pointer_of_tag) ||
        (measured.kind == SCALAR_projected_distance && !load_direction(record, measured.inputs[2], highlight))) {
        teller.lost_objects();
        return DLOG_NOT_LOADED;
    }
    bool all_known = true;
    for (int i = 0; i < count; ++i) {
        all_known &= load_input(record, i, measured);
        if (highlight && record->input_kind[i]) DSS_HILT_highlight_object(record->inputs[i]);
    }
    record->edit_loaded = true;
    if (!all_known) teller.unknown_objects();
    return DLOG_LOADED_DISTANCE;
}
int DLOG__initialize_edit_distance(Record* record, bool highlight) {
    return DLOG__initialize_edit_distance(record, highlight, false);
}
