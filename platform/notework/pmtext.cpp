#include "notework/pmtext.h"

#include "corebase/facts.h"

static QDS::Facts<PMTEXT_facts_s> facts;
PMTEXT_facts_s& PMTEXT_facts(tag_t object) { return facts[object]; }
const PMTEXT_facts_s& PMTEXT_ask_facts(tag_t object) { return facts.ask(object); }
