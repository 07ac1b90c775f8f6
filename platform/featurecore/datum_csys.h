// Features of other applications that stand for a coordinate system or a place. Facts hold for the session.
#pragma once
#include "featurecore/frec_facts.h"

struct DATUM_facts_s {
    bool is_abc = false;                // of a feature that only names one object:
    tag_t abc_object = NULL_TAG;        // that one
    tag_t output_in_module = NULL_TAG;  // of an object in a part module: what stands for it there to other features
    bool only_turns_round = true;       // of a datum on a straight curve: its direction is the tangent, either way
};
DATUM_facts_s& DATUM_facts(tag_t object);  // to set them
const DATUM_facts_s& DATUM_ask_facts(tag_t object);

bool DATUM_CSYS_is_csys_frec(tag_t feature);
tag_t DATUM_CSYS_ask_csys_tag_of_datum_csys(tag_t feature);  // none when it has none
inline bool ABC_is_abc_frec(tag_t feature) { return DATUM_ask_facts(feature).is_abc; }
inline tag_t DE_ask_output_in_module(tag_t object) { return DATUM_ask_facts(object).output_in_module; }

double MODL_AskDatumCsysScaleFactorPreference();  // how large they are drawn
