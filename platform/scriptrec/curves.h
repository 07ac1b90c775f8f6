// The automation classes that make curves without a feature, and change how objects look.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct CurveCollectionClass {
    JAM_operation<int(tag_t part, QDS::Math::Point3 from, QDS::Math::Point3 to, tag_t* line)> CreateLine;
} CurveCollection;

// A modification is filled in, applied, and disposed of.
extern const struct DisplayManagerClass {
    JAM_operation<int(int* modification)> NewDisplayModification;
} DisplayManager;
extern const struct DisplayModificationClass {
    JAM_operation<int(int modification, int font)> SetNewFont;
    JAM_operation<int(int modification, tag_t object)> Apply;
    JAM_operation<int(int modification)> Dispose;
} DisplayModification;

}  // namespace OrvaneOpen
