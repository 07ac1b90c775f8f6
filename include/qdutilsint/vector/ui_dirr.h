// The vector constructor: asks the user for a direction, or for an axis, and makes an object of it that follows what it
// was taken from.
//
//   UI_DIRR_options_s options;
//   UI_DIRR_init_options(&options);
//   int response = 0;
//   const tag_t direction = UI_DIRR_construct(&options, &response);
//
// A dialog may also have the methods as a menu of its own (UI_DIRR_add_menu), or take a direction from one pick
// (UI_DIRR_init_inferred_selection). ui_dirr_frame.h has the working record, for those who drive it step by step.
#pragma once
#include <string>

#include "numerix/vec3.h"
#include "qdutilsint/export.h"
#include "spacework/so_update_option.h"
#include "widgetry/dialogs/mt_options.h"
#include "widgetry/selection/sel.h"

struct UI_DIRR_frame_s;
struct UI_POINT_options_s;

enum UI_DIRR_base_method_t : int {
    UI_DIRR_INFERRED,
    UI_DIRR_TWO_POINTS,
    UI_DIRR_AT_ANGLE,
    UI_DIRR_CURVE_AXIS,
    UI_DIRR_ON_CURVE,
    UI_DIRR_FACE_NORMAL,
    UI_DIRR_PLANE_NORMAL,
    UI_DIRR_DATUM_AXIS,
    UI_DIRR_XC,
    UI_DIRR_YC,
    UI_DIRR_ZC,
    UI_DIRR_NEG_XC,
    UI_DIRR_NEG_YC,
    UI_DIRR_NEG_ZC,
    UI_DIRR_VIEW_DIRECTION,
    UI_DIRR_ON_SURFACE,
    UI_DIRR_BY_COEFFICIENTS,
    UI_DIRR_BY_EXPRESSION,
    UI_DIRR_VIEW_HORIZONTAL,
    UI_DIRR_VIEW_VERTICAL,
    UI_DIRR_FIXED,
    UI_DIRR_CONSTRUCTED,
    UI_DIRR_VECTOR_CONSTRUCTOR
};
constexpr int UI_DIRR_NUM_MENU_OPTIONS = UI_DIRR_VECTOR_CONSTRUCTOR + 1;

enum UI_DIRR_type_t : int { UI_DIRR_TYPE_DIRECTION, UI_DIRR_TYPE_AXIS };  // what is made; an axis has a point too
// Where a frame lives: as a menu in a host's dialog, in the constructor's own dialog, or as a block of another.
enum UI_DIRR_toolkit_mode_t : int { UI_DIRR_TOOLKIT_MENU, UI_DIRR_TOOLKIT_DIALOG, UI_DIRR_TOOLKIT_BLOCK };

enum UI_DIRR_interpart_e {                              // how objects of other parts are used
    UI_DIRR_INTERPART_NONE,                             // a point on a component's face is made on that very face
    UI_DIRR_INTERPART_NON_ASSOCIATIVE,                  // on its prototype, and brought into the work part
    UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE,  // the same, and picks pass the interpart filter
    UI_DIRR_INTERPART_ASSOCIATIVE                       // picks are linked into the work part
};
enum UI_DIRR_associativity_e { UI_DIRR_ASSOCIATIVE = 1, UI_DIRR_NON_ASSOCIATIVE = 2 };  // to what other parts have
enum UI_DIRR_coord_form_e { UI_DIRR_CARTESIAN, UI_DIRR_SPHERICAL };

// Told of each direction that is made, and of a handle that is picked. The direction is then the client's.
using UI_DIRR_vector_cb_t = void (*)(void* client_data, tag_t vector);
// The kind is the object's type and subtype. 1 accepts it.
using UI_DIRR_filter_cb_t = int (*)(tag_t* object, int kind[], void* filter_data, QDUI_selection_s* selection);
// May the object be dragged, or double-clicked? 0 says no.
using UI_DIRR_gesture_filter_t = int (*)(SEL_selected_object_s* object, void* client_data, QDUI_selection_s* selection);
using UI_DIRR_handler_t = bool (*)(QDUI_selection_s* selection, void* client_data);  // false ends the selection

