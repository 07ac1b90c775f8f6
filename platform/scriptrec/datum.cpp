#include "scriptrec/datum.h"

#include "featureops/datum.h"
#include "scriptrec/feature_maker.h"

namespace OrvaneOpen {

static int create_offset_plane(tag_t base, const char* distance, std::string* reason) {
    const auto make = [&] { return DATUM_offset_plane::Create(TAG_ask<QDS::RM_entity>(base), distance, reason); };
    return JA_make_feature("Datum Plane", make, reason);
}

const DatumClass Datum{{"OrvaneOpen.Features.Datum.CreateOffsetPlane", create_offset_plane}};

}  // namespace OrvaneOpen
