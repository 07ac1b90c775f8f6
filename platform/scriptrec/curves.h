// The automation class that makes curves without a feature.
#pragma once
#include "scriptrec/jam.h"
#include "spacework/so_update_option.h"

namespace OrvaneOpen {

extern const struct CurveCollectionClass {
    JAM_operation<int(tag_t part, QDS::Math::Point3 from, QDS::Math::Point3 to, tag_t* line)> CreateLine;
    // An internal one that follows a section of one loop.
    JAM_operation<int(tag_t part, tag_t section, SO_update_option_t, double tolerance, tag_t* curve)>
        CreateSmartCompositeCurve;
} CurveCollection;

}  // namespace OrvaneOpen
