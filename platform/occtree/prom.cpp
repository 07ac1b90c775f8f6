#include "occtree/prom.h"

#include "corebase/error_texts.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"

static const ERROR_texts texts{
    {PROM_not_promotable, "Only a body of one of the work part's components can be promoted"}};

int PROM_promote_body(tag_t body, tag_t* promoted) {
    const auto* prototype = OCC_is_entity_occurrence(body) ? PART_ask_shown<QDS::RM_entity>(body) : nullptr;
    const bool is_body = prototype && prototype->GetType() == RM_solid && !prototype->GetWhole();
    if (!is_body || PART_ask_part_of_object(body) != CONTEXT_ask_work_part()) return PROM_not_promotable;
    *promoted = body;
    return 0;
}
