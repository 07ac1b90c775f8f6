// What stands behind an object as the user has picked it.
#pragma once
#include "occtree/original.h"

inline tag_t part_of_prototype(tag_t object) { return PART_ask_part_of_object(OCC_ask_original(object)); }
