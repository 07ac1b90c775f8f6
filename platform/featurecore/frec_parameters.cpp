#include "featurecore/frec_parameters.h"

#include "corebase/facts.h"
#include "modelstore/solid.h"
#include "occtree/original.h"

FEATURE_RECORD* kq_ask_feature_of_eid(tag_t object) {
    const tag_t prototype = OCC_ask_original(object);
    if (const auto* entity = TAG_ask<QDS::RM_entity>(prototype))
        return dynamic_cast<FEATURE_RECORD*>(entity->GetFeature());
    return TAG_ask<FEATURE_RECORD>(prototype);
}

std::vector<QDS::EXP_generic*> FREC_ask_all_exps_of_frec(const FEATURE_RECORD* feature) {
    std::vector<QDS::EXP_generic*> expressions;
    if (!feature) return expressions;
    for (PART_member* member : feature->GetExpressions())
        if (auto* expression = dynamic_cast<QDS::EXP_generic*>(member)) expressions.push_back(expression);
    return expressions;
}

static QDS::Facts<FREC_parameter_facts_s> facts;
FREC_parameter_facts_s& FREC_parameter_facts(const FEATURE_RECORD* feature) {
    return facts[OM_ask_object_tag(feature)];
}
const FREC_parameter_facts_s& FREC_ask_parameter_facts(const FEATURE_RECORD* feature) {
    return facts.ask(OM_ask_object_tag(feature));
}
