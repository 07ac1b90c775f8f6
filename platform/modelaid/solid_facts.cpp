#include "modelaid/solid_facts.h"

#include <map>

#include "modelaid/looks.h"

static auto& facts = *new std::map<tag_t, PX_facts_s>;

PX_facts_s& PX_facts(tag_t object) { return facts[LOOK_ask_prototype(object)]; }
const PX_facts_s& PX_ask_facts(tag_t object) {
    static const PX_facts_s none;
    const auto found = facts.find(LOOK_ask_prototype(object));
    return found == facts.end() ? none : found->second;
}
