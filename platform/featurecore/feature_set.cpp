/*
 * Holds facts by feature tag; asking for new ones enters defaults.
 */
#include "featurecore/feature_set.h"

#include <unordered_map>

FSET_facts_s& FSET_facts(tag_t feature) {
    static std::unordered_map<tag_t, FSET_facts_s> facts;
    return facts[feature];
}
