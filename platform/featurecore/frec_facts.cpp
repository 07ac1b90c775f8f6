#include "featurecore/frec_facts.h"

static auto& facts = *new std::map<tag_t, FREC_facts_s>;

FREC_facts_s& FREC_edit_facts(tag_t feature) { return facts[feature]; }
const std::map<tag_t, FREC_facts_s>& FREC_ask_all_facts() { return facts; }

const FREC_facts_s& FREC_facts(const FEATURE_RECORD* feature) {
    static const FREC_facts_s ordinary;
    const auto found = facts.find(OM_ask_object_tag(feature));
    return found == facts.end() ? ordinary : found->second;
}

CM_edit_state_s& CM_edit_state() {
    static CM_edit_state_s state;
    return state;
}
