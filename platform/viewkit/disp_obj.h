// Display objects: graphics that belong to a dialog and not to the model, which hides none of them. Each draws itself
// in every view whenever the display is made current.
//
//   const int owner = DISP_OBJ_create_owner();
//   const tag_t root = DISP_OBJ_create_object(owner, part, {});
//   DISP_OBJ_create_object(owner, root, {.draw = draw_ruler, .extents = box_of_ruler, .data = &ruler, .colour = 7});
//   DISP_OBJ_make_display_current();
#pragma once
#include <vector>

#include "corebase/om.h"
#include "numerix/vec3.h"

enum { DISP_OBJ_normal_pass = 0, DISP_OBJ_drawing_pass = 10 };  // the latter for what has its place on the screen
struct DISP_OBJ_context_s {
    tag_t view;
    int pass;
};
struct DISP_OBJ_box_s {
    QDS::Math::Point3 low, high;
};

enum DISP_OBJ_type_e {
    DISP_OBJ_GROUP_TYPE = 1,
    DISP_OBJ_HANDLE_TYPE = 2,
    DISP_OBJ_BAR_TYPE = 10
};                       // and the owners' own
enum DISP_OBJ_shape_e {  // the subtype of a handle
    DISP_OBJ_origin = 4,
    DISP_OBJ_ball = 5,
    DISP_OBJ_arrow = 7,  // 6, 8 and 9 look alike
    DISP_OBJ_dot = 10    // and all others
};
struct DISP_OBJ_offset_point_s {  // a place that keeps its distance from a point on the screen
    QDS::Math::Point3 origin{};
    QDS::Math::Vector3 offset_vector{};
    double offset_distance = 0;  // in inches
};

struct DISP_OBJ_object_s {
    void (*draw)(tag_t object, void* data, const DISP_OBJ_context_s& context) = nullptr;
    void (*extents)(tag_t object, void* data, DISP_OBJ_box_s* box) = nullptr;
    void* data = nullptr;
    int colour = 0;
    std::vector<tag_t> views{};  // none: all
    bool hidden = false;         // with all below it
    int type = DISP_OBJ_GROUP_TYPE, subtype = 0;
    std::string type_name{};  // what it is for, in the user's words: "Rotate about ZC"
    // Of handles and bars, which draw themselves unless they are given a method. Both belong to the owner.
    const DISP_OBJ_offset_point_s* place = nullptr;
    const QDS::Math::Vector3* direction =
        nullptr;  // of an arrow, else its offset; a ball's axis, else the line of sight
};

int DISP_OBJ_create_owner();
void DISP_OBJ_free_owner(int owner);
// The parent is a part or another display object, and takes the object along when it goes.
tag_t DISP_OBJ_create_object(int owner, tag_t parent, const DISP_OBJ_object_s& object);
void DISP_OBJ_delete_objects(int count, const tag_t* objects);
int DISP_OBJ_ask_owner(tag_t object);
bool DISP_OBJ_ask_extents(tag_t object, DISP_OBJ_box_s* box);  // false: it has none
int DISP_OBJ_ask_colour(tag_t object);
bool DISP_OBJ_is_display_object(tag_t object);
DISP_OBJ_object_s DISP_OBJ_ask_object(tag_t object);
void DISP_OBJ_set_object(tag_t object, const DISP_OBJ_object_s& as);
tag_t DISP_OBJ_ask_parent_object(tag_t object);
bool DISP_OBJ_is_shown(tag_t object, tag_t view);

// ---- Handles: what the user can take hold of. They are called by shape and order of creation, "arrow 2". ----
bool DISP_OBJ_is_handle(tag_t object);                                           // bars too
std::vector<tag_t> DISP_OBJ_ask_handles();                                       // the oldest first, hidden ones too
QDS::Math::Point3 DISP_OBJ_ask_location_for_handle(tag_t handle, tag_t view);    // where it is drawn
QDS::Math::Vector3 DISP_OBJ_ask_direction_for_handle(tag_t handle, tag_t view);  // of length 1, or 0 without any
bool DISP_OBJ_is_ball(tag_t handle);

// An object is drawn when the display is made current for the first time since it was made or updated, or since a view
// has changed.
void DISP_OBJ_update_object_geometry(tag_t object, int count = 1, bool defer = false);
void DISP_OBJ_update_all_objects();
void DISP_OBJ_make_display_current();
