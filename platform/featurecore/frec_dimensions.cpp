#include "featurecore/frec_dimensions.h"

#include <map>

static std::map<tag_t, FREC_dimension_facts_s> all_facts;

FREC_dimension_facts_s& FREC_dimension_facts(tag_t dimension) { return all_facts[dimension]; }

FREC_dimension_facts_s FREC_ask_dimension(tag_t dimension) {
    return all_facts.contains(dimension) ? all_facts.at(dimension) : FREC_dimension_facts_s{};
}

std::vector<tag_t> FREC_ask_dimensions(const FEATURE_RECORD* feature) {
    std::vector<tag_t> dimensions;
    for (const auto& [dimension, facts] : all_facts)
        if (feature && facts.owner == feature->tag()) dimensions.push_back(dimension);
    return dimensions;
}
