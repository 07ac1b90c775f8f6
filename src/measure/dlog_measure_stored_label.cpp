// Shows the label of a measure feature: loads the measure into a working record, as for an edit, and labels that.
#include <algorithm>
#include <cctype>
#include <cmath>

#include "corebase/scope.h"
#include "dlog_feedback.h"
#include "dlog_measure_data.h"
#include "dlog_measure_shapes.h"
#include "featurecore/fset.h"
#include "gaugework/measure.h"
#include "gaugework/sequencing.h"
#include "numerix/angles.h"
#include "occtree/shadow.h"
#include "prefstore/pman.h"
#include "qdutilsint/measure/dlog_measure_ang.h"
#include "qdutilsint/measure/dlog_measure_asmo.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_label.h"
#include "qdutilsint/measure/dlog_measure_point.h"
#include "qdutilsint/measure/dlog_measure_props.h"

using QDS::Math::Vector3;
using Record = DLOG__measurement_data_s;

// ---- What a measure holds ----
// In the record's display unit; nothing for what is no number.
static std::optional<double> ask_shown_value(const QDS::EXP_generic* expression, const Record* record) {
    using namespace QDS::Part::Unit;
    const auto* number = expression ? std::get_if<QDS::Formula::Number>(&expression->GetValue()) : nullptr;
    const auto* unit = TAG_ask<Type>(record->display_unit_type);
    if (!number || !unit) return std::nullopt;
    return Convert(number->scale, GetScale(unit->GetRef()), number->value);
}

static bool is_internal(const QDS::EXP_generic* expression) {
    constexpr std::string_view prefix = "orvane_";
    const auto lower = [](unsigned char letter) { return std::tolower(letter); };
    return std::ranges::equal(expression->GetVarName().substr(0, prefix.size()), prefix, {}, lower);
}

// The points of a polar measure go to where they show this value.
static void fit_points(Record* record, double value, const SCALAR_so* scalar) {
    constexpr double shortest = 1e-6;
    auto& [first, second, third] = record->points;
    Vector3 direction = record->method == JA_EXTREME_ANGLE ? record->direction : second - first;
    if (!VEC3_unitize(direction, shortest)) return;
    if (record->method == JA_EXTREME_ANGLE) {
        third = second + DLOG__turn(first - second, direction, -value * QDS::Math::degree);
        return;
    }
    if (record->method == JA_EXTREME_AREA)
        CONTEXT_adjust_point(CONTEXT_work_space, scalar->GetResult().points[0], CONTEXT_displayed_space, first);
    second = first + UNIT_convert_value(record->display_unit_type, record->calc_unit_type, value) * direction;
}

namespace {
struct InMotion {  // components stand where the present step has them, for as long as this lives
    std::optional<OCC_displaced_scope> displaced;
    InMotion() {
        if (DLOG__motion_evaluation_applies()) displaced.emplace(MEASURE_ask_displacement);
    }
};
}  // namespace

// ---- The kinds of measures: each answers whether it could be loaded ----
static bool load_point(Record* record, const SCALAR_so*, bool) {
    const InMotion in_motion;
    if (!DLOG__initialize_edit_point(record, false, false)) return false;
    DLOG__initialize_distance_conversion(record);
    if (DLOG__measure_data_is_available(record)) DLOG__calculate_point_measurement(record);
    return true;
}

static bool load_extreme(Record* record, const SCALAR_so* scalar, bool) {
    constexpr double most_difference = 0.001;
    const InMotion in_motion;
    if (!DLOG__initialize_edit_extreme(record, false, false) || !DLOG__measure_data_is_available(record)) return false;
    DLOG__set_result_unit_texts(record);
    record->unit_type = record->display_unit_type;
    DLOG__calculate_extremes(record);
    if (record->method == JA_EXTREME_POINT || in_motion.displaced) return true;  // what is stored is of another place

    std::optional<double> stored;
    for (const QDS::EXP_generic* expression : scalar->GetExpressions())
        if (const auto value = ask_shown_value(expression, record); value && !is_internal(expression)) stored = value;
    if (stored && std::abs(*stored - record->caller->value) > most_difference) {
        record->caller->value = *stored;
        fit_points(record, *stored, scalar);
    }
    return true;
}

static bool load_bodies(Record* record, const SCALAR_so* scalar, bool recompute) {
    if (!DLOG__initialize_edit_volume(record, false, false)) return false;
    if (recompute)
        DLOG__calculate_mass_props(record, &record->selection, false);
    else
        DLOG__refresh_stored_body(record, scalar->GetFeature(), &record->selection, false);
    return true;
}

static bool load_faces(Record* record, const SCALAR_so* scalar, bool recompute) {
    if (!DLOG__initialize_edit_face(record, false, false)) return false;
    if (recompute)
        DLOG__calculate_face_props(record, &record->selection, false);
    else
        DLOG__refresh_stored_face(scalar->GetFeature(), record, &record->selection, false);
    return true;
}

static bool load_length(Record* record, const SCALAR_so* scalar, bool recompute) {
    if (!DLOG__initialize_edit_length(record, false, false)) return false;
    record->method = JA_DISTANCE_LENGTH;
    DLOG__compute_arc_length(record, &record->selection);
    const auto expressions = scalar->GetExpressions();
    if (!recompute && !expressions.empty())
        record->caller->value = ask_shown_value(expressions.front(), record).value_or(record->caller->value);
    return true;
}

