#include "scriptrec/datum.h"

#include "corebase/error.h"
#include "featureops/datum.h"
#include "numerix/to_zelt.h"
#include "shapeaid/named_planes.h"
#include "undoledger/undo.h"

namespace OrvaneOpen {

static int create_offset_plane(tag_t base, const char* distance, std::string* reason) {
    constexpr int refused = 1;
    UNDO_change change("Datum Plane", UNDO_hidden);
    const DATUM_offset_plane* plane =
        base ? DATUM_offset_plane::Create(TAG_ask<QDS::RM_entity>(base), distance, reason)
             : DATUM_offset_plane::Create(CONTEXT_ask_work_part(), to_zelt(UI_ask_work_system()), distance, reason);
    if (!plane) return refused;
    const int error = UPDATE_do_update_no_message();
    if (error)
        *reason = ERROR_decode(error);
    else
        change.keep();
    return error;
}

const DatumClass Datum{{"OrvaneOpen.Features.Datum.CreateOffsetPlane", create_offset_plane}};

}  // namespace OrvaneOpen
