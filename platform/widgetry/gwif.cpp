#include "widgetry/gwif.h"

#include "viewkit/dss_view.h"
#include "widgetry/user.h"

using QDS::Math::Point3;

void MT_gwif_init_pos_for_absolute(MT_gwif_position_s* position, const Point3& anchor, tag_t view, int offset_x,
                                   int offset_y) {
    *position = {anchor, view, {offset_x, offset_y}};
}
void MT_gwif_init_pos_for_cursor(MT_gwif_position_s* position, int offset_x, int offset_y) {
    MT_gwif_init_pos_for_absolute(position, DSS_VIEW_ask(NULL_TAG).centre, NULL_TAG, offset_x, offset_y);
}

DLG_cb_data_s* MT_gwif_create(const MT_items& items, const MT_attributes_s& attributes,
                              const MT_gwif_position_s& position, bool managed) {
    DLG_cb_data_s* field = MT_create_persistent_dialog("", "", items, attributes);
    field->in_graphics = true;
    for (bool& button : field->buttons) button = false;
    MT_gwif_set_position(field, position);
    MT_gwif_manage(field, managed);
    return field;
}
void MT_gwif_delete(DLG_cb_data_s* field) { MT_delete_persistent_dialog(field); }
void MT_gwif_manage(DLG_cb_data_s* field, bool shown) {
    (shown ? MT_manage_persistent_dialog : MT_unmanage_persistent_dialog)(field);
}

void MT_gwif_set_position(DLG_cb_data_s* field, const MT_gwif_position_s& position) {
    field->title = "At " + UI_write_point(position.anchor);
}
