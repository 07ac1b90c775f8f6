/*
 * Turns drags into steps and rotations of a coordinate system, and finds places for the input
 * fields beside its handles. A drag is measured from its start, while the caller keeps the running
 * angle and the unused remainder between calls and has to reset them for a new drag. Rotations
 * change the caller's matrix about axes given in its own coordinates. Fields are placed in the
 * work view and given back as a model point with an offset in pixels.
 */
#include "src/handles/triad.h"

#include <algorithm>
#include <cmath>

#include "numerix/angles.h"
#include "numerix/rotation.h"
#include "viewkit/dss_octr.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::degree, QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;

static constexpr double tolerance = VEC3_length_tolerance, full_turn = 360;

// ---- Steps ----
static constexpr double near_enough = 0.8;

// A fifth of a step is added before rounding down: with steps of 10, 17 gives 10 and 19 gives 20.
// The increment must not be 0.
double TRIAD_snap_distance(double distance, double increment) {
    const double step = std::abs(increment), reach = std::abs(distance) + (1 - near_enough) * step;
    const double snapped = reach - std::fmod(reach, step);
    return distance < 0 && snapped > 0 ? -snapped : snapped;
}

double TRIAD_snap_angle(double delta, double increment, double* remainder) {
    const double step = std::abs(increment), angle = *remainder + delta;
    *remainder = std::fmod(angle, step);
    double steps = std::round((angle - *remainder) / step);
    // With steps of 10, a turn of 7 gives 0 and keeps 7; 2 more make 9, which gives 10 and keeps
    // 0, not -1.
    if (std::abs(*remainder) > near_enough * step) {
        steps += angle < 0 ? -1 : 1;
        *remainder = 0;
    }
    return steps * step;
}

double TRIAD_snap_to_nearest(double value, double increment) {
    const double step = std::abs(increment);
    return std::round(value / step) * step;
}

// ---- Turning ----
double TRIAD_follow_angle(const SEL_gesture_s& drag, const Point3& origin, bool reversed, double* accumulated) {
    const Point3 centre = MAP_abs_to_vdc(drag.vseq, origin);
    const auto arm = [&](const Point3& pointer) { return Vector3{pointer.x - centre.x, pointer.y - centre.y, 0}; };
    const double angle = VEC3_angle_between(arm(drag.start), arm(drag.position), {0, 0, 1}) / degree;
    // The shortest way is taken, so the count runs on past a full turn: from 350 to a pointer at
    // 10 the delta is 20 and the sum 370. A move of more than half a turn between calls counts as
    // one the other way.
    const double delta = std::remainder((reversed ? -angle : angle) - *accumulated, full_turn);
    *accumulated += delta;
    return delta;
}

static void turn(Matrix3* matrix, const Vector3& own_axis, double radians) {
    *matrix = MTX3_multiply(*matrix, MTX3_rot_about_axis(own_axis, -radians));
}

bool TRIAD_turn(Matrix3* matrix, int axis, double angle) {
    // Whole turns drop out, so 360 changes nothing and 270 turns by -90.
    const double radians = std::remainder(angle, full_turn) * degree;
    if (std::abs(radians) <= tolerance) return false;
    turn(matrix, TRIAD_axis({}, axis), radians);
    return true;
}

bool TRIAD_align(Matrix3* matrix, int axis, Vector3 direction) {
    if (!VEC3_unitize(direction)) return false;
    // Copied, because TRIAD_axis answers with a reference into a temporary matrix that ends with
    // this statement.
    const Vector3 from = TRIAD_axis({}, axis), to = *matrix * direction;
    if (VEC3_mag(to - from) <= tolerance) return false;
    Vector3 pivot = VEC3_cross(from, to);
    // Opposite directions have no cross product, so the half turn goes about the next axis, which
    // is at right angles to this one.
    if (!VEC3_unitize(pivot)) pivot = TRIAD_axis({}, (axis + 1) % 3);
    turn(matrix, pivot, VEC3_angle_between(from, to, pivot));
    return true;
}

// ---- Fields ----
static constexpr int line_height = 16;

MT_gwif_position_s TRIAD_field_place_s::position() const {
    MT_gwif_position_s position;
    MT_gwif_init_pos_for_absolute(&position, anchor, NULL_TAG, offset[0], -offset[1]);
    position.hangs = true;
    return position;
}

static Point3 see(const Point3& point) { return MAP_model_to_view(DSS_VIEW_ask_work_view(), point); }
static Point3 see_tip(const DISP_OBJ_offset_point_s& handle) {
    return see(DISP_OBJ_ask_position_in_view(handle, DSS_VIEW_ask_work_view()));
}
static double inches(double length) { return DSS_ask_length_in_view(DSS_VIEW_ask_work_vseq(), length); }

static TRIAD_field_place_s keep_in_view(const Point3& wanted, const Point3& fallback, int right, int down) {
    constexpr int well_above = -45, well_below = 30;
    const tag_t view = DSS_VIEW_ask_work_view();
    const Point3 anchor = MAP_view_to_model(view, wanted);
    if (DSS_OCTR_is_point_in_view_frustum(view, anchor)) return {anchor, {right, down}};
    // An offset of 0 means that the field hung below its anchor, so it goes below the fallback
    // too, otherwise above it.
    return {MAP_view_to_model(view, fallback), {right, down ? well_above : well_below}};
}

TRIAD_field_place_s TRIAD_place_field(const DISP_OBJ_offset_point_s& handle, bool rotates) {
    constexpr double reach = 1.5;
    constexpr int right_of_arrow = 10, left_of_arrow = -60, right_of_ball = 0, left_of_ball = -40;
    const Point3 base = see(handle.origin), tip = see_tip(handle);
    Vector3 outwards = DSS_VIEW_ask_3x3(DSS_VIEW_ask_work_view()) * handle.offset_vector;
    outwards.z = 0;
    // A handle seen from its end has no direction on the screen, so its field goes to the right.
    if (!VEC3_unitize(outwards)) outwards = {1, 0, 0};
    const Vector3 away = inches(reach) * outwards;
    const int right =
        away.x > tolerance ? (rotates ? right_of_ball : right_of_arrow) : (rotates ? left_of_ball : left_of_arrow);
    return keep_in_view({base.x + away.x, base.y + away.y, tip.z}, tip, right, away.y > tolerance ? -line_height : 0);
}

TRIAD_field_place_s TRIAD_place_origin_field(const DISP_OBJ_offset_point_s arrows[3]) {
    const double gap = inches(0.13);
    Point3 place = see(arrows[0].origin) + Vector3{gap, -gap, 0};
    const Point3 x = see_tip(arrows[0]), y = see_tip(arrows[1]), z = see_tip(arrows[2]);
    const double to_the_right = std::max({x.x, y.x, z.x}) + gap - place.x;
    const double downwards = place.y - (std::min({x.y, y.y, z.y}) - gap);
    // If either is not positive, the field is already clear of the tips. Otherwise the shorter way
    // out is taken: 1 to the right or 0.5 down moves it down.
    if (to_the_right > 0 && downwards > 0)
        place = place + (to_the_right <= downwards ? Vector3{to_the_right, 0, 0} : Vector3{0, -downwards, 0});
    return keep_in_view(place, place, 0, 0);
}
