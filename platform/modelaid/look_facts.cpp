#include "modelaid/look_facts.h"

#include <unordered_map>

#include "modelaid/looks.h"

static auto& known = *new std::unordered_map<tag_t, LOOK_facts_s>;

LOOK_facts_s& LOOK_facts(tag_t object) { return known[object]; }
const LOOK_facts_s& LOOK_ask_facts(tag_t object) {
    static const LOOK_facts_s none;
    const auto found = known.find(LOOK_ask_prototype(object));
    return found == known.end() ? none : found->second;
}

LOOK_session_facts_s& LOOK_session_facts() {
    static LOOK_session_facts_s facts;
    return facts;
}
