// Gestures, and drags above all.
#include <cmath>
#include <utility>

#include "corebase/error.h"
#include "numerix/wcs.h"
#include "qdutilsint/handles/dmt.h"
#include "qdutilsint/handles/dmt_rnd.h"
#include "src/manipulator/manip_private.h"
#include "viewkit/dss_dvc.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/windows/uipos_grid.h"

using QDS::Math::Point3, QDS::Math::Vector3;
using Options = MANIP_options_s;
using Selection = QDUI_selection_s;

// Turns selection gestures into movements of the manipulator. MANIP__process_gesture finds the
// active manipulator and hands each gesture on; a drag runs through begin_drag, which sets the
// starting values, then drag or follow_snap for each step, and end_drag, which chooses the next
// handle. Each step changes the options and the data together, tells the client, then redraws.
// Since a callback may destroy the manipulator, the code tests for it again after telling the
// client and before it goes back to the data.
static constexpr double tolerance = VEC3_length_tolerance, full_turn = 360;

// Answers MANIP_HANDLE_NONE without a manipulator, so callers can use it as a test for existence
// too.
static int ask_current(const Options* options) {
    return MANIP__is_created(options) ? options->manip_data->current_handle_type : MANIP_HANDLE_NONE;
}
// Holding Alt suspends snapping for as long as it is down.
static bool snaps(const Selection* selection) { return GIT_ask_drag_pos_modifier(selection) != GIT_alt; }

// Turns the y coordinate over: (10, 20, 0) becomes (10, -20, 0). The last cursor is stored this
// way, and a second call gives back the original, which drag_origin relies on.
static Point3 upside_down(const Point3& cursor) { return {cursor.x, -cursor.y, cursor.z}; }
static void record_cursor(Options* options, const Point3& cursor) {
    if (ask_current(options) != MANIP_HANDLE_NONE) options->manip_data->last_cursor = upside_down(cursor);
}

namespace {
struct Deferral {  // what the client draws in a step is shown with the manipulator
    Deferral() { DISP_OBJ_defer_display_updates(true); }
    Deferral(const Deferral&) = delete;
    ~Deferral() { DISP_OBJ_defer_display_updates(false); }
};
}  // namespace

// ---- The origin ----
static Point3 ask_place(const Selection* selection, const Options* options, const Point3& cursor) {
    const int vseq = selection->gesture.vseq;
    // In a plane the snapping call is used even with Alt held, and its result is then projected.
    // Only a free origin with Alt held follows the cursor without snapping.
    const bool in_plane = options->planar || options->drags_in_plane;
    if (!in_plane && !snaps(selection)) return UIPOS_in_view(cursor, vseq);
    // A grid on display sets the directions for snapping; without one the manipulator's own axes
    // do.
    const Point3 place = UIPOS_in_view_with_snap(cursor, vseq, UIPOS_grid().shown ? wcs.axes : options->matrix);
    return in_plane ? MANIP__into_plane(options, place) : place;
}

static void move_origin(Options* options, const Point3& to) {
    // The step has to be taken before MANIP__set_origin overwrites the old origin. It is the
    // change since the last move, not since the drag began.
    options->manip_data->drag_delta = to - options->origin;
    MANIP__set_origin(options, to);
}

static void pick_position(const Selection* selection, Options* options) {
    if (options->gesture_flags & MANIP_IGNORE_POSITIONS || ask_current(options) != MANIP_HANDLE_ORIGIN) return;
    // A fixed origin stays in place, but the client is still told of the click.
    if (!options->origin_fixed) {
        move_origin(options, ask_place(selection, options, selection->gesture.start));
        MANIP_update_anim_object(options);
    }
    record_cursor(options, selection->gesture.position);
    MANIP__tell(options, MANIP_MOVED);
}

static void drag_origin(const Selection* selection, Options* options) {
    Point3 to = ask_place(selection, options, selection->gesture.position);
    // Without a handle under it, the cursor may be far from the origin, which would jump there. So
    // only the way between the last cursor and this one is added: from (2, 0, 0) to (5, 0, 0)
    // takes an origin at (1, 1, 0) to (4, 1, 0).
    if (!GIT_ask_drag_handle(selection))  // it was taken hold of somewhere else
        to = options->origin + (to - ask_place(selection, options, upside_down(options->manip_data->last_cursor)));
    move_origin(options, to);
    MANIP__tell(options, MANIP_DRAGGED);
}

