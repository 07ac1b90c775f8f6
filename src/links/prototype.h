// What stands behind an object as the user has picked it.
#pragma once
#include "occtree/occ.h"

inline tag_t prototype_of(tag_t object) {
    return OCC_is_occurrence(object) ? OCC_ask_prototype_of_occ(object) : object;
}
inline tag_t part_of_prototype(tag_t object) { return PART_ask_part_of_object(prototype_of(object)); }
