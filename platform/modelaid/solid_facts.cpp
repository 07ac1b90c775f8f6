#include "modelaid/solid_facts.h"

#include "corebase/facts.h"
#include "modelaid/looks.h"

static QDS::Facts<PX_facts_s> facts(LOOK_ask_prototype);
PX_facts_s& PX_facts(tag_t object) { return facts[object]; }
const PX_facts_s& PX_ask_facts(tag_t object) { return facts.ask(object); }
