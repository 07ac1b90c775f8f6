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
struct DISP_OBJ_object_s {
    void (*draw)(tag_t object, void* data, const DISP_OBJ_context_s& context) = nullptr;
    void (*extents)(tag_t object, void* data, DISP_OBJ_box_s* box) = nullptr;
    void* data = nullptr;
    int colour = 0;
    std::vector<tag_t> views{};  // none: all
};

int DISP_OBJ_create_owner();
void DISP_OBJ_free_owner(int owner);
// The parent is a part or another display object, and takes the object along when it goes.
tag_t DISP_OBJ_create_object(int owner, tag_t parent, const DISP_OBJ_object_s& object);
void DISP_OBJ_delete_objects(int count, const tag_t* objects);
int DISP_OBJ_ask_owner(tag_t object);
bool DISP_OBJ_ask_extents(tag_t object, DISP_OBJ_box_s* box);  // false: it has none
int DISP_OBJ_ask_colour(tag_t object);

// An object is drawn when the display is made current for the first time since it was made or updated, or since a view
// has changed.
void DISP_OBJ_update_object_geometry(tag_t object, int count = 1, bool defer = false);
void DISP_OBJ_update_all_objects();
void DISP_OBJ_make_display_current();