// ---- Arrows ----
static double round_distance(const Selection* selection, const Options* options, int axis, double distance) {
    const double increment = options->distance_snap_increment, scale = options->arrow_scale;
    // Here the scale is applied before snapping, so the result itself lies on the increment: 1.3
    // dragged at scale 2 is 2.6, which snaps to 3 with an increment of 1 and snapping to the
    // nearest.
    if (std::abs(increment) > tolerance && snaps(selection))
        return (options->snaps_to_nearest ? TRIAD_snap_to_nearest : TRIAD_snap_distance)(scale * distance, increment);
    const DMT_RND_data_s rounding{.vector_type = DMT_RND_VEC_WCS_X + axis};
    int precision;
    const double rounded =
        DMT_RND_round_value(&rounding, DISPLAY_ask_tag_of_active_vseq(selection->gesture.vseq), distance, &precision);
    // A short drag that rounds to 0 keeps its exact length, or the arrow would not move at all.
    return scale * (rounded == 0 ? distance : rounded);
}

static void drag_arrow(const Selection* selection, Options* options, int axis) {
    MANIP_data_s* data = options->manip_data;
    const double dragged =
        DMT_get_linear_offset_drag_distance(selection, &data->anim_obj.translate_geometry[axis], &data->start_origin);
    const double offset = round_distance(selection, options, axis, dragged);
    // With an initial distance of 10, an offset of 2.5 gives 12.5, or 7.5 when negated; the origin
    // moves 2.5 along the axis either way. Both count from the start and not from the last step,
    // so rounding does not add up.
    const double distance = (options->negate_distance ? -offset : offset) + data->initial_distance;
    const Point3 origin = data->start_origin + offset * TRIAD_axis(data->anim_obj.matrix, axis);
    // When rounding leaves both the distance and the origin where they were, the client is not
    // called again.
    if (std::abs(distance - data->shown_distance) <= tolerance && VEC3_mag(origin - options->origin) <= tolerance)
        return;
    MANIP__set_origin(options, origin);
    options->distance = data->shown_distance = distance;
    // After false the manipulator is gone, and its data must not be written.
    if (MANIP__tell(options, MANIP_DRAGGED))
        data->shown_distance = options->distance;  // the client may have changed it
}

// ---- Balls ----
static bool turn(Options* options, int axis, double step) {
    MANIP_data_s* data = options->manip_data;
    data->last_angle_step = step;
    // The step is recorded even if TRIAD_turn reports that nothing was turned; the options' matrix
    // and the client are left alone in that case.
    if (!TRIAD_turn(&data->anim_obj.matrix, axis, step)) return false;
    options->matrix = data->anim_obj.matrix;
    return true;
}

// Keeps the sign and leaves one full turn as it is: 370 becomes 10, -370 becomes -10, and 360
// stays 360.
static double within_a_turn(double angle) { return std::abs(angle) > full_turn ? std::fmod(angle, full_turn) : angle; }

static double ask_step(Options* options, double delta) {
    const double increment = options->angle_snap_increment, dragged = options->manip_data->accumulated_angle;
    double& remainder = options->manip_data->angle_snap_remainder;
    if (!options->snaps_to_nearest) return TRIAD_snap_angle(delta, increment, &remainder);
    // The remainder is what the dragged angle has beyond its snapped value, and the step is the
    // change between snapped values. With an increment of 15, dragging to 20 snaps to 15,
    // remainder 5, step 15. A further 4 makes 24, which snaps to 30, remainder -6, and the step is
    // 4 + 5 + 6 = 15.
    const double former_remainder = std::exchange(remainder, dragged - TRIAD_snap_to_nearest(dragged, increment));
    return delta + former_remainder - remainder;
}

static void turn_in_steps(Options* options, int axis, double delta) {
    MANIP_data_s* data = options->manip_data;
    const double step = ask_step(options, delta);
    // Set before the client is told, so that the callback finds the new angle in the options.
    options->rotate_angle = within_a_turn(data->shown_angle + step);
    if (turn(options, axis, step) && !MANIP__tell(options, MANIP_DRAGGED)) return;
    data->shown_angle = options->rotate_angle;  // the client may have changed it
}

