/*
 * Turns pointer positions into distances and angles for handles being dragged, and into places on
 * curves and surfaces. The functions that take a handle and a base or axis work everything out at
 * each call. The others use a record made by a DMT_init function, kept by the caller during the
 * drag and released with DMT_free_handle_drag_data. An angular record is only read, so its angle
 * counts from the zero direction, while a linear record follows the pointer and yields the step
 * since the last call.
 */
#include "qdutilsint/handles/dmt.h"

#include <cmath>

#include "corebase/error.h"
#include "modelaid/px.h"
#include "numerix/angles.h"
#include "src/handles/dmt_private.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;
using Selection = QDUI_selection_s;
using DragData = DMT_handle_drag_data_s;

static constexpr const char* source = "dmt";
static constexpr const char* off_the_plane = "Handle does not project to origin";

static tag_t ask_view(const Selection* sel) { return DISPLAY_ask_tag_of_active_vseq(sel->gesture.vseq); }
static Point3 ask_pointer(const Selection* sel) { return UIPOS_in_view(sel->gesture.position, sel->gesture.vseq); }
static Vector3 ask_sight(const Selection* sel) { return DSS_VIEW_ask_3x3(ask_view(sel)).z; }

// ---- Distances ----
// Along the direction from the start, to where the line of sight comes nearest. `present` leads from the base to the
// handle.
static double ask_distance(const Selection* sel, const Point3& start, const Vector3& direction,
                           const Vector3& present) {
    // Roughly the cosine of five degrees. Closer than that to the line of sight, the denominator
    // below nears zero and small pointer moves would give huge distances, so the present distance
    // is returned, negative when the handle lies behind the base.
    constexpr double within_five_degrees = 0.9962;
    const Vector3 sight = ask_sight(sel), to_pointer = ask_pointer(sel) - start;
    const double slope = VEC3_dot(sight, direction);
    if (std::abs(slope) >= within_five_degrees)
        return VEC3_dot(present, direction) < 0 ? -VEC3_mag(present) : VEC3_mag(present);
    // This holds for a unit direction. With sight (0,0,1), direction (0.6,0,0.8) and to_pointer
    // (3,0,0) the slope is 0.8, and 1.8 / 0.36 gives 5: the point (3,0,4) from the start, which is
    // seen under the pointer.
    return (VEC3_dot(direction, to_pointer) - VEC3_dot(sight, to_pointer) * slope) / (1 - slope * slope);
}

static double ask_offset_distance(const Selection* sel, const DISP_OBJ_offset_point_s& handle, const Vector3& direction,
                                  const Point3& base) {
    // The base is shifted by the handle's own offset, so that the offset does not count as part of
    // the drag.
    const Point3 start =
        DISP_OBJ_ask_position_in_view({base, handle.offset_vector, handle.offset_distance}, ask_view(sel));
    return ask_distance(sel, start, direction, handle.origin - base);
}

double DMT_get_linear_offset_drag_distance(const Selection* sel, const DISP_OBJ_offset_point_s* handle,
                                           const Point3* base) {
    return ask_offset_distance(sel, *handle, handle->offset_vector, *base);
}
double DMT_get_oriented_linear_drag_distance(const Selection* sel,
                                             const DISP_OBJ_oriented_linear_point_handle_s* handle,
                                             const Point3* base) {
    return ask_distance(sel, *base, handle->direction, handle->location - *base);
}
double DMT__get_directed_offset_drag_distance(const Selection* sel, const DMT_directed_offset_point_s* handle,
                                              const Point3* base) {
    return ask_offset_distance(sel, handle->offset_point, handle->drag_direction, *base);
}

// ---- Angles ----
static DragData make_angular(Vector3 axis, const Point3& origin, Vector3 zero_direction) {
    // The vectors are copies, so the caller's stay as they are. Axis (0,0,2) and zero direction
    // (3,0,0) give the frame rows (1,0,0), (0,1,0) and (0,0,1).
    VEC3_unitize(axis);
    VEC3_unitize(zero_direction);
    return {
        .type = DragData::angular, .origin = origin, .frame{zero_direction, VEC3_cross(axis, zero_direction), axis}};
}

