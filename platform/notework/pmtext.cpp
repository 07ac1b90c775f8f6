#include "notework/pmtext.h"

#include <map>

static std::map<tag_t, PMTEXT_facts_s> facts;

PMTEXT_facts_s& PMTEXT_facts(tag_t object) { return facts[object]; }
PMTEXT_facts_s PMTEXT_ask_facts(tag_t object) { return facts.contains(object) ? facts[object] : PMTEXT_facts_s(); }
