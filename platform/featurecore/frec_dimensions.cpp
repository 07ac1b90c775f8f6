#include "featurecore/frec_dimensions.h"

#include "corebase/facts.h"

static QDS::Facts<FREC_dimension_facts_s> facts;
FREC_dimension_facts_s& FREC_dimension_facts(tag_t dimension) { return facts[dimension]; }
const FREC_dimension_facts_s& FREC_ask_dimension(tag_t dimension) { return facts.ask(dimension); }

std::vector<tag_t> FREC_ask_dimensions(const FEATURE_RECORD* feature) {
    std::vector<tag_t> dimensions;
    for (const auto& [dimension, about] : facts.all())
        if (feature && about.owner == feature->tag()) dimensions.push_back(dimension);
    return dimensions;
}
