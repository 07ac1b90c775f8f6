// Display objects: graphics that belong to a dialog and not to the model, which hides none of them. Each draws itself
// in every view whenever the display is made current. Undo leaves them alone.
//
//   const int owner = DISP_OBJ_create_owner();
//   const tag_t root = DISP_OBJ_create_object(owner, part, {});
//   DISP_OBJ_create_object(owner, root, {.methods{.draw = draw_ruler}, .data = &ruler, .colour = 7});
//   DISP_OBJ_create_object(owner, root, {.type = DISP_OBJ_HANDLE_TYPE, .subtype = DISP_OBJ_arrow, .place = &place});
//   DISP_OBJ_make_display_current();
#pragma once
#include <memory>
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "viewkit/dss_style.h"

// ---- Types, and the geometry that they stand on ----
enum DISP_OBJ_type_e {  // others are their owners' own
    DISP_OBJ_GROUP_TYPE = 1,
    DISP_OBJ_HANDLE_TYPE = 2,
    DISP_OBJ_LINE_TYPE = 4,  // its data is a DISP_OBJ_line_s
    DISP_OBJ_BAR_TYPE = 10,
    DISP_OBJ_CSYS_TYPE = 21,  // these two are drawn by whoever registers their methods
    DISP_OBJ_LABELLED_CSYS_TYPE = 25
};
enum DISP_OBJ_shape_e {  // the subtype of a handle
    DISP_OBJ_origin = 4,
    DISP_OBJ_ball = 5,
    DISP_OBJ_arrow = 7,  // 6, 8 and 9 look alike
    DISP_OBJ_dot = 10,   // all other numbers look like it
    DISP_OBJ_cube = 12
};
enum DISP_OBJ_bar_e {         // the subtype of a bar
    DISP_OBJ_plain_bar = 0,   // leads from its place's origin to the place
    DISP_OBJ_offset_bar = 1,  // its data is a DISP_OBJ_offset_bar_s
    DISP_OBJ_pointed_bar = 2,
    DISP_OBJ_pointed_offset_bar = 3
};
enum DISP_OBJ_size_e { DISP_OBJ_medium = 0, DISP_OBJ_small = 2, DISP_OBJ_large = 3 };

struct DISP_OBJ_offset_point_s {  // a place that keeps its distance from a point on the screen
    QDS::Math::Point3 origin{};
    QDS::Math::Vector3 offset_vector{};
    double offset_distance = 0;  // in inches
};
QDS::Math::Point3 DISP_OBJ_ask_position_in_view(const DISP_OBJ_offset_point_s& place, tag_t view);
struct DISP_OBJ_oriented_linear_point_handle_s {
    QDS::Math::Point3 location{};
    QDS::Math::Vector3 direction{};
};
struct DISP_OBJ_offset_bar_s {
    DISP_OBJ_offset_point_s start{};
    QDS::Math::Vector3 direction{};
    double length = 0;  // in inches
};
struct DISP_OBJ_line_s {
    QDS::Math::Point3 from{}, to{};
};

// ---- Methods ----
enum { DISP_OBJ_normal_pass = 0, DISP_OBJ_drawing_pass = 10 };  // the latter for what has its place on the screen
enum DISP_OBJ_draw_mode_e { DISP_OBJ_usual_mode = 0, DISP_OBJ_highlighted_mode = 1, DISP_OBJ_vivid_mode = 2 };
struct DISP_OBJ_context_s {
    tag_t view;
    int pass = DISP_OBJ_normal_pass;
    DSS_style_s style{};  // the object's
    int mode = DISP_OBJ_usual_mode;
};
struct DISP_OBJ_box_s {
    QDS::Math::Point3 low, high;
};
// These three are in viewkit/disp_obj_pipes.h.
struct DISP_OBJ_fit_s;
struct DISP_OBJ_pick_s;
struct DISP_OBJ_region_s;
struct DISP_OBJ_object_s;

