#include "shapeops/link_facts.h"

#include "shapeops/extract_source.h"

static auto& facts = *new std::map<tag_t, IP_facts_s>;

IP_facts_s& IP_facts(tag_t object) { return facts[object]; }
const IP_facts_s& IP_ask_facts(tag_t object) {
    static const IP_facts_s none;
    const auto found = facts.find(EXTRACT_ask_prototype(object));
    return found == facts.end() ? none : found->second;
}

std::vector<IP_mating_condition_s>& IP_mating_conditions() {
    static auto& conditions = *new std::vector<IP_mating_condition_s>;
    return conditions;
}
