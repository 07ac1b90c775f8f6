// Fields inside the graphics window: small dialogs without a frame that float beside the model.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"
#include "widgetry/mt.h"

struct MT_gwif_position_s {
    QDS::Math::Point3 anchor;  // in the model
    tag_t view = NULL_TAG;     // where it is seen; none: in the one that the user works in
    int offset[2] = {};        // from there, in pixels
};
void MT_gwif_init_pos_for_cursor(MT_gwif_position_s* position, int offset_x, int offset_y);
void MT_gwif_init_pos_for_absolute(MT_gwif_position_s* position, const QDS::Math::Point3& anchor, tag_t view,
                                   int offset_x, int offset_y);

DLG_cb_data_s* MT_gwif_create(const MT_items& items, const MT_attributes_s& attributes,
                              const MT_gwif_position_s& position, bool managed);
void MT_gwif_delete(DLG_cb_data_s* field);
void MT_gwif_manage(DLG_cb_data_s* field, bool shown);
void MT_gwif_set_position(DLG_cb_data_s* field, const MT_gwif_position_s& position);
