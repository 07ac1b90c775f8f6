#include "modelstore/object_facts.h"

static auto& facts = *new std::unordered_map<tag_t, RM_facts_s>;

static tag_t shown(tag_t object) {
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    return occurrence && occurrence->GetShown() ? occurrence->GetShown()->tag() : object;
}

RM_facts_s& RM_facts(tag_t object) { return facts[shown(object)]; }

const RM_facts_s& RM_ask_facts(tag_t object) {
    static const RM_facts_s none;
    const auto found = facts.empty() ? facts.end() : facts.find(shown(object));
    return found == facts.end() ? none : found->second;
}
