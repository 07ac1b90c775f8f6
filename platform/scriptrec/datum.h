// The automation class for datums.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct DatumClass {
    // The whole plane, updated, or nothing and the reason. The rest is as in featureops/datum.h.
    JAM_operation<int(tag_t base, const char* distance, std::string* reason)> CreateOffsetPlane;
} Datum;

}  // namespace OrvaneOpen
