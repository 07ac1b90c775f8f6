#include "modelaid/solid_facts.h"

#include "corebase/facts.h"
#include "occtree/original.h"

static QDS::Facts<PX_facts_s> facts(OCC_ask_original_entity);
PX_facts_s& PX_facts(tag_t object) { return facts[object]; }
const PX_facts_s& PX_ask_facts(tag_t object) { return facts.ask(object); }
