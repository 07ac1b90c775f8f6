#include "spacework/ip_context.h"

#include "occtree/occ.h"

bool IP_is_object_not_in_work_context(tag_t object, tag_t* prototype, tag_t* component) {
    const tag_t its_component = OCC_ask_part_occurrence(object);
    const tag_t shown = its_component ? OCC_ask_prototype_of_occ(object) : object;
    if (prototype) *prototype = shown;
    if (component) *component = its_component;
    const tag_t part = PART_ask_part_of_object(shown);
    if (!its_component) return part && part != CONTEXT_ask_work_part();
    return part != CONTEXT_ask_work_part() || (CONTEXT_ask_work_occ() && its_component != CONTEXT_ask_work_occ());
}

bool CONTEXT_IsDownHierarchy(tag_t object) {
    const tag_t component = OCC_ask_part_occurrence(object), work_occ = CONTEXT_ask_work_occ();
    if (!component || component == work_occ) return false;
    return PART_ask_part_of_object(object) == CONTEXT_ask_work_part() ||
           (work_occ && OCC_is_descendant_of_part_occ(component, work_occ));
}