// What rounding leaves over is kept, or a slow drag would never turn.
static void turn_in_degrees(Options* options, int axis, double delta) {
    MANIP_data_s* data = options->manip_data;
    // With 10 shown, 0.3 left over and 0.4 dragged, the exact angle is 10.7. It rounds to 11, the
    // triad turns by 1, and -0.3 is left for the next step.
    const double exact = data->shown_angle + data->angle_snap_remainder + delta, angle = std::round(exact);
    data->angle_snap_remainder = exact - angle;
    options->rotate_angle = angle;
    if (turn(options, axis, angle - data->shown_angle) && !MANIP__tell(options, MANIP_DRAGGED)) return;
    if (options->rotate_angle == angle) data->shown_angle = within_a_turn(angle);
}

static void drag_ball(const Selection* selection, Options* options, int axis) {
    MANIP_data_s* data = options->manip_data;
    const double delta =
        TRIAD_follow_angle(selection->gesture, options->origin, data->rotation_reversed, &data->accumulated_angle);
    // Both ways use the same remainder, so pressing or releasing Alt in the middle of a drag
    // carries over what has not been turned yet.
    const bool in_steps = std::abs(options->angle_snap_increment) > tolerance && snaps(selection);
    (in_steps ? turn_in_steps : turn_in_degrees)(options, axis, delta);
}

// ---- What clients may ask about a drag ----
static void take_drag_scales(MANIP_data_s* data, int vseq) {
    double* scales = data->drag_scales;
    // Only the entries for the kind of handle being dragged are written; the others keep what they
    // held. For a ball they are degrees for each unit of window size: a width of 1200 gives 0.3.
    if (data->current_handle_type == MANIP_HANDLE_ORIGIN) {
        scales[0] = MAP_model_to_view(DISPLAY_ask_tag_of_active_vseq(vseq), wcs.origin).z;
    } else if (MANIP_is_rotation(data->current_handle_type)) {
        const DSS_DVC_window_s window = DSS_DVC_ask_window(DSS_DVC_ask_current_device());
        scales[1] = full_turn / window.width;
        scales[2] = full_turn / window.height;
    } else {
        scales[3] = scales[4] = DSS_ask_length_in_view(vseq, 1 / DSS_DVC_pixels_per_inch);
    }
}

static void take_direction_class(MANIP_data_s* data, int vseq) {
    enum { horizontal, vertical, neither };
    constexpr double along_for_balls = 0.99, along_for_arrows = 0.85;
    const int type = data->current_handle_type;
    data->drag_direction_class = neither;
    if (MANIP_is_axis(type)) return ERROR_lprintf("Unexepected handle type\n");
    const Vector3 seen =
        DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)) * TRIAD_axis(wcs.axes, MANIP_ask_axis(type));
    // A ball is turned across its axis, so an axis lying along the screen's x is classed as
    // vertical, and one along y as horizontal. For an arrow it is the other way round, as it moves
    // along its axis.
    if (MANIP_is_rotation(type)) {
        if (std::abs(seen.x) >= along_for_balls) data->drag_direction_class = vertical;
        if (std::abs(seen.y) >= along_for_balls) data->drag_direction_class = horizontal;
        return;
    }
    data->drag_axis = seen;
    // No two components of a unit vector can both reach 0.85, since their squares would add up to
    // more than 1, so the order of these two tests does not matter.
    if (std::abs(seen.x) >= along_for_arrows) data->drag_direction_class = horizontal;
    if (std::abs(seen.y) >= along_for_arrows || std::abs(seen.z) >= along_for_arrows)
        data->drag_direction_class = vertical;
}

