// The handles of a coordinate system that can be dragged: a manipulator, or the work coordinate system.
#pragma once

enum MANIP_handle_type_t : int {
    MANIP_HANDLE_NONE = -1,
    MANIP_HANDLE_ORIGIN = 0,
    MANIP_HANDLE_TRANSLATE_X,  // the arrows
    MANIP_HANDLE_TRANSLATE_Y,
    MANIP_HANDLE_TRANSLATE_Z,
    MANIP_HANDLE_ROTATE_X,  // the balls, each on the arc between the other two axes
    MANIP_HANDLE_ROTATE_Y,
    MANIP_HANDLE_ROTATE_Z,
    MANIP_HANDLE_AXIS_X,  // the bars
    MANIP_HANDLE_AXIS_Y,
    MANIP_HANDLE_AXIS_Z
};
constexpr int MANIP_handle_count = MANIP_HANDLE_AXIS_Z + 1;

constexpr bool MANIP_is_translation(int type) {
    return type >= MANIP_HANDLE_TRANSLATE_X && type <= MANIP_HANDLE_TRANSLATE_Z;
}
constexpr bool MANIP_is_rotation(int type) { return type >= MANIP_HANDLE_ROTATE_X && type <= MANIP_HANDLE_ROTATE_Z; }
constexpr bool MANIP_is_axis(int type) { return type >= MANIP_HANDLE_AXIS_X && type <= MANIP_HANDLE_AXIS_Z; }
constexpr int MANIP_ask_axis(int type) { return (type - MANIP_HANDLE_TRANSLATE_X) % 3; }  // 0 to 2; the origin has none
