#include "modelstore/object_facts.h"

#include "corebase/facts.h"

static tag_t shown(tag_t object) {
    const auto* occurrence = TAG_ask<PART_occurrence>(object);
    return occurrence && occurrence->GetShown() ? occurrence->GetShown()->tag() : object;
}

static QDS::Facts<RM_facts_s> facts(shown);
RM_facts_s& RM_facts(tag_t object) { return facts[object]; }
const RM_facts_s& RM_ask_facts(tag_t object) { return facts.ask(object); }
