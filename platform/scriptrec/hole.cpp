/*
 * Makes a hole on a face within a hidden undo change, and hands out its tag only on success.
 */
#include "scriptrec/hole.h"

#include "featureops/hole.h"
#include "scriptrec/created.h"

namespace OrvaneOpen {

static int create(tag_t face, QDS::Math::Point3 centre, const char* diameter, const char* depth, tag_t* hole,
                  std::string* reason) {
    MODL_hole_s wanted{TAG_ask<QDS::RM_entity>(face), centre, diameter, {}};
    // Without a depth the field stays empty, which stands for a hole that goes through.
    if (depth) wanted.depth = depth;
    UNDO_change change("Hole", UNDO_hidden);
    const auto made = MODL_create_hole(wanted);
    if (!made) {
        if (reason) *reason = made.error.text;
        return made.error.code;
    }
    const int error = JAM_keep_created(&change, reason);
    // The tag waits for JAM_keep_created, since an error there means that no hole remains.
    if (!error && hole) *hole = (*made)->tag();
    return error;
}

const HoleClass Hole{{"OrvaneOpen.Features.Hole.Create", create}};

}  // namespace OrvaneOpen