// Any may be null. `data` is the object's geometry; false says that there is nothing to draw, to measure or to hit.
struct DISP_OBJ_object_methods_s {
    void (*add_screen_points_to_fit)(tag_t object, void* data, DISP_OBJ_fit_s* fit) = nullptr;
    bool (*ask_bounding_box)(tag_t object, void* data, tag_t view, DISP_OBJ_box_s* box) = nullptr;
    int (*ask_default_attributes)(tag_t object, DISP_OBJ_object_s* as) = nullptr;  // answers their mask
    const char* (*ask_type_name)(tag_t object) = nullptr;
    bool (*ask_distance_squared)(tag_t object, void* data, DISP_OBJ_pick_s* pick) = nullptr;
    bool (*draw)(tag_t object, void* data, const DISP_OBJ_context_s& context) = nullptr;
    bool (*test_selection_region)(tag_t object, void* data, const DISP_OBJ_region_s& region) = nullptr;
    // For geometry that is made when it is needed, in place of the object's data.
    void* (*ask_geometry_data)(tag_t object) = nullptr;
    void (*release_geometry_data)(tag_t object, void* data) = nullptr;
};
using DISP_OBJ_methods_fn_t = void (*)(int type, int subtype, DISP_OBJ_object_methods_s* methods);
void DISP_OBJ_register_default_methods(int type, DISP_OBJ_methods_fn_t fill);
DISP_OBJ_object_methods_s DISP_OBJ_ask_default_methods(int type, int subtype);
DISP_OBJ_object_methods_s DISP_OBJ_ask_object_methods(tag_t object);
void DISP_OBJ_set_object_methods(tag_t object, const DISP_OBJ_object_methods_s& methods);

// ---- Attributes ----
struct DISP_OBJ_views_of_interest_s {  // those that show an object
    enum Kind { all_views = 0, one_view = 1, filtered_views = 0x20 } kind = all_views;
    tag_t view = NULL_TAG;
    bool (*filter)(tag_t view) = nullptr;
};

// What it points to belongs to the owner, and lives as long as the object.
struct DISP_OBJ_object_s {
    DISP_OBJ_object_methods_s methods{};  // at creation, those of its type stand in for the null ones
    void* data = nullptr;                 // the geometry that its methods get; without any, they get its place
    std::shared_ptr<void> own_data{};     // in place of that: geometry that goes with the object
    void* appl_data = nullptr;            // by which the owner knows it
    int colour = 0, font = DSS_solid, width = 0;
    int size = DISP_OBJ_medium;
    DISP_OBJ_views_of_interest_s views{};
    bool hidden = false;     // with all below it, as for the views
    bool selectable = true;  // of handles and bars
    int type = DISP_OBJ_GROUP_TYPE, subtype = 0;
    std::string type_name{};  // what it is for, in the user's words: "Rotate about ZC"; a method goes before it

    // A handle stands at its place, or else at its location.
    const DISP_OBJ_offset_point_s* place = nullptr;
    const QDS::Math::Point3* location = nullptr;
    const QDS::Math::Vector3* direction =
        nullptr;  // an arrow's, else its offset; a ball's axis, else the line of sight

    int override_colour = 0;  // goes before the colour
    // Kept for displays that can hide, cut or bleach a display object; ours does none of that.
    bool overlay = false;  // it is painted over all others
    bool on_top = false, show_through = false, exempt_from_sectioning = false, exempt_from_monochrome = false;
};
enum DISP_OBJ_attribute_e {  // the bits of a mask
    DISP_OBJ_size_attr = 0x10,
    DISP_OBJ_colour_attr = 0x20,
    DISP_OBJ_font_attr = 0x40,
    DISP_OBJ_width_attr = 0x80,
    DISP_OBJ_hidden_attr = 0x200,
    DISP_OBJ_selectable_attr = 0x400,
    DISP_OBJ_views_attr = 0x8000,
    DISP_OBJ_appl_data_attr = 0x80000,
    DISP_OBJ_on_top_attr = 0x100000
};

