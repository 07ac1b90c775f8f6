/*
 * Both constructors log the call and answer as cancelled, with no location written and no
 * coordinate system made.
 */
#include "src/pending/constructors.h"

#include "src/pending/pending.h"

response_e LOC_location(char*, bool*, LOCATION_OPTIONS*, LOCATION_DATA*) { return pending(RESPONSE_CANCEL); }

// Restores the defaults: an empty cue, use_component_part true and csys_selectable false.
void UI_XFORM_init_options(UI_XFORM_options_s* options) { *options = {}; }
tag_t UI_XFORM_construct(UI_XFORM_options_s*, int* response) {
    *response = pending<int>(MT_CANCEL);
    return NULL_TAG;
}