struct UI_DIRR_options_s {
    int reserved_a = 0;
    int selection_options = SEL_EXISTING_MASK | SEL_DESELECT;
    bool no_temp_display = false;           // a new direction is not shown
    bool use_component_part = true;         // of a picked occurrence, the prototype is used
    QDS::Math::Vector3 direction{0, 0, 1};  // only kept: what was made points along `values`
    QDS::Math::Point3 origin{};             // the base point of what was made last
    std::string prompt = "Vector";
    tag_t part = NULL_TAG;  // that gets the direction
    SO_update_option_t update_option = SO_after_modeling;
    void* client_data = nullptr;
    UI_DIRR_filter_cb_t filter_cb = nullptr;  // asked about what the constructor itself would take
    void* filter_reserved = nullptr;
    bool section_edges = false;  // can be picked
    bool reserved_b = false;
    bool keep_journalling = false;  // else nothing is recorded while a dialog of the constructor runs
    UI_DIRR_type_t type = UI_DIRR_TYPE_DIRECTION;
    bool planar_only = false;        // no method that points out of the work plane is offered
    bool launch_subdialogs = false;  // else a method that needs a dialog ends the host's event loop
    int reserved_c = 0;
    UI_DIRR_base_method_t method = UI_DIRR_INFERRED;  // to begin with, then the current one
    double angle = 0;                                 // from XC, in degrees
    int existing_csys = 0;                            // 1: an axis of a coordinate system was taken
    QDS::Math::Vector3 values{0, 0, 1};               // the current direction, in work coordinates
    int coord_form = UI_DIRR_CARTESIAN;               // in which values are typed
    int num_methods = 0;
    const UI_DIRR_base_method_t* methods = nullptr;  // the menu, in its order; none: all
    int num_excluded = 0;
    const UI_DIRR_base_method_t* excluded = nullptr;
    void* filter_data = nullptr;                  // none: the frame
    UI_POINT_options_s* point_options = nullptr;  // for points that a method needs; none: the frame's own
    bool reverse_axis = false;                    // once, for the next method that takes a work axis or the view's
    int associativity = UI_DIRR_ASSOCIATIVE;
    bool section_segments = false;                            // they and silhouettes can be picked
    tag_t first_object = NULL_TAG, second_object = NULL_TAG;  // afterwards: what it was inferred from
    int reserved_d[2] = {};
    bool inferred_mode = false;  // the selection is a client's: its last object counts, and its list stays

    // What else the user may do meanwhile. All are called with client_data.
    bool enable_drag = false;
    UI_DIRR_handler_t drag_cb = nullptr;
    UI_DIRR_gesture_filter_t drag_filter_cb = nullptr;
    bool enable_dbclick = false;
    UI_DIRR_handler_t dbclick_cb = nullptr;
    UI_DIRR_gesture_filter_t dbclick_filter_cb = nullptr;
    bool allow_display_objects = false;  // a picked handle goes to the client as it is
    std::string text_a{};
    bool no_cue = false;  // the prompt area is left alone
    bool enable_motion = false;
    UI_DIRR_handler_t gesture_cb = nullptr;  // of the pointer's moves; its answer doesn't count
    bool enable_spaceball = false;
    UI_DIRR_handler_t spaceball_cb = nullptr;
    bool (*snap_candidate_cb)(const INFER_PT_data_s* snap, void* client_data) = nullptr;  // false refuses the snap
    bool toolbar_drag = false;                                                            // for the points

    tag_t vector = NULL_TAG;  // the one that is edited; afterwards the one that was made
    bool reserved_e = false;
    bool facet_selection = false;  // faces and edges of facet bodies can be picked
    bool point_flag = false;       // for the points
    int allowAssociativeInterpart = UI_DIRR_INTERPART_NONE;
    bool reserved_f = false;
    bool extract_view = false;  // the direction is taken into the drafting view of the pick
    bool reserved_g = false;
    int reserved_h = 0;
    bool replace_lightweight = false;  // a picked lightweight solid gives way to its representation
    bool facet_modeling = false;       // facet edges can be picked
    bool reserved_i = false;
};

QDUTILSINT_EXPORT void UI_DIRR_init_module();
QDUTILSINT_EXPORT void UI_DIRR_init_options(UI_DIRR_options_s* options);  // for the work part and its coordinates
QDUTILSINT_EXPORT void UI_DIRR_init_inferred_options(UI_DIRR_options_s* options);

// ---- The constructor's own dialogs. Responses are MT_OK, MT_CANCEL and MT_BACK. ----
// NULL_TAG where the user has made none. `response` may be null.
QDUTILSINT_EXPORT tag_t UI_DIRR_construct(UI_DIRR_options_s* options, int* response);
// Sets `changed` when the direction is another object afterwards, or points elsewhere.
QDUTILSINT_EXPORT int UI_DIRR_edit_dialog(UI_DIRR_options_s* options, tag_t* vector_tag, bool* changed);
QDUTILSINT_EXPORT tag_t UI_DIRR_create(UI_DIRR_frame_s* frame, int* response);  // asks for the angle from XC

// ---- Frames. Whoever gets one frees it. Null options are the defaults. ----
// Makes that item the menu of methods, for which the host adds UI_DIRR_option_menu_cb.
QDUTILSINT_EXPORT bool UI_DIRR_add_menu(int item_index, MT_item_s* items, MT_options_s* menu_options, int num_methods,
                                        const UI_DIRR_base_method_t* methods, const char* label,
                                        const UI_DIRR_options_s* options, UI_DIRR_frame_s** frame);
QDUTILSINT_EXPORT bool UI_DIRR_add_menu(UI_DIRR_toolkit_mode_t mode, int item_index, MT_item_s* items,
                                        MT_options_s* menu_options, int num_methods,
                                        const UI_DIRR_base_method_t* methods, const char* label,
                                        const UI_DIRR_options_s* options, UI_DIRR_frame_s** frame);
