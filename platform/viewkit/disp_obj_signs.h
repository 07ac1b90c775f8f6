// Display objects that mark something: flat handles, and bitmaps as points or handles. Here a bitmap is a box with its
// name. Their own_data is a DISP_OBJ_sign_s.
#pragma once
#include "numerix/mtx3.h"
#include "viewkit/disp_obj_pipes.h"

enum DISP_OBJ_sign_type_e {
    DISP_OBJ_POINT_TYPE = 3,
    DISP_OBJ_LINEAR_PIPE_TYPE = 13,  // its data is a DISP_OBJ_linear_pipe_s
    DISP_OBJ_ANGULAR_PIPE_TYPE = 15  // a DISP_OBJ_angular_pipe_s, whose radius is in inches on the screen
};
enum DISP_OBJ_flat_handle_e {  // the subtype of a handle; each second one keeps off by the offset
    DISP_OBJ_flat_square = 12,
    DISP_OBJ_flat_offset_square = 13,
    DISP_OBJ_flat_arc = 14,
    DISP_OBJ_flat_offset_arc = 15,
    DISP_OBJ_flat_bar = 16,
    DISP_OBJ_flat_offset_bar = 17
};
enum DISP_OBJ_bitmap_e {  // the subtype of a point
    DISP_OBJ_POINT_BITMAP_SUBTYPE = 4,
    DISP_OBJ_POINT_OFFSET_BITMAP_SUBTYPE = 5,
    DISP_OBJ_POINT_ORIENTED_BITMAP_SUBTYPE = 6,  // lies in the axes, else in the screen
    DISP_OBJ_POINT_ORIENTED_OFFSET_BITMAP_SUBTYPE = 7,
    // Or of a handle.
    DISP_OBJ_HANDLE_BITMAP_SUBTYPE = 18,
    DISP_OBJ_HANDLE_OFFSET_BITMAP_SUBTYPE = 19,
    DISP_OBJ_HANDLE_ORIENTED_BITMAP_SUBTYPE = 20,
    DISP_OBJ_HANDLE_ORIENTED_OFFSET_BITMAP_SUBTYPE = 21
};

struct DISP_OBJ_sign_s {
    DISP_OBJ_offset_point_s place{};
    QDS::Math::Matrix3 axes{};
    std::string bitmap{};
};
