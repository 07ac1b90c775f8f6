// The automation class for holes.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct HoleClass {
    // The whole hole, updated, or nothing and the reason. The rest is as in MODL_hole_s; a null depth goes through.
    JAM_operation<int(tag_t face, QDS::Math::Point3 centre, const char* diameter, const char* depth, tag_t* hole,
                      std::string* reason)>
        Create;
} Hole;

}  // namespace OrvaneOpen