QDUTILSINT_EXPORT bool UI_DIRR_init_inferred_selection(const UI_DIRR_options_s* options, UI_DIRR_frame_s** frame);
QDUTILSINT_EXPORT UI_DIRR_frame_s* UI_DIRR_new_frame(int area);
QDUTILSINT_EXPORT void UI_DIRR_free(UI_DIRR_frame_s* frame);

// ---- The menu ----
QDUTILSINT_EXPORT int UI_DIRR_option_menu_cb(DLG_cb_data_s* dialog, UI_DIRR_frame_s* frame, QDUI_value_cb_s* value);
QDUTILSINT_EXPORT const char* UI_DIRR_ask_callback_name();
// Of the methods in the options, shows only these.
QDUTILSINT_EXPORT void UI_DIRR_set_menu_options(DLG_cb_data_s* dialog, const UI_DIRR_base_method_t* methods,
                                                int num_methods, UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR_set_method(UI_DIRR_frame_s* frame, UI_DIRR_base_method_t method);
QDUTILSINT_EXPORT UI_DIRR_base_method_t UI_DIRR_ask_method(const UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT int UI_DIRR_ask_index_of_method(const UI_DIRR_frame_s* frame,
                                                  UI_DIRR_base_method_t method);  // 0 when it is not there
QDUTILSINT_EXPORT const char* UI_DIRR_ask_method_name(UI_DIRR_base_method_t method);
QDUTILSINT_EXPORT void UI_DIRR_change_type(DLG_cb_data_s* dialog, UI_DIRR_frame_s* frame, UI_DIRR_type_t type);

// ---- Picking. Activation answers false where the method needs a dialog instead. ----
QDUTILSINT_EXPORT bool UI_DIRR_activate_selection(DLG_cb_data_s* dialog, UI_DIRR_frame_s* frame, const char* prompt,
                                                  UI_DIRR_vector_cb_t vector_cb);
QDUTILSINT_EXPORT void UI_DIRR_deactivate_selection(UI_DIRR_frame_s* frame);
// In a selection of the client's, who hands on what is the constructor's to the two functions below.
QDUTILSINT_EXPORT bool UI_DIRR_activate_inferred_selection(DLG_cb_data_s* dialog, QDUI_selection_s* selection,
                                                           UI_DIRR_frame_s* frame, const char* prompt,
                                                           UI_DIRR_vector_cb_t vector_cb);
QDUTILSINT_EXPORT void UI_DIRR_deactivate_inferred_selection(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT int UI_DIRR__filter_cb(tag_t* object, int kind[], UI_DIRR_frame_s* frame,
                                         QDUI_selection_s* selection);
QDUTILSINT_EXPORT int UI_DIRR__select_cb(DLG_cb_data_s* dialog, UI_DIRR_frame_s* frame, QDUI_DIALOG_PICK_CB_s* event);
QDUTILSINT_EXPORT void UI_DIRR_unselect_picked_objects(UI_DIRR_frame_s* frame);

// ---- A frame's fields ----
QDUTILSINT_EXPORT void* UI_DIRR_ask_client_data(const UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT QDUI_selection_s* UI_DIRR_ask_frame_sel(const UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT UI_DIRR_options_s* UI_DIRR_ask_options_ptr(UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT struct UI_POINT_frame_s* UI_DIRR_ask_point_frame(const UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT tag_t UI_DIRR_ask_view_of_selection(const UI_DIRR_frame_s* frame);
QDUTILSINT_EXPORT void UI_DIRR_set_destroy_cb(UI_DIRR_frame_s* frame, void (*destroy_cb)(void* client_data));
QDUTILSINT_EXPORT void UI_DIRR_set_dialog_data(UI_DIRR_frame_s* frame, DLG_cb_data_s* dialog);
QDUTILSINT_EXPORT void UI_DIRR_set_filter_data(UI_DIRR_frame_s* frame, void* data);
QDUTILSINT_EXPORT void UI_DIRR_set_menu_index(UI_DIRR_frame_s* frame, int index);

// ---- Temporary graphics ----
// On the drawing where the view is one of its members, else in all views.
QDUTILSINT_EXPORT void UI_DIRR_display_temp_dirr(tag_t direction, tag_t view);
QDUTILSINT_EXPORT void UI_DIRR_display_temp_point(tag_t point);
QDUTILSINT_EXPORT void UI_DIRR_erase_temp_display(UI_DIRR_frame_s* frame);

// ---- Questions ----
// The kind that the face's handler gives, else the kernel's; -1 for what isn't there.
QDUTILSINT_EXPORT int UI_DIRR_get_face_type(tag_t face);
// Whether a pick at the second point hits the first, as the work view shows them. Both are in the displayed part.
QDUTILSINT_EXPORT bool UI_DIRR_pt_in_sel_ball(const QDS::Math::Point3& first, const QDS::Math::Point3& second);
QDUTILSINT_EXPORT bool UI_DIRR_HasOnCurveAlternateSolutions(UI_DIRR_frame_s* frame);  // beside the tangent
// The direction as it lies in an unexpanded member view of a drawing; in any other view, itself.
QDUTILSINT_EXPORT tag_t VECTOR_extract_view(tag_t view, SO_update_option_t update_option, tag_t direction);