static constexpr const char* offset_has_length = "VEC3_mag( &handle_data->offset_vector ) > 0.0";
static bool lies_in_plane(const Vector3& arm, const char* arm_has_length, const Vector3& axis) {
    // The two checks only report; the answer comes from the comparison. Its dot product is not
    // divided by the lengths, so a longer arm or axis makes the test stricter.
    ERROR_check(VEC3_mag(axis) > 0, source, "VEC3_mag( rotation_vec ) > 0.0");
    ERROR_check(VEC3_mag(arm) > 0, source, arm_has_length);
    return std::abs(VEC3_dot(arm, axis)) <= VEC3_length_tolerance;
}

// Callers get 0 for a failure as well as for no rotation; only the log tells them apart.
static double no_angle(const char* reason) {
    ERROR_lprintf("%s\n", reason);
    return 0;
}
static double ask_angle(const Selection* sel, const Vector3& axis, const Point3& origin,
                        const Vector3& zero_direction) {
    if (VEC3_mag(zero_direction) <= VEC3_length_tolerance) return no_angle("Zero direction has no length");
    const DragData drag_data = make_angular(axis, origin, zero_direction);
    return DMT_get_simple_drag_angle(sel, &drag_data);
}

double DMT_get_angular_drag_distance(const Selection* sel, const Point3* handle, const Vector3* rotation_vector,
                                     const Point3* origin, const Vector3* zero_direction) {
    if (!lies_in_plane(*handle - *origin, "VEC3_mag( &vector ) > 0.0", *rotation_vector))
        return no_angle(off_the_plane);
    return ask_angle(sel, *rotation_vector, *origin, *zero_direction);
}
double DMT__get_angular_offset_drag_distance(const Selection* sel, const DISP_OBJ_offset_point_s* handle,
                                             const Vector3* rotation_vector, const Vector3* zero_direction) {
    if (!lies_in_plane(handle->offset_vector, offset_has_length, *rotation_vector)) return no_angle(off_the_plane);
    return ask_angle(sel, *rotation_vector, handle->origin, *zero_direction);
}

double DMT_get_simple_drag_angle(const Selection* sel, const DragData* drag_data) {
    if (!ERROR_check(drag_data, source, "drag_data != 0")) return 0;
    const Matrix3& frame = drag_data->frame;
    // The pointer is first brought onto the plane through the origin, so the arm has no part along
    // the axis.
    Vector3 arm = UIPOS_project_onto_plane(sel->gesture.position, drag_data->origin, frame, sel->gesture.vseq) -
                  drag_data->origin;
    VEC3_unitize(arm);
    // The angle runs from frame.x to the arm about frame.z, and the division turns radians into
    // degrees: pi / 2 gives 90.
    return VEC3_angle_between(frame.x, arm, frame.z) / QDS::Math::degree;
}

// ---- Records ----
static void hand_over(const DragData& made, DragData** drag_data) {
    // The caller's pointer must be null or a valid record beforehand, never uninitialized. An old
    // record is reported and replaced but not freed, and the new one is the caller's to release.
    if (*drag_data) ERROR_lprintf("Possible memory leak located\n");
    *drag_data = new DragData(made);
}

static DragData make_linear(const Selection* sel, const Vector3& direction, const Point3& handle) {
    const Matrix3& view = DSS_VIEW_ask_3x3(ask_view(sel));
    const Vector3 seen = view * direction, position = view * (handle - Point3());
    const double length = VEC3_mag(direction);
    // The ratio is the share of the direction's length that shows on the screen: (0,3,4) in an
    // unrotated view gives 3 / 5 = 0.6. A zero direction gives 0, which
    // DMT_get_linear_drag_distance treats as seen end on.
    return {.view_ratio = length > 0 ? std::hypot(seen.x, seen.y) / length : 0,
            .view_direction{seen.x, seen.y},
            .view_position{position.x, position.y}};
}

