#include "scriptrec/hole.h"

#include "featureops/hole.h"
#include "scriptrec/created.h"

namespace OrvaneOpen {

static int create(tag_t face, QDS::Math::Point3 centre, const char* diameter, const char* depth, std::string* reason) {
    constexpr int refused = 1;
    MODL_hole_s hole{TAG_ask<QDS::RM_entity>(face), centre, diameter, {}};
    if (depth) hole.depth = depth;
    UNDO_change change("Hole", UNDO_hidden);
    const std::string refusal = MODL_create_hole(hole);
    if (refusal.empty()) return JAM_keep_created(&change, reason);
    if (reason) *reason = refusal;
    return refused;
}

const HoleClass Hole{{"OrvaneOpen.Features.Hole.Create", create}};

}  // namespace OrvaneOpen