// ---- The course of a drag ----
static bool begin_drag(Selection* selection, Options* active) {
    const tag_t handle = GIT_ask_drag_handle(selection);
    const int type = MANIP__ask_type(handle), before = ask_current(active), vseq = selection->gesture.vseq;
    // A drag that began on anything but a handle lets go of the current one, and false leaves the
    // gesture to others.
    if (type == MANIP_HANDLE_NONE) {
        MANIP_deactivate_current_handle(active);
        return false;
    }
    // The handle may belong to a different manipulator than the active one; from here on, its
    // owner's options and data count.
    Options* options = MANIP__ask_owner(active, handle);
    MANIP_data_s* data = options->manip_data;
    MANIP__end_vector_selection(options);
    MANIP__make_current(options, handle, false);
    MANIP__show_texts(options, type);
    // This was read at the top, before MANIP__make_current replaced the current handle; end_drag
    // may go back to it.
    data->handle_before_drag = before;
    data->accumulated_angle = data->angle_snap_remainder = 0;
    // Compares the axis with the view's z direction: if they point in opposite ways, the sense of
    // rotation on the screen is reversed, and drag_ball passes this on.
    if (MANIP_is_rotation(type))
        data->rotation_reversed = VEC3_dot(DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)).z,
                                           TRIAD_axis(options->matrix, MANIP_ask_axis(type))) < 0;
    // Dragging the same kind of handle again keeps the old starting point, so an arrow's distance
    // goes on from its first drag. Another kind starts afresh from the present origin.
    if (std::exchange(data->previous_handle_type, type) != type) data->start_origin = data->anim_obj.origin;
    options->selection->gesture.vseq = vseq;
    record_cursor(options, selection->gesture.start);
    take_drag_scales(data, vseq);
    // The origin handle has no axis to classify.
    if (type != MANIP_HANDLE_ORIGIN) take_direction_class(data, vseq);
    MANIP__tell(options, MANIP_DRAG_BEGUN);
    return true;
}

static void show_step(Options* options) {
    // The client has been told by now and may have destroyed the manipulator.
    if (!MANIP__is_created(options)) return;
    MANIP_update_anim_object(options);
    MANIP__place_gwif(options);
    MANIP__refresh_gwif(options);
}

static void drag(const Selection* selection, Options* options) {
    const Deferral deferral;
    const int type = ask_current(options);
    // Bars do not move, nor does a fixed origin, so those drags neither redraw nor report a step.
    const bool moves =
        type == MANIP_HANDLE_ORIGIN ? !options->origin_fixed : MANIP_is_translation(type) || MANIP_is_rotation(type);
    if (moves && type == MANIP_HANDLE_ORIGIN) drag_origin(selection, options);
    if (MANIP_is_translation(type)) drag_arrow(selection, options, MANIP_ask_axis(type));
    if (MANIP_is_rotation(type)) drag_ball(selection, options, MANIP_ask_axis(type));
    if (moves) show_step(options);
    // Comes last, because drag_origin still needs the cursor of the step before.
    record_cursor(options, selection->gesture.position);
}

static void end_drag(Options* options) {
    if (ask_current(options) == MANIP_HANDLE_NONE) return;
    MANIP__refresh_gwif(options);
    if (!MANIP__tell(options, MANIP_DRAG_ENDED)) return;
    // Read only after the client has been told and the manipulator is known to exist.
    const int before = options->manip_data->handle_before_drag;
    // The earlier handle wins if the client wants it back and there was one; otherwise
    // handle_after_drag decides, and MANIP_HANDLE_NONE there leaves no handle active.
    const int next =
        options->reactivate_previous_handle && before != MANIP_HANDLE_NONE ? before : options->handle_after_drag;
    if (next == MANIP_HANDLE_NONE) return MANIP_deactivate_current_handle(options);
    MANIP_activate_handle(options, static_cast<MANIP_handle_type_t>(next));
}

static void follow_snap(const Selection* selection, Options* options) {
    const Deferral deferral;
    const int type = ask_current(options);
    const bool dragged = selection->gesture.code != SEL_SNAPPED_POSITION;
    if (type == MANIP_HANDLE_ORIGIN && !options->origin_fixed) {
        const Point3& point = selection->gesture.snap.point;
        // The origin goes straight to the snapped point, without rounding; only a planar
        // manipulator brings it back into its plane.
        MANIP__set_origin(options, options->planar ? MANIP__into_plane(options, point) : point);
        show_step(options);
    } else if (MANIP_is_rotation(type) && dragged) {
        drag_ball(selection, options, MANIP_ask_axis(type));
        show_step(options);
    }
    // The current handle is asked for again, since drag_ball may have called a client that
    // destroyed the manipulator. A snapped drag is reported for whichever handle is current, a
    // snapped click only for the origin.
    if (dragged ? ask_current(options) != MANIP_HANDLE_NONE : type == MANIP_HANDLE_ORIGIN)
        MANIP__tell(options, dragged ? MANIP_SNAP_DRAGGED : MANIP_MOVED);
    record_cursor(options, selection->gesture.position);
}

