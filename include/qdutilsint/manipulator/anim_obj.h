// The display objects that show a curve or a surface while it is edited.
//
//   DISP_OBJ_create_object(owner, part, {.appl_data = &animation, .type = ANIM_OBJ_SURFACE_TYPE});
#pragma once
#include "qdutilsint/export.h"
#include "shapeops/anim_obj.h"
#include "viewkit/disp_obj.h"

enum { ANIM_OBJ_CURVE_TYPE = 22, ANIM_OBJ_SURFACE_TYPE = 23 };  // their application data is an ANIM_OBJ_animation
// What a shaded surface is painted with: the `shape` of its primitives.
enum ANIM_OBJ_mesh_kind_e { ANIM_OBJ_shaded = 1, ANIM_OBJ_textured = 6, ANIM_OBJ_studio = 7, ANIM_OBJ_analysed = 8 };

// For any other type, the methods stay as they are.
QDUTILSINT_EXPORT void ANIM_OBJ_ask_default_disp_obj_methods(int type, int subtype, DISP_OBJ_object_methods_s* methods);
QDUTILSINT_EXPORT int ANIM_OBJ_grid_line_number(int grid_type);
