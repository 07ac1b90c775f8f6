#include "modelstore/vistel.h"

#include "corebase/l10n.h"
#include "modelstore/solid.h"

std::string VISTEL_ask_title() { return nat110("Vistel Reporting"); }

void VISTEL_ask_candidates(std::unordered_set<tag_t>& objects) {
    for (const auto* entity : RM_ask_entities_of_part(CONTEXT_ask_work_part())) objects.insert(entity->tag());
}

bool VISTEL_is_valid_entity(tag_t object) {
    const auto* entity = TAG_ask<QDS::RM_entity>(object);
    return entity && !entity->IsAsleep() && PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
}
