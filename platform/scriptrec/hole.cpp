#include "scriptrec/hole.h"

#include "featureops/hole.h"
#include "scriptrec/feature_maker.h"

namespace OrvaneOpen {

static int create(tag_t face, QDS::Math::Point3 centre, const char* diameter, const char* depth, std::string* reason) {
    MODL_hole_s hole{TAG_ask<QDS::RM_entity>(face), centre, diameter, {}};
    if (depth) hole.depth = depth;
    const auto make = [&] {
        *reason = MODL_create_hole(hole);
        return reason->empty();
    };
    return JA_make_feature("Hole", make, reason);
}

const HoleClass Hole{{"OrvaneOpen.Features.Hole.Create", create}};

}  // namespace OrvaneOpen
