/*
 * Remembers one choice for the session and hands each new value on to the display attributes of
 * all analysis subtypes.
 */
#include "shapeaid/show_through.h"

#include "modelstore/entity_types.h"
#include "viewkit/dss_attr.h"

static bool shows_through = false;

bool AO_ask_show_through_state() { return shows_through; }
void AO_set_show_through_state(bool on) {
    shows_through = on;
    DSS_ATTR_set_show_through_by_entity_type(RM_analysis, RM_any_subtype, on);
}
