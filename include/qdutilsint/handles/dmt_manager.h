// Keeps the values of a dialog, their handles, and the fields beside those in step, both ways.
//
//   DMT_manager_data_s* manager = DMT_init_manager(selection, client, &callbacks, owner);
//   DMT_input_item_s item{.handle = arrow, .handle_type = DMT_oriented_linear, .handle_data = &geometry,
//                         .handle_name = "Depth", .fields{{.dialog_item = 0, .item_value = &depth, .value_type =
//                         MT_REAL}}};
//   DMT_set_dialog_data(manager, dialog);
//   DMT_set_input_items(manager, &item, 1);
//   DMT_manage(manager, true);
//
// The dialog's item 0 is {MT_REAL, "Depth", &shown, MT_on(MT_ANY_REASON, DMT_dialog_item_cb, manager)}: what it shows
// has a variable of its own, which the manager writes.
//
// A client's callback may give the manager other items, or delete it; what it was called from then goes no further.
#pragma once
#include <memory>
#include <optional>

#include "qdutilsint/handles/dmt.h"
#include "widgetry/gestures/git_handles.h"

struct DMT_manager_data_s;

// ---- Handles ----
enum DMT_handle_type_e {
    DMT_no_handle = -1,
    DMT_linear_offset = 0,  // these three have a DMT_linear_handle_data_s, and a distance for their value
    DMT_oriented_linear,
    DMT_directed_offset,
    DMT_angular,  // these two a DMT_angular_handle_data_s, and degrees
    DMT_angular_offset,
    DMT_point_on_curve,  // these two no value; the client moves them, in its drag_cb
    DMT_point_on_surface
};
struct DMT_linear_handle_data_s {  // the handle's type says which of the first three is used
    DISP_OBJ_offset_point_s offset_point{};
    DISP_OBJ_oriented_linear_point_handle_s oriented{};
    DMT_directed_offset_point_s directed{};
    QDS::Math::Point3 base{};  // where the value is 0
};
struct DMT_angular_handle_data_s {
    DISP_OBJ_offset_point_s* offset_point = nullptr;  // of DMT_angular_offset; its distance is the radius
    QDS::Math::Vector3 rotation_vector{}, zero_direction{};
    QDS::Math::Point3 location{}, centre{};  // of DMT_angular
};
struct DMT_curve_point_handle_data_s {
    QDS::Math::Point3 location{};
    tag_t curve = NULL_TAG;
};
struct DMT_surface_point_handle_data_s {
    QDS::Math::Point3 location{};
    POINT_surface_data_s* surface = nullptr;
};

// ---- Items ----
constexpr int DMT_string_size = 3073;  // bytes

struct DMT_data_field_s {                  // one value
    int dialog_item = -1, gwif_item = -1;  // that show it, in the dialog and in the field beside the handle
    // The client's int, double or DMT_string_size bytes, with the value that is in effect. No dialog item is bound to
    // it.
    void* item_value = nullptr;
    int value_type = 0;  // MT_INTEGER, MT_REAL, MT_TEXT for "name=formula" or a formula, MT_LABEL for none
    bool round = true;   // what is dragged; the first field decides
    void (*callback)(DLG_cb_data_s* dialog, DMT_manager_data_s* manager,
                     QDUI_value_cb_s* value) = nullptr;  // it was typed in
};
struct DMT_link_info_s {  // the first of these that the other item has finds it
    tag_t handle = NULL_TAG;
    int gwif_id = -1, gwif_item = -1, dialog_item = -1;
};
struct DMT_link_s {
    std::optional<DMT_link_info_s> info{};  // the item that takes the same values
    bool managed = true;                    // the field beside the handle is shown
};
struct DMT_input_item_s {
    tag_t handle = NULL_TAG;
    int handle_type = DMT_no_handle;
    void* handle_data = nullptr;  // the client's record for that type
    std::string handle_name{};    // for the status area
    int gwif_id = -1;             // of the field beside the handle
    std::vector<DMT_data_field_s> fields{};
    DMT_link_s link{};
    bool active_gwif = false;  // Tab comes to its field
    bool enabled = true;       // it can be dragged and tabbed to
    bool focus_on = false;     // its field takes the focus when it is shown
};

QDUTILSINT_EXPORT void DMT_init_input_item(DMT_input_item_s* item, int num_fields);
QDUTILSINT_EXPORT void DMT_free_data_fields(DMT_input_item_s* items, int num_items);
// Before the manager is given the items.
QDUTILSINT_EXPORT void DMT_link_items(DMT_input_item_s* first, DMT_input_item_s* second);
QDUTILSINT_EXPORT void DMT_unlink_items(DMT_input_item_s* first, DMT_input_item_s* second);

