/*
 * Holds what is known about objects and mating conditions in tables shared by the whole session.
 */
#include "shapeops/link_facts.h"

#include "corebase/facts.h"
#include "occtree/original.h"
#include "shapeops/extract_source.h"

static QDS::Facts<IP_facts_s> facts(OCC_ask_original);
IP_facts_s& IP_facts(tag_t object) { return facts[object]; }
const IP_facts_s& IP_ask_facts(tag_t object) { return facts.ask(object); }

std::vector<IP_mating_condition_s>& IP_mating_conditions() {
    // Never deleted, so it stays usable while other statics are destroyed at exit.
    static auto& conditions = *new std::vector<IP_mating_condition_s>;
    return conditions;
}