static bool load_distance(Record* record, const SCALAR_so* scalar, bool recompute) {
    if (!DLOG__initialize_edit_distance(record, false)) return false;
    DLOG__set_result_unit_texts(record);
    record->unit_type = record->display_unit_type;
    const auto is_simplified = [record](int input) {
        const tag_t object = record->inputs[input];
        return RM_ask_entity_type(object) == RM_component && JAUTL_SINGLE_MEASURE_IsApproximateObject(object);
    };
    record->exact = !is_simplified(0) && !is_simplified(1);
    std::optional<InMotion> in_motion;
    if (!record->transformed[0] && !record->transformed[1]) {  // else they are moved one by one
        in_motion.emplace();
        if (record->direction_object && JAUTL_ask_direction(record->direction_object, &record->direction)) return false;
    }
    if (recompute)
        DLOG__update_math_and_geometry(true, false, record);
    else
        DLOG__refresh_stored_distance(scalar->GetFeature(), record);
    return true;
}

static bool load_angle(Record* record, const SCALAR_so* scalar, bool recompute) {
    if (!DLOG__initialize_edit_angle(record, false, false)) return false;
    DLOG__set_result_unit_texts(record);
    if (recompute)
        DLOG__update_angle_geometry(record, true, false);
    else
        DLOG__refresh_stored_angle(scalar->GetFeature(), record);
    return true;
}

// ---- Showing ----
void DLOG__reevaluate_measure_feature(FEATURE_RECORD* feature, bool keep, bool recompute) {
    static constexpr struct {
        DLOG_measurement_types type;
        bool (*load)(Record* record, const SCALAR_so* scalar, bool recompute);
    } kinds[] = {{DLOG_MEASURE_POINT, load_point},       {DLOG_MEASURE_EXTREMES, load_extreme},
                 {DLOG_MEASURE_MASS_PROPS, load_bodies}, {DLOG_MEASURE_FACE_PROPS, load_faces},
                 {DLOG_MEASURE_LENGTH, load_length},     {DLOG_MEASURE_DISTANCE, load_distance},
                 {DLOG_MEASURE_ANGLE, load_angle}};
    if (!feature) return;
    const DLOG_measurement_types type = DLOG__find_measurement_type(feature, NULL_TAG);
    if (type == DLOG_MEASURE_GENERIC)
        JAM_log_failure(OrvaneOpen::MeasureManager.UpdateGeneric(CONTEXT_ask_work_part(), feature->tag()));
    const auto kind = std::ranges::find_if(kinds, [type](const auto& one) { return one.type == type; });
    if (kind == std::end(kinds)) return;

    DLOG_measurement_data_t caller{.feature = feature};
    Record record;
    DLOG__initialize_measurement_data(type, 0, &caller, &record);
    if (!kind->load(&record, SCALAR_ask(feature->tag()), recompute)) return;
    record.feedback_choice = DLOG_SHOW_LABEL;
    record.feedback_on = !record.error_code;
    DLOG__process_feedback_choices(&record, keep, false);
    DLOG_disable_feedback();
}

void DLOG__redisplay_measure_feature(FEATURE_RECORD* feature, bool recompute) {
    DLOG__reevaluate_measure_feature(feature, true, recompute);
}

void DLOG__inquire_measure_features(const std::vector<FEATURE_RECORD*>& features) {
    if (features.empty()) {
        DLOG__redraw_feedback_when_allowed();
    } else {
        {
            const QDS::Meanwhile once(DLOG__feedback().activity, DLOG__feedback_state_s::updating);
            const QDS::Meanwhile drawn_at_the_end(DLOG__feedback().display_enabled, false);
            for (FEATURE_RECORD* feature : features) DLOG__reevaluate_measure_feature(feature, true, false);
        }
        DLOG_disable_feedback();
    }
    DLOG__evaluate_requirements_now();
}
void DLOG__inquire_measure_feature(FEATURE_RECORD* feature) { DLOG__inquire_measure_features({feature}); }

// ---- Highlighting ----
int DLOG_ask_fset_highlight() { return PMAN_ask_logical("QD_measurementFSetHighlight"); }
void DLOG_set_fset_highlight(int) {}  // the preference decides

static bool may_show_label(const FEATURE_RECORD* feature) {
    if (SUP_is_feature_suppressed(feature) || OM_ask_object_tag(feature->GetPart()) != CONTEXT_ask_work_part())
        return false;
    return DLOG_ask_fset_highlight() || !(FREC_facts(feature).owner || UDFS_frec_is_a_group(feature));
}

void DLOG__measure_highlight_dimensions(FEATURE_RECORD* feature, bool show) {
    if (!feature || !may_show_label(feature)) return;
    if (show) return DLOG__reevaluate_measure_feature(feature, false, false);
    const int id = DLOG_find_feature(feature);
    if (DLOG__is_feedback_persistent(id))
        DLOG__set_feedback_highlight_only(id, false);
    else
        DLOG_remove_feedback(id);
}
