#pragma once
#include "modelstore/context.h"
#include "scriptrec/xforms.h"

// A transform that takes the object's prototype to where the work part has the object; none when there can't be one.
// This is all of it, as long as no copy can be independent of its position.
inline tag_t UI_EXTRACT_create_xform(tag_t object, SO_update_option_t option, tag_t* prototype, bool flag) {
    tag_t xform = NULL_TAG;
    JAM_log_failure(OrvaneOpen::XformCollection.CreateOccurrenceTransform.journalled(CONTEXT_ask_work_part(), object,
                                                                                     option, flag, prototype, &xform));
    return xform;
}
