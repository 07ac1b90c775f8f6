// The automation class for features.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct FeatureClass {
    JAM_operation<int(tag_t, const char*)> SetName;
    JAM_operation<int(tag_t)> ShowDimensions;
    JAM_operation<int(tag_t, bool)> Reposition;                  // as its dimensions say now
    JAM_operation<int(tag_t, std::vector<tag_t>*)> GetSections;  // those that it owns
} Feature;

}  // namespace OrvaneOpen