// ---- Objects. What is none has no attributes but the default ones, and takes no change. ----
int DISP_OBJ_create_owner();          // numbers below 1000 are their users' own, as for types
void DISP_OBJ_free_owner(int owner);  // only the number, which the next one may get: delete its objects before
int DISP_OBJ_allocate_type();
void DISP_OBJ_free_type(int type);

// The parent is a part, an object of one or another display object, and takes the object along when it goes.
tag_t DISP_OBJ_create_object(int owner, tag_t parent, const DISP_OBJ_object_s& object);
void DISP_OBJ_delete_objects(int count, const tag_t* objects);
std::vector<tag_t> DISP_OBJ_ask_objects();                           // the oldest first
void DISP_OBJ_delete_all_objects(int owner, tag_t part = NULL_TAG);  // the owner's: in this part, or in all

bool DISP_OBJ_is_display_object(tag_t object);
int DISP_OBJ_ask_owner(tag_t object);  // -1 for what is none
tag_t DISP_OBJ_ask_parent_object(tag_t object);
const DISP_OBJ_object_s& DISP_OBJ_ask_object(tag_t object);
inline int DISP_OBJ_ask_type(tag_t object) { return DISP_OBJ_ask_object(object).type; }
inline void* DISP_OBJ_ask_appl_data(tag_t object) { return DISP_OBJ_ask_object(object).appl_data; }
int DISP_OBJ_ask_colour(tag_t object);  // that it is drawn in
std::string DISP_OBJ_ask_type_name(tag_t object);
bool DISP_OBJ_ask_extents(tag_t object, DISP_OBJ_box_s* box);  // as the work view shows it; false: it has none
bool DISP_OBJ_is_shown(tag_t object, tag_t view);

void DISP_OBJ_set_object(tag_t object, const DISP_OBJ_object_s& as);
void DISP_OBJ_set_object_attr(tag_t object, int mask, const DISP_OBJ_object_s& from);  // only those of the mask
void DSS_OCL_set_override_color(tag_t object, int colour);
void DSS_ATTR_set_show_through(const tag_t* objects, int count, bool on);
void DSS_ATTR_set_overlay(const tag_t* objects, int count, bool on);

// ---- Handles and bars: what the user can take hold of. They are called by shape and order of creation, "arrow 2".
// ----
bool DISP_OBJ_is_handle(tag_t object);  // a bar is none
bool DISP_OBJ_is_ball(tag_t handle);
std::vector<tag_t> DISP_OBJ_ask_handles();  // selectable ones and bars, the oldest first, hidden ones too
QDS::Math::Point3 DISP_OBJ_ask_location_for_handle(tag_t handle, tag_t view);    // where it is drawn; a bar's end
QDS::Math::Vector3 DISP_OBJ_ask_direction_for_handle(tag_t handle, tag_t view);  // of length 1, or 0 without any
double DISP_OBJ_GetHandleSizeInInches(int size);                                 // across
double DISP_OBJ_GetLinearHandleLengthInInches(int size);
constexpr bool DISP_OBJ_is_linear_shape(int subtype) {
    constexpr int first = 6, last = 9;
    return subtype >= first && subtype <= last;
}

struct DISPLAY_handle_settings_s {  // of the session
    int colour, preselection_colour;
    bool hints = true;                 // arrows beside the handle under the pointer tell how it can be dragged
    bool render_order_states = false;  // the views see to what lies on top
};
DISPLAY_handle_settings_s& DISPLAY_handle_settings();
inline int DISPLAY_ask_handle_color() { return DISPLAY_handle_settings().colour; }

// ---- Drawing ----
// An object is drawn when the display is made current for the first time since it was made or updated, or since a view
// has changed.
void DISP_OBJ_update_object_geometry(tag_t object);  // with all below it
void DISP_OBJ_update_all_objects();
void DISP_OBJ_make_display_current();             // unless updates are deferred
void DISP_OBJ_defer_display_updates(bool defer);  // a picture ends that, too