void DMT_init_linear_offset_drag_data(const Selection* sel, const DISP_OBJ_offset_point_s* handle,
                                      DragData** drag_data) {
    hand_over(make_linear(sel, handle->offset_vector, DISP_OBJ_ask_position_in_view(*handle, ask_view(sel))),
              drag_data);
}
void DMT_init_oriented_linear_drag_data(const Selection* sel, const DISP_OBJ_oriented_linear_point_handle_s* handle,
                                        DragData** drag_data) {
    hand_over(make_linear(sel, handle->direction, handle->location), drag_data);
}
void DMT_init_angular_offset_drag_data(const Selection*, const DISP_OBJ_offset_point_s* handle,
                                       const Vector3* rotation_vector, DragData** drag_data) {
    if (ERROR_ask_checking_level() > 0 && !lies_in_plane(handle->offset_vector, offset_has_length, *rotation_vector))
        ERROR_internal(source, __LINE__, "%s", off_the_plane);
    hand_over(make_angular(*rotation_vector, handle->origin, handle->offset_vector), drag_data);
}
void DMT_free_handle_drag_data(DragData* drag_data) { delete drag_data; }

double DMT_get_linear_drag_distance(const Selection* sel, DragData* drag_data) {
    constexpr double least_seen = 0.0010000001;
    if (!ERROR_check(drag_data, source, "drag_data != 0")) return 0;
    // Seen almost end on, dividing by the ratio would blow up the step, so the stored distance is
    // returned and the position stays put.
    if (drag_data->view_ratio <= least_seen) return drag_data->distance;
    const Vector3 pointer = DSS_VIEW_ask_3x3(ask_view(sel)) * (ask_pointer(sel) - Point3());
    auto& [x, y] = drag_data->view_position;
    Vector3 along{drag_data->view_direction[0], drag_data->view_direction[1], 0};
    VEC3_unitize(along);
    const double moved = VEC3_dot(pointer - Vector3{x, y, 0}, along);
    // x and y refer into the record, so the next call starts from here. With ratio 0.6, along
    // (0,1) and position (0,0), a pointer at (2,3) moves the position to (0,3) and returns 5; the
    // same pointer again returns 0.
    x += moved * along.x;
    y += moved * along.y;
    return moved / drag_data->view_ratio;
}

// ---- Places on geometry ----
void DMT_evaluate_pt_on_crv_handle_loc(const double* cursor, unsigned int vseq, tag_t curve, Point3* location) {
    const auto fail = [](const char* what, int line) {
        ERROR_raise(DMT_no_point_on_curve, source, line,
                    std::string("In ") + source + ": " + what + ": " + std::to_string(DMT_no_point_on_curve) + ".");
    };
    *location = {};
    if (!PX_ask_seen_shape(curve)) fail("Error from pxcutc on qd curve", __LINE__);
    const int view = static_cast<int>(vseq);
    // The place is the curve's point nearest to the line of sight through the pointer, whatever
    // its depth.
    const auto place = POINT_ask_closest_to_line(curve, UIPOS_in_view({cursor[0], cursor[1], cursor[2]}, view),
                                                 DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(view)).z);
    if (!place) fail("Cannot find closest point to path", __LINE__);
    *location = *place;
}

void DMT__ask_pt_on_srf_handle_loc(const Selection* sel, const POINT_surface_data_s* surface, Point3* location) {
    *location = {};
    if (!ERROR_check(sel && surface, source, "sel != 0 && srf_data != 0")) return;
    auto place = POINT_project_to_closest_on_surface(*surface, ask_pointer(sel), ask_sight(sel));
    // Tried only when the projection finds nothing. If this fails too, the location is the origin
    // and no error is raised, unlike for curves.
    if (!place) place = POINT_ask_closest_to_line(surface->face, ask_pointer(sel), ask_sight(sel));
    *location = place.value_or(Point3());
}
