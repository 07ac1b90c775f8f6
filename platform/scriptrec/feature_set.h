// The automation classes for sets of features.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen::Features {

extern const struct FeatureSetClass {
    JAM_operation<int(tag_t feature, bool* answer)> GetDeleteMembers;
    JAM_operation<int(tag_t feature, bool with_members)> SetDeleteMembers;
} FeatureGroup, PartModule;

}  // namespace OrvaneOpen::Features
