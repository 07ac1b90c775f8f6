#include "scriptrec/hole.h"

#include "corebase/error.h"
#include "featureops/hole.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

static int create(tag_t face, QDS::Math::Point3 centre, const char* diameter, const char* depth, std::string* reason) {
    constexpr int refused = 1;
    MODL_hole_s hole{TAG_ask<QDS::RM_entity>(face), centre, diameter, {}};
    if (depth) hole.depth = depth;
    UNDO_change change("Hole", UNDO_hidden);
    *reason = MODL_create_hole(hole);
    if (!reason->empty()) return refused;
    const int error = UPDATE_do_update_no_message();
    if (error)
        *reason = ERROR_decode(error);
    else
        change.keep();
    return error;
}

const HoleClass Hole{{"OrvaneOpen.Features.Hole.Create", create}};

}  // namespace OrvaneOpen
