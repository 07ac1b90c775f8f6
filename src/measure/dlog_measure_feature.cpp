// Stored measures: what they measure, how formulas name them, and whether what they measure is still there.
#include <algorithm>

#include "dlog_measure_data.h"
#include "gaugework/measure.h"
#include "modelstore/collector.h"

// ---- Types ----
DLOG_measurement_types DLOG__find_measurement_type(const FEATURE_RECORD* feature, tag_t measure) {
    // The feature takes precedence; the measure tag is looked at only if there is no feature.
    const SCALAR_so* scalar = SCALAR_ask(feature ? feature->tag() : measure);
    if (!scalar) return DLOG_MEASURE_NONE;
    const MEASURE_rules_s& rules = MEASURE_ask_rules(scalar->GetKind());
    // Some kinds count as measures only as part of a feature, so a scalar of such a kind that has
    // none is reported as no measure at all.
    if (rules.needs_feature && !scalar->GetFeature()) return DLOG_MEASURE_NONE;
    switch (rules.topic) {
        case MEASURE_of_distance:
            return DLOG_MEASURE_DISTANCE;
        case MEASURE_of_length:
            return DLOG_MEASURE_LENGTH;
        case MEASURE_of_angle:
            return DLOG_MEASURE_ANGLE;
        case MEASURE_of_bodies:
            return DLOG_MEASURE_MASS_PROPS;
        case MEASURE_of_faces:
            return DLOG_MEASURE_FACE_PROPS;
        case MEASURE_of_extremes:
            return DLOG_MEASURE_EXTREMES;
        case MEASURE_of_point:
            return DLOG_MEASURE_POINT;
        case MEASURE_in_general:
            break;
    }
    // Reached by general measures, so a scalar that exists but has no topic of its own is generic
    // rather than none.
    return DLOG_MEASURE_GENERIC;
}

bool DLOG__is_measure_feature(const FEATURE_RECORD* feature) {
    return feature && DLOG__find_measurement_type(feature, NULL_TAG) != DLOG_MEASURE_NONE;
}

// ---- Formulas ----
tag_t DLOG__find_measure_from_formula(const QDS::UString& formula, FEATURE_RECORD** feature, bool associative,
                                      bool search_expressions) {
    *feature = nullptr;
    const tag_t part = CONTEXT_ask_work_part();
    // A measure found by its own name comes back without a feature, as the feature has been reset
    // above.
    const tag_t named = MEASURE_get_so_of_name(part, formula.to_locale());
    // An associative search ends here even if nothing was found, unless expressions may be
    // searched too.
    if (named || (associative && !search_expressions)) return named;
    const SCALAR_so* scalar = MEASURE_ask_of_variable(part, formula.to_locale());
    if (scalar) *feature = scalar->GetFeature();
    return OM_ask_object_tag(scalar);
}

void DLOG__find_measure_of_caller(DLOG_measurement_data_t* caller, bool associative) {
    // A measure or feature the caller already has is never replaced, and an empty formula is not
    // looked up. Expressions are searched only for a caller that is not associative.
    if (!caller->formula.empty() && !caller->measure && !caller->feature)
        caller->measure = DLOG__find_measure_from_formula(caller->formula, &caller->feature, associative, false);
}

DLOG_measurement_types DLOG__find_measurement_type_of_formula(const QDS::UString& formula) {
    FEATURE_RECORD* feature;
    // Expressions are included, so a formula that names the output of a feature is typed by that
    // feature.
    const tag_t measure = DLOG__find_measure_from_formula(formula, &feature, false, true);
    return DLOG__find_measurement_type(feature, measure);
}

void DLOG__set_result_expression_name(DLOG__measurement_data_s* record) {
    const SCALAR_so* scalar = SCALAR_ask(record->caller->measure);
    if (!scalar) return;
    const auto expressions = scalar->GetExpressions();
    // A feature can have several outputs, and the result kind picks one of them. A measure without
    // a feature uses its first expression.
    const std::size_t output = scalar->GetFeature() ? MEASURE_ask_output(scalar->GetKind(), record->result_kind) : 0;
    // The caller's formula stays as it was if the chosen output doesn't exist or is null.
    if (output < expressions.size() && expressions[output]) record->caller->formula = expressions[output]->GetVarName();
}

// ---- What is measured ----
bool DLOG__collector_inputs_lost(tag_t collector) {
    // One live member is enough for the collector to count as present. An existing collector with
    // no members counts as lost, because none_of is true for an empty list; without a collector
    // nothing is lost.
    return collector && std::ranges::none_of(QDS::SC_ask_members(collector), MEASURE_is_live);
}

bool DLOG__measure_inputs_lost(const FEATURE_RECORD* feature) {
    const SCALAR_so* scalar = SCALAR_ask(OM_ask_object_tag(feature));
    // Without a scalar there is nothing that could be lost, so the answer is false.
    if (!scalar) return false;
    const SCALAR_definition_s& measured = scalar->GetDefinition();
    const MEASURE_rules_s& rules = MEASURE_ask_rules(measured.kind);
    const auto is_lost = [&](int set) {
        // A set is judged by its collector if it has one, otherwise by its list of objects. An
        // empty list counts as lost, like an empty collector.
        return measured.collectors[set]
                   ? DLOG__collector_inputs_lost(measured.collectors[set])
                   : std::ranges::none_of(set ? measured.objects2 : measured.objects, MEASURE_is_live);
    };
    if (rules.sets) return is_lost(0) && (rules.sets == 1 || is_lost(1));
    // Single inputs are stricter than the members of a set: one that is gone is enough. Only as
    // many as the kind uses are tested, so unused ones don't matter.
    return !std::all_of(measured.inputs, measured.inputs + rules.inputs, MEASURE_is_live);
}
