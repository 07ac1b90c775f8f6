// Inside an assembly, an object of a component has two tags: its own, and its occurrence's.
#pragma once
#include "modelstore/context.h"
#include "modelstore/solid.h"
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

// The other tag of an object that the work component shows; none for what has only one.
inline tag_t OCC_ask_twin(tag_t object) {
    const tag_t component = CONTEXT_ask_work_occ();
    if (!component) return NULL_TAG;
    if (const tag_t own = OCC_ask_own_of_work_part(object); own != object) return own;
    const bool is_own = TAG_ask<QDS::RM_entity>(object) && PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
    return is_own ? OCC_find_occurrence(component, object) : NULL_TAG;
}

// Whether both name one object: picked by the one, it is the same when it is met by the other.
inline bool OCC_is_same_object(tag_t a, tag_t b) {
    return a == b || OCC_ask_own_of_work_part(a) == OCC_ask_own_of_work_part(b);
}
