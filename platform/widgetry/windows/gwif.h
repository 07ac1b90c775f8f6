// Fields inside the graphics window: small dialogs without a frame that float beside the model.
#pragma once
#include <array>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "widgetry/dialogs/mt.h"

struct MT_gwif_position_s {
    QDS::Math::Point3 anchor;  // in the model
    tag_t view = NULL_TAG;     // where it is seen; none: in the one that the user works in
    int offset[2] = {};        // from there to its lower left corner, in pixels
    bool is_absolute = false;  // else the toolkit chooses the place, and pictures don't show the field
    bool hangs = false;        // the offset is to its upper left corner
};
void MT_gwif_init_pos_for_cursor(MT_gwif_position_s* position, int offset_x, int offset_y);
void MT_gwif_init_pos_for_absolute(MT_gwif_position_s* position, const QDS::Math::Point3& anchor, tag_t view,
                                   int offset_x, int offset_y);

DLG_cb_data_s* MT_gwif_create(const MT_items& items, const MT_attributes_s& attributes,
                              const MT_gwif_position_s& position, bool managed);
void MT_gwif_delete(DLG_cb_data_s* field);
void MT_gwif_manage(DLG_cb_data_s* field, bool shown);
bool MT_gwif_is_managed(DLG_cb_data_s* field);
void MT_gwif_set_position(DLG_cb_data_s* field, const MT_gwif_position_s& position);

void MT_gwif_set_title(DLG_cb_data_s* field, const std::string& title);  // in place of the one that tells its place

// A field's identifier is the dialog_id of its attributes.
DLG_cb_data_s* MT_gwif_ask_dialog_data(int id);    // null when there is no such field
int MT_gwif_ask_dialog_id(DLG_cb_data_s* dialog);  // -1 for what is no field

// ---- Where the keys go while the user types nowhere else. No callback hears of a change. ----
void MT_gwif_set_focus_to_item(DLG_cb_data_s* field, int item);
inline void MT_gwif_set_focus(DLG_cb_data_s* field) { MT_gwif_set_focus_to_item(field, 0); }
struct MT_gwif_focus_s {
    DLG_cb_data_s* field = nullptr;  // null while it is not shown
    int item = 0;
};
MT_gwif_focus_s MT_gwif_ask_focus();

// ---- Fields that are labels: a text with a look of its own, which pictures show too ----
using MT_rgb = std::array<int, 3>;  // 0 to 255
struct MT_gwif_look_s {
    int size_level = 2;  // 0 to 4
    bool bold = false;
    MT_rgb background{255, 255, 255}, text{};
};
double MT_gwif_ask_text_height(int size_level);  // in inches on the screen
// The item is the one that pictures show. From now on the field's title is its owner's, and doesn't tell its place.
void MT_gwif_set_look(DLG_cb_data_s* field, int item, const MT_gwif_look_s& look);

struct MT_gwif_geometry_s {  // in the device coordinates of its view, from its lower left corner
    int x = 0, y = 0, width = 0, height = 0;
};
MT_gwif_geometry_s MT_gwif_ask_geometry(DLG_cb_data_s* field);

// What the user does to a field is told to the callback reason "QDII:gwif_vis_cb".
enum { MT_gwif_moved = 4, MT_gwif_selected = 5 };
struct MT_gwif_event_s {
    int type, widget_id;    // the dialog_id of its attributes
    tag_t view = NULL_TAG;  // that it stands in
};
void MT_gwif_drag(DLG_cb_data_s* field, const QDS::Math::Point3& to);  // by its middle, to where that point is seen
void MT_gwif_click(DLG_cb_data_s* field);
std::vector<std::shared_ptr<DLG_cb_data_s>> MT_gwif_ask_labels();  // those that are shown
