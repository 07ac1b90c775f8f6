/*
 * Creates an offset datum plane inside a hidden undo change, from a base entity or else from the
 * work coordinate system.
 */
#include "scriptrec/datum.h"

#include "featureops/datum.h"
#include "numerix/to_zelt.h"
#include "scriptrec/created.h"
#include "shapeaid/named_planes.h"

namespace OrvaneOpen {

static int create_offset_plane(tag_t base, const char* distance, std::string* reason) {
    constexpr int refused = 1;
    UNDO_change change("Datum Plane", UNDO_hidden);
    const DATUM_offset_plane* plane =
        base ? DATUM_offset_plane::Create(TAG_ask<QDS::RM_entity>(base), distance, reason)
             : DATUM_offset_plane::Create(CONTEXT_ask_work_part(), to_zelt(UI_ask_work_system()), distance, reason);
    // Leaving without keep() takes the change back; the reason is whatever Create put there.
    if (!plane) return refused;
    return JAM_keep_created(&change, reason);
}

const DatumClass Datum{{"OrvaneOpen.Features.Datum.CreateOffsetPlane", create_offset_plane}};

}  // namespace OrvaneOpen
