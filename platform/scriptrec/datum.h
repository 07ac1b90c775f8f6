// The automation class for datums.
#pragma once
#include "scriptrec/jam.h"

namespace OrvaneOpen {

extern const struct DatumClass {
    // The whole plane, updated, or nothing and the reason. Without a base, it stands off the plane of the work
    // coordinate system in the work part. The rest is as in featureops/datum.h.
    JAM_operation<int(tag_t base, const char* distance, std::string* reason)> CreateOffsetPlane;
} Datum;

}  // namespace OrvaneOpen
