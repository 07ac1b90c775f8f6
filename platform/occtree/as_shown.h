// Inside an assembly, an object of a component has two tags: its own, and its occurrence's.
#pragma once
#include "modelstore/context.h"
#include "occtree/occ.h"

// The object as the component shows it; without a component the object itself.
inline tag_t OCC_ask_as_shown(tag_t component, tag_t object) {
    return component ? OCC_find_occurrence(component, object) : object;
}

// Of what the work component shows, the work part's own object; of anything else itself.
inline tag_t OCC_ask_own_of_work_part(tag_t object) {
    const bool is_shown = OCC_is_entity_occurrence(object) && OCC_ask_part_occurrence(object) == CONTEXT_ask_work_occ();
    return is_shown ? OCC_ask_prototype_of_occ(object) : object;
}
