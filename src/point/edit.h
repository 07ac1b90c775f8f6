// What the two files share that load a point for editing.
#pragma once
#include "src/point/common.h"
#include "src/point/create.h"

inline constexpr char POINT__edit_source[] = "ui_point_edit";

// Throws unless the parent is there to be used. One of a part that is partly loaded is loaded.
void POINT__check_parent(tag_t parent);
// The method, objects and numbers of a point of this POINT_type_e, and a point like it in `pt_tag`.
void POINT__load_method(UI_POINT_frame_s* frame, tag_t point, int type);
void POINT__load_by_handler(UI_POINT_frame_s* frame, tag_t point);
