// What stands behind an object as the user has picked it: none while its part is not loaded.
#pragma once
#include "occtree/occ.h"

inline tag_t OCC_ask_original(tag_t object) {  // itself, unless it is an occurrence
    return OCC_is_occurrence(object) ? OCC_ask_prototype_of_occ(object) : object;
}
inline tag_t OCC_ask_original_entity(tag_t object) {  // the same, but a component stays one
    return OCC_is_entity_occurrence(object) ? OCC_ask_prototype_of_occ(object) : object;
}
