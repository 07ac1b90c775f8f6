/*
 * Answers from facts that were set for a feature: one with components counts as a coordinate
 * system, but only a component of type RM_csys gives it a tag.
 */
#include "featurecore/datum_csys.h"

#include "corebase/facts.h"
#include "modelstore/displayable.h"
#include "prefstore/pman.h"

static QDS::Facts<DATUM_facts_s> facts;
DATUM_facts_s& DATUM_facts(tag_t object) { return facts[object]; }
const DATUM_facts_s& DATUM_ask_facts(tag_t object) { return facts.ask(object); }

static const std::vector<tag_t>& ask_components(tag_t feature) {
    return FREC_facts(TAG_ask<FEATURE_RECORD>(feature)).components;
}
bool DATUM_CSYS_is_csys_frec(tag_t feature) { return !ask_components(feature).empty(); }
tag_t DATUM_CSYS_ask_csys_tag_of_datum_csys(tag_t feature) {
    for (const tag_t component : ask_components(feature))
        if (RM_ask_entity_type(component) == RM_csys) return component;
    return NULL_TAG;
}

double MODL_AskDatumCsysScaleFactorPreference() {
    const double scale = PMAN_ask_real("Modeling_datumCsysScaleFactor");
    // Zero and negative preferences count as 1; 1.25 is taken as it stands.
    return scale > 0 ? scale : 1;
}
