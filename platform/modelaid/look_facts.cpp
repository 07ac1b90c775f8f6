#include "modelaid/look_facts.h"

#include "corebase/facts.h"
#include "occtree/original.h"

static QDS::Facts<LOOK_facts_s> facts(OCC_ask_original_entity);
LOOK_facts_s& LOOK_facts(tag_t object) { return facts[object]; }
const LOOK_facts_s& LOOK_ask_facts(tag_t object) { return facts.ask(object); }

LOOK_session_facts_s& LOOK_session_facts() {
    static LOOK_session_facts_s facts;
    return facts;
}