// ---- The manager ----
struct DMT_callback_list_s {  // any may be null; a field of -1 means the whole item
    // Gestures that the manager has no use for, and the beginning and the end of a drag.
    void (*gesture_cb)(QDUI_selection_s* sel, DMT_manager_data_s* manager, void* client_data) = nullptr;
    // Without an item when new ones were set.
    void (*value_changed_cb)(DMT_manager_data_s* manager, DMT_input_item_s* item, int field,
                             void* client_data) = nullptr;
    // May change where a typed value puts a handle, or a drag a linked one that slides.
    void (*location_cb)(DMT_manager_data_s* manager, DMT_input_item_s* item, int field,
                        QDS::Math::Point3* location) = nullptr;
    void (*drag_cb)(DMT_manager_data_s* manager, DMT_input_item_s* item, QDS::Math::Point3* location) = nullptr;
    // May change the error of a typed value. True: it has told the user itself.
    bool (*validate_cb)(DMT_manager_data_s* manager, DMT_input_item_s* item, int field, void* value,
                        int* error) = nullptr;
};

struct DMT_manager_data_s {
    DLG_cb_data_s* dialog_data = nullptr;
    std::vector<DMT_input_item_s> items{};  // copies of the client's
    DMT_callback_list_s callbacks{};
    void* client_data = nullptr;
    int handle_owner = 0;                     // handles of other owners are ignored
    tag_t display_root_obj = NULL_TAG;        // the parent for the client's handles
    bool displayed = false;                   // as DMT_manage was told last
    DMT_input_item_s* active_item = nullptr;  // typed in, and not in effect yet
    int active_field = -1;
    tag_t dragged_handle = NULL_TAG;      // by which its item is known: the client may set other items meanwhile
    std::shared_ptr<void> items_alive{};  // expires with the manager, and when the number of items or fields changes
};

// Takes the selection over. It is the client's to give it back, before the manager is deleted.
QDUTILSINT_EXPORT DMT_manager_data_s* DMT_init_manager(QDUI_selection_s* sel, void* client_data,
                                                       const DMT_callback_list_s* callbacks, int handle_owner);
QDUTILSINT_EXPORT void DMT_delete_manager(DMT_manager_data_s* manager);  // with all below its root object
QDUTILSINT_EXPORT void DMT_set_dialog_data(DMT_manager_data_s* manager, DLG_cb_data_s* dialog);
QDUTILSINT_EXPORT DLG_cb_data_s* DMT_ask_dialog_data(const DMT_manager_data_s* manager);
QDUTILSINT_EXPORT void* DMT_ask_client_data(const DMT_manager_data_s* manager);
QDUTILSINT_EXPORT tag_t DMT_ask_display_root_obj(const DMT_manager_data_s* manager);

// Both copy the items and show their values. Setting also tells the client, and draws the handles anew.
QDUTILSINT_EXPORT void DMT_set_input_items(DMT_manager_data_s* manager, const DMT_input_item_s* items, int num_items);
QDUTILSINT_EXPORT void DMT_update_input_items(DMT_manager_data_s* manager, const DMT_input_item_s* items,
                                              int num_items);
QDUTILSINT_EXPORT int DMT_ask_input_items(const DMT_manager_data_s* manager,
                                          DMT_input_item_s** items);                  // copies, and their count
QDUTILSINT_EXPORT void DMT_free_input_items(DMT_input_item_s* items, int num_items);  // frees those
QDUTILSINT_EXPORT bool DMT_is_item_linked(DMT_manager_data_s* manager, const DMT_input_item_s* item);

// ---- Showing and hiding ----
QDUTILSINT_EXPORT void DMT_manage(DMT_manager_data_s* manager, bool display);  // all handles, and the managed fields
QDUTILSINT_EXPORT bool DMT_manage_input_item(DMT_input_item_s* item, bool display);  // its handle and its field
QDUTILSINT_EXPORT bool DMT_manage_item(DMT_input_item_s* item, bool display,
                                       int gwif);  // its field, or with 0 its handle
QDUTILSINT_EXPORT void DMT_set_active_gwif(DMT_manager_data_s* manager, int index, bool active);
QDUTILSINT_EXPORT void DMT_set_focus_on(DMT_manager_data_s* manager, int index, bool on);
QDUTILSINT_EXPORT void DMT_update_gwif_pos(int gwif_id, const QDS::Math::Point3* location);
QDUTILSINT_EXPORT void DMT_update_gwif(int gwif_id, const char* label,
                                       const QDS::Math::Point3* location);  // of its first item

// ---- Callbacks. The manager registers the first two with the selection, the client the others with its items. ----
QDUTILSINT_EXPORT int DMT_gesture_cb(DLG_cb_data_s* dialog, void* manager, QDUI_DIALOG_PICK_CB_s* call);
QDUTILSINT_EXPORT bool DMT_drag_filter_cb(SEL_selected_object_s* object, QDUI_selection_s* sel, void* manager,
                                          GIT_presel_csr_hint_t* hint);
// What is typed shows in the other place at once. It takes effect with Enter, on leaving the item, or at the next
// gesture.
QDUTILSINT_EXPORT void DMT_dialog_item_cb(DLG_cb_data_s* dialog, DMT_manager_data_s* manager, QDUI_value_cb_s* value);
// For MT_KEY: true for Tab, with which it takes effect too. The second then goes on to the next item's field.
QDUTILSINT_EXPORT bool DMT_dialog_tab_cb(DLG_cb_data_s* dialog, DMT_manager_data_s* manager, QDUI_value_cb_s* value);
QDUTILSINT_EXPORT bool DMT_dialog_tab2active_cb(DLG_cb_data_s* dialog, DMT_manager_data_s* manager,
                                                QDUI_value_cb_s* value);