// ---- Other gestures ----
static bool deselect(Selection* selection, Options* options) {
    SEL_list_s& objects = selection->deselected;
    for (const tag_t object : SEL_ask_tags_in_list(&objects)) {
        if (MANIP__ask_type(object) == MANIP_HANDLE_NONE) continue;
        MANIP_deactivate_current_handle(options);
        objects.remove(object);
    }
    // True if anything besides handles was deselected, so that the rest of the list is still dealt
    // with elsewhere.
    return !objects.empty();
}

// Handles caught in a selection of several objects are taken out again and lose their highlight,
// while the other objects stay selected. The current handle is let go even if none was caught.
static void drop_handles(Selection* selection, Options* options) {
    for (const tag_t object : SEL_ask_tags_in_list(&selection->selected)) {
        if (MANIP__ask_type(object) == MANIP_HANDLE_NONE) continue;
        DSS_HILT_unhighlight_object(object);
        selection->selected.remove(object);
    }
    MANIP_deactivate_current_handle(options);
}

static void point_at(Selection* selection, const Options* options, int type) {
    if (type == MANIP_HANDLE_NONE) return;
    // While a CSYS snap is active, the texts are left as they are.
    if (!options->manip_data->csys_snap_active) MANIP__show_texts(options, type);
    if (selection->gesture.code == SEL_MOTION) return;
    GIT_set_cursor_tip(selection, MANIP_is_translation(type) ? GIT_linear_tip
                                  : MANIP_is_rotation(type)  ? GIT_rotation_tip
                                  : MANIP_is_axis(type)      ? GIT_axis_tip
                                                             : GIT_point_tip);
}

// Returns false when the selection was taken by MANIP__select_last, when a handle's drag began, or
// when only handles were deselected; otherwise true, also when there is no manipulator data.
bool MANIP__process_gesture(Selection* selection, Options* any) {
    Options* options = MANIP__ask_active(any);
    if (!options->manip_data) return true;
    const bool has_moved = selection->gesture.position != selection->gesture.start;  // else a step would only round
    switch (const int code = selection->gesture.code) {
        case SEL_POSITION:
            pick_position(selection, options);
            break;
        case SEL_SELECTED:
            return !MANIP__select_last(selection, options);
        case SEL_DESELECTED:
        case SEL_DESELECTED_SEVERAL:
            return deselect(selection, options);
        case SEL_SELECTED_SEVERAL:
            drop_handles(selection, options);
            break;
        case SEL_MOTION:
            point_at(selection, options, ask_current(options));
            break;
        case SEL_OVER_OBJECT:
            point_at(selection, options, MANIP__ask_type(selection->gesture.object.tag));
            break;
        case SEL_DRAG_BEGIN:
            return !begin_drag(selection, options);
        case SEL_DRAG_MOVE:
        case SEL_DRAG_END:
            // An end at the starting point skips the last step, but end_drag still has to run, so
            // that the client hears of the end and the next handle is chosen.
            if (code == SEL_DRAG_MOVE || has_moved) drag(selection, options);
            if (code == SEL_DRAG_END) end_drag(options);
            break;
        case SEL_SNAPPED_POSITION:
        case SEL_SNAPPED_DRAG_MOVE:
        case SEL_SNAPPED_DRAG_END:
            if (code != SEL_SNAPPED_DRAG_END || has_moved) follow_snap(selection, options);
            if (code == SEL_SNAPPED_DRAG_END) end_drag(options);
            break;
        case SEL_DOUBLE_CLICK:
            // Only a double-click on the current handle flips; on another object it has no effect
            // here.
            if (GIT_ask_dbclick_tag(selection) != options->manip_data->current_handle) break;
            // The client hears of a flip only if one took place and the manipulator has survived
            // it.
            if (MANIP__flip(options) && MANIP__is_created(options)) MANIP__tell(options, MANIP_FLIPPED);
    }
    return true;
}
