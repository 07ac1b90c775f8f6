#include "featurecore/frec_facts.h"

#include "corebase/facts.h"

static QDS::Facts<FREC_facts_s> facts;
FREC_facts_s& FREC_edit_facts(tag_t feature) { return facts[feature]; }
const FREC_facts_s& FREC_facts(const FEATURE_RECORD* feature) { return facts.ask(OM_ask_object_tag(feature)); }
const std::map<tag_t, FREC_facts_s>& FREC_ask_all_facts() { return facts.all(); }

CM_edit_state_s& CM_edit_state() {
    static CM_edit_state_s state;
    return state;
}
