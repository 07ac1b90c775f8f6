// Stored measures: what they measure, how formulas name them, and whether what they measure is still there.
#include <algorithm>

#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"

// ---- Types ----
DLOG_measurement_types DLOG__find_measurement_type(const FEATURE_RECORD* feature, tag_t measure) {
    static constexpr DLOG_measurement_types types[] = {
        DLOG_MEASURE_POINT,    DLOG_MEASURE_EXTREMES,   DLOG_MEASURE_EXTREMES,   DLOG_MEASURE_EXTREMES,
        DLOG_MEASURE_EXTREMES, DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_DISTANCE,
        DLOG_MEASURE_LENGTH,   DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_DISTANCE,
        DLOG_MEASURE_DISTANCE, DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_DISTANCE,   DLOG_MEASURE_ANGLE,
        DLOG_MEASURE_ANGLE,    DLOG_MEASURE_MASS_PROPS, DLOG_MEASURE_FACE_PROPS, DLOG_MEASURE_GENERIC,
        DLOG_MEASURE_GENERIC,  DLOG_MEASURE_GENERIC};
    static_assert(std::size(types) == SCALAR_generic_angle_3_points + 1);
    const SCALAR_so* scalar = SCALAR_ask(feature ? feature->tag() : measure);
    if (!scalar || (!scalar->GetFeature() && scalar->GetKind() < SCALAR_component_sets)) return DLOG_MEASURE_NONE;
    return types[scalar->GetKind()];
}

bool DLOG__is_measure_feature(const FEATURE_RECORD* feature) {
    return feature && DLOG__find_measurement_type(feature, NULL_TAG) != DLOG_MEASURE_NONE;
}

// ---- Formulas ----
tag_t DLOG__find_measure_from_formula(const QDS::UString& formula, FEATURE_RECORD** feature, bool associative,
                                      bool search_expressions) {
    *feature = nullptr;
    const tag_t part = CONTEXT_ask_work_part();
    const tag_t named = MEASURE_get_so_of_name(part, formula.to_locale());
    if (named || (associative && !search_expressions)) return named;
    const SCALAR_so* scalar = MEASURE_ask_of_variable(part, formula.to_locale());
    if (scalar) *feature = scalar->GetFeature();
    return OM_ask_object_tag(scalar);
}

void DLOG__find_measure_of_caller(DLOG_measurement_data_t* caller, bool associative) {
    if (!caller->formula.empty() && !caller->measure && !caller->feature)
        caller->measure = DLOG__find_measure_from_formula(caller->formula, &caller->feature, associative, false);
}

DLOG_measurement_types DLOG__find_measurement_type_of_formula(const QDS::UString& formula) {
    FEATURE_RECORD* feature;
    const tag_t measure = DLOG__find_measure_from_formula(formula, &feature, false, true);
    return DLOG__find_measurement_type(feature, measure);
}

void DLOG__set_result_expression_name(DLOG__measurement_data_s* record) {
    const SCALAR_so* scalar = SCALAR_ask(record->caller->measure);
    if (!scalar) return;
    const auto expressions = scalar->GetExpressions();
    const std::size_t output = scalar->GetFeature() ? MEASURE_ask_output(scalar->GetKind(), record->result_kind) : 0;
    if (output < expressions.size() && expressions[output]) record->caller->formula = expressions[output]->GetVarName();
}

// ---- What is measured ----
bool DLOG__collector_inputs_lost(tag_t collector) {
    return collector && std::ranges::none_of(QDS::SC_ask_members(collector), MEASURE_is_live);
}

bool DLOG__measure_inputs_lost(const FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    if (!scalar) return false;
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const auto set_lost = [&](int set) { return DLOG__collector_inputs_lost(measured.collectors[set]); };
    const auto one_lost = [&](int count) {
        return !std::all_of(measured.inputs, measured.inputs + count, MEASURE_is_live);
    };
    switch (measured.kind) {
        case SCALAR_point:
        case SCALAR_arc_diameter:
        case SCALAR_arc_radius:
            return one_lost(1);
        case SCALAR_component_sets:
        case SCALAR_distance:
        case SCALAR_maximum_distance:
        case SCALAR_local_distance:
        case SCALAR_angle:
            return one_lost(2);
        case SCALAR_projected_distance:
        case SCALAR_angle_3_points:
            return one_lost(3);
        case SCALAR_collectors:
        case SCALAR_projected_collectors:
            return set_lost(0) && set_lost(1);
        case SCALAR_extreme_point:
        case SCALAR_polar_radius:
        case SCALAR_polar_area:
        case SCALAR_polar_angle:
            return set_lost(0);
        case SCALAR_length:
        case SCALAR_mass:
        case SCALAR_area:
            return measured.collectors[0] ? set_lost(0) : std::ranges::none_of(measured.objects, MEASURE_is_live);
        default:
            return false;
    }
}
