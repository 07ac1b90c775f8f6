// The automation class that makes curves without a feature.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct CurveCollectionClass {
    JAM_operation<int(tag_t part, QDS::Math::Point3 from, QDS::Math::Point3 to, tag_t* line)> CreateLine;
} CurveCollection;

}  // namespace OrvaneOpen
