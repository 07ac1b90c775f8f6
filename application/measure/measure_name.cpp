/*
 * Finds the name by which a user knows a measure or a requirement, preferring his own formula over
 * the name of the expression that holds the measured value.
 */
#include "application/measure/measure_name.h"

#include "modelstore/exp_queries.h"

using QDS::EXP_generic;

static std::string name_in_formulas(const EXP_generic* result) {
    for (const EXP_generic* user : result->GetUsers())
        if (EXP_is_user_defined(user)) return user->GetVarName();
    return result->GetVarName();
}

std::string name_measure(const SCALAR_so* measure) {
    const auto results = measure->GetExpressions();
    // A measure with a feature goes by its own name, as does one whose first expression is
    // missing.
    const bool is_in_formulas = !measure->GetFeature() && !results.empty() && results.front();
    return is_in_formulas ? name_in_formulas(results.front()) : measure->GetUserObjectName();
}

static std::string name_value(const EXP_generic* value) {
    if (value->GetOrigin() != EXP_generic::by_measure) return value->GetVarName();
    const std::vector<FEATURE_RECORD*> measures = EXP_ask_features_of_exp(value);
    if (measures.empty()) return name_in_formulas(value);
    const std::string name = measures.front()->GetUserObjectName();
    // A measure with several results needs the description to tell which is meant, as in "Area of"
    // before its name.
    return measures.front()->GetExpressions().size() > 1 ? value->GetDescription() + " of " + name : name;
}
std::string name_requirement(const QDS::VALIDATION* check) {
    const EXP_generic* value = check->GetExpression();
    return check->GetUserObjectName() + (value ? " on " + name_value(value) : "");
}
