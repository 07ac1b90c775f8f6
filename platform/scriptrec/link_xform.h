// The automation call that says where a link goes (shapeops/ip_xform.h).
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct LinkXformCollectionClass {
    JAM_operation<int(tag_t part, tag_t picked, tag_t* xform)> CreateExtractTransform;
} LinkXformCollection;

}  // namespace OrvaneOpen
