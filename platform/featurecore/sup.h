// Why a feature is left out (SUP_cause_e), as dialogs tell it apart.
#pragma once
#include <variant>

#include "featurecore/frec_parameters.h"

inline bool SUP_ask_suppress_frec(const FEATURE_RECORD* feature) { return feature->IsSuppressed(); }
inline bool SUP_is_insert_mode_suppressed_frec(const FEATURE_RECORD* feature) {
    return feature->IsSuppressed(SUP_by_insert_mode);
}
inline bool SUP_is_update_failure_suppressed_frec(const FEATURE_RECORD* feature) {
    return feature->IsSuppressed(SUP_by_failure);
}
inline bool SUP_is_dependency_suppressed_frec(const FEATURE_RECORD* feature) {
    return feature->IsSuppressed(SUP_by_dependency);
}
// It has an expression that switches it on and off, and that is 0.
inline bool SUP_is_feature_suppress_expression_value_set(const FEATURE_RECORD* feature) {
    const QDS::EXP_generic* expression = FREC_ask_suppress_exp(feature);
    const auto* number = expression ? std::get_if<QDS::Formula::Number>(&expression->GetValue()) : nullptr;
    return number && number->value == 0;
}
