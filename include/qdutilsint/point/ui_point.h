// The point constructor: asks the user for one point, in a dialog of its own or while the caller's stays up.
//
//   UI_POINT_options_s options;
//   UI_POINT_init_options(&options);
//   bool reset = true;
//   int response;
//   const tag_t point = UI_POINT_construct(&reset, &options, &response);
#pragma once
#include "qdutilsint/point/frame.h"
#include "widgetry/dialogs/mt_options.h"

QDUTILSINT_EXPORT void UI_POINT_init_module();

// ---- In its own dialog ----
// Answers the point or none, with MT_OK, MT_CANCEL or MT_BACK. The options come back with the results. With `reset`,
// which is cleared, OK gives a point at the coordinates though nothing was picked. The response may be null.
QDUTILSINT_EXPORT tag_t UI_POINT_construct(bool* reset, UI_POINT_options_s* options, int* response);
// The methods by which that point can be defined anew.
QDUTILSINT_EXPORT void UI_POINT_init_base_methods(const tag_t& point, std::vector<UI_POINT_base_method_t>& methods);
QDUTILSINT_EXPORT const char* UI_POINT_ask_method_name(int method);  // empty for what is no method

// ---- In the caller's dialog. Frames are the caller's to free, and methods stay the caller's. ----
QDUTILSINT_EXPORT UI_POINT_frame_s* UI_POINT_new_frame(int area = 1);
QDUTILSINT_EXPORT void UI_POINT_free(UI_POINT_frame_s* frame);
// Makes a frame, and `items[item_index]` its menu of methods. Options and menu may be null. The item's MT_CHANGED is
// the host's to hand to UI_POINT_set_base_mode_cb.
QDUTILSINT_EXPORT bool UI_POINT_add_menu(int item_index, MT_item_s* items, MT_options_s* menu, int num_methods,
                                         UI_POINT_base_method_t* methods, const char label[],
                                         UI_POINT_options_s* options, UI_POINT_frame_s** frame);
// A point block brings its own selection.
QDUTILSINT_EXPORT bool UI_POINT_add_menu(bool in_point_block, int item_index, MT_item_s* items, MT_options_s* menu,
                                         int num_methods, UI_POINT_base_method_t* methods, const char label[],
                                         UI_POINT_options_s* options, QDUI_selection_s* selection,
                                         UI_POINT_frame_s** frame);
// Makes a frame that has the snap toolbar in place of a menu.
QDUTILSINT_EXPORT void UI_POINT_show_toolbar(int count, UI_POINT_base_method_t* methods, UI_POINT_options_s* options,
                                             UI_POINT_frame_s** frame);
constexpr int UI_POINT_OPEN_CONSTRUCTOR = 888;  // ends the host's loop when the user presses the toolbar's button

// The point that the user gives next goes to the callback, which may call this again for one more; a point block goes
// on by itself. False: the menu stands on UI_POINT_DIALOG_PT, and the constructor may not open or was cancelled.
QDUTILSINT_EXPORT bool UI_POINT_activate_selection(void* dialog, UI_POINT_frame_s* frame, const char* prompt,
                                                   void (*point_cb)(void* client_data, tag_t point));
QDUTILSINT_EXPORT void UI_POINT_deactivate_selection(UI_POINT_frame_s* frame);

QDUTILSINT_EXPORT int UI_POINT_set_base_mode_cb(void* dialog, void* frame, QDUI_value_cb_s* value);
QDUTILSINT_EXPORT const char* UI_POINT_ask_callback_name();  // of the function above
// One that the menu doesn't have stands for its first.
QDUTILSINT_EXPORT void UI_POINT_set_method(UI_POINT_frame_s* frame, UI_POINT_base_method_t method);
QDUTILSINT_EXPORT void UI_POINT_set_point_type(UI_POINT_frame_s* frame, UI_POINT_types_allowed_t type);
// Hides the rows of all other methods.
QDUTILSINT_EXPORT void UI_POINT_set_menu_options(void* dialog, UI_POINT_base_method_t* visible, int count,
                                                 UI_POINT_frame_s* frame);

// ---- The frame's fields ----
QDUTILSINT_EXPORT void UI_POINT_set_options(UI_POINT_frame_s* frame, const UI_POINT_options_s* options);
QDUTILSINT_EXPORT UI_POINT_options_s* UI_POINT_ask_options_ptr(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT_set_client_data(UI_POINT_frame_s* frame, void* data);
QDUTILSINT_EXPORT void* UI_POINT_ask_client_data(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT__set_drag_client_data(UI_POINT_frame_s* frame);  // drags keep the present client data
QDUTILSINT_EXPORT void UI_POINT_set_destroy_cb(UI_POINT_frame_s* frame, void (*destroy_cb)(void* client_data));
QDUTILSINT_EXPORT void UI_POINT_set_dialog_data(UI_POINT_frame_s* frame, void* dialog);
QDUTILSINT_EXPORT void UI_POINT_set_enabled_methods(UI_POINT_frame_s* frame, int count,
                                                    UI_POINT_base_method_t* methods);
QDUTILSINT_EXPORT void UI_POINT_set_filter_data(UI_POINT_frame_s* frame, void* data);
QDUTILSINT_EXPORT void UI_POINT_set_map_view(UI_POINT_frame_s* frame, tag_t view);  // any view: maps the cursor, too
QDUTILSINT_EXPORT void UI_POINT_set_map_cursor_to_dwg(UI_POINT_frame_s* frame, bool on);  // off: no map view
QDUTILSINT_EXPORT void UI_POINT_set_reset_frame(UI_POINT_frame_s* frame, bool on);
QDUTILSINT_EXPORT void UI_POINT_set_snap_toggles_mask(UI_POINT_frame_s* frame, int mask);
QDUTILSINT_EXPORT int UI_POINT_ask_snap_toggles_mask(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT_change_update_option(UI_POINT_frame_s* frame, SO_update_option_t option);
QDUTILSINT_EXPORT void UI_POINT_remove_tag_reference(UI_POINT_frame_s* frame, tag_t tag);  // the object is gone
QDUTILSINT_EXPORT UI_POINT_base_method_t UI_POINT_ask_current_method(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT UI_POINT_base_method_t UI_POINT_ask_method(UI_POINT_frame_s* frame);  // as the menu shows it
QDUTILSINT_EXPORT int UI_POINT_ask_index_of_method(UI_POINT_frame_s* frame, UI_POINT_base_method_t method);  // or -1
QDUTILSINT_EXPORT UI_POINT_types_allowed_t UI_POINT_ask_point_type(UI_POINT_frame_s* frame);
QDUTILSINT_EXPORT void UI_POINT_ask_selection_data(UI_POINT_frame_s* frame, QDUI_selection_s** selection);
QDUTILSINT_EXPORT tag_t UI_POINT_ask_objView_of_selection(UI_POINT_frame_s* frame);  // the last picked object's view
QDUTILSINT_EXPORT tag_t UI_POINT_ask_view_of_selection(UI_POINT_frame_s* frame);

// ---- Questions that others share ----
QDUTILSINT_EXPORT bool UI_POINT_UseSelectionIntent(UI_POINT_frame_s* frame);  // curves are taken as sections
// The place of a point, a joint, a marker or a port; `result` is the object that stands for it. False for all else.
QDUTILSINT_EXPORT bool UI_POINT_ExtractPointFromGeometry(tag_t object, int type, QDS::Math::Point3* point,
                                                         QDS::Math::Point3* reference, tag_t& result);
