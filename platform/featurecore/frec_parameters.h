// The expressions that belong to a feature.
#pragma once
#include "featurecore/frec.h"
#include "modelstore/exp.h"

FEATURE_RECORD* kq_ask_feature_of_eid(tag_t object);  // itself, or the one that made it; null where there is none
std::vector<QDS::EXP_generic*> FREC_ask_all_exps_of_frec(const FEATURE_RECORD* feature);  // null has none

// What other applications know, and this one only asks; it holds for the session.
struct FREC_parameter_facts_s {
    tag_t suppress_exp = NULL_TAG;        // switches the feature on and off
    tag_t initial_master = NULL_TAG;      // of an instance of a pattern; or the sketch behind a feature
    bool edited_alone = false;            // never together with others
    tag_t module_output = NULL_TAG;       // of a part module: the feature that it offers
    std::vector<tag_t> module_members{};  // of a part module: its other features
};
FREC_parameter_facts_s& FREC_parameter_facts(const FEATURE_RECORD* feature);  // to set them
const FREC_parameter_facts_s& FREC_ask_parameter_facts(const FEATURE_RECORD* feature);

inline QDS::EXP_generic* FREC_ask_suppress_exp(const FEATURE_RECORD* feature) {
    return TAG_ask<QDS::EXP_generic>(FREC_ask_parameter_facts(feature).suppress_exp);
}
inline bool SUP_is_feature_suppress_expression_value_set(const FEATURE_RECORD* feature) {  // to 0, which is off
    const QDS::EXP_generic* expression = FREC_ask_suppress_exp(feature);
    const auto* number = expression ? std::get_if<QDS::Formula::Number>(&expression->GetValue()) : nullptr;
    return number && number->value == 0;
}
inline FEATURE_RECORD* ISET_ask_initial_master_of_ins(const FEATURE_RECORD* feature) {
    return TAG_ask<FEATURE_RECORD>(FREC_ask_parameter_facts(feature).initial_master);
}
