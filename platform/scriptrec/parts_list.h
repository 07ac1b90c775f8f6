// The automation class for parts lists.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen::Annotations {

extern const struct PartsListClass {
    JAM_operation<int(tag_t list, const std::vector<tag_t>& balloons)> RemoveFromBalloonGroups;
} PartsList;

}  // namespace OrvaneOpen::Annotations
