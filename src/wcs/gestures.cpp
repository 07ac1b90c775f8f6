// What the pointer does to the handles, and through them to the system.
#include <cmath>
#include <utility>

#include "qdutilsint/handles/dmt.h"
#include "qdutilsint/handles/dmt_rnd.h"
#include "src/wcs/wcsdyn.h"
#include "widgetry/gestures/git_handles.h"
#include "widgetry/gestures/git_snap.h"
#include "widgetry/windows/uipos_grid.h"

namespace QDS::WcsDyn {

using Math::Matrix3, Math::Point3;

// ---- Changing the system ----
void place_origin(const Point3& point) { WCS_set_origin_and_orientation(point, wcs.axes); }

void translate_to(double distance) {
    // Measured from the start of the handle's use, so repeated moves do not add up rounding
    // errors: from an origin at 10 along the axis, 5 gives 15 and a later 8 gives 18.
    const WCS_s& start = dynui.start;
    WCS_set_origin_and_orientation(start.origin + distance * TRIAD_axis(start.axes, current_axis()), start.axes);
    dynui.distance = distance;
}

static void turn(const WCS_s& from, int axis, double angle) {
    Matrix3 axes = from.axes;
    TRIAD_turn(&axes, axis, angle);
    WCS_set_origin_and_orientation(from.origin, axes);
}

void rotate_to(double angle) {
    turn(dynui.start, current_axis(), angle);
    dynui.angle = angle;
}

void restart_along_new_axis() {
    update_display();
    dynui.distance = 0;
    dynui.start = wcs;
    show_value();
}

bool flip_axis() {
    constexpr double half_turn = 180;
    if (!can_align()) return false;
    mark_before_change();
    // Half a turn about another axis reverses the current one and keeps the triad's handedness:
    // for axis 0 the turn is about axis 2, so axes 0 and 1 change sign and 2 stays.
    turn(wcs, (current_axis() + 2) % 3, half_turn);
    restart_along_new_axis();
    return true;
}

// ---- The current handle ----
static void set_up_selection() {
    // The origin can also be put at a position, so it alone takes position and snap gestures.
    constexpr int for_all = GIT_GCB_SINGLE_SELECTION | GIT_GCB_DBCLICK | GIT_GCB_PRESEL_NOTIFY | GIT_GCB_HANDLE_DRAG;
    constexpr int for_origin = GIT_GCB_SINGLE_POSITION | GIT_GCB_DRAG_PRESEL_NOTIFY | GIT_GCB_SNAP | GIT_GCB_DRAG_SNAP;
    const bool is_origin = dynui.current == MANIP_HANDLE_ORIGIN;
    GIT_set_gesture_mask(&dynui.sel, is_origin ? for_all | for_origin : for_all);
    GIT_set_snap_toolbar(&dynui.sel, is_origin);
    dynui.sel.selected = {SEL_make_selected_object(current_handle())};
}

static void show_current(bool reset) {
    trace(selection_flag, "show_current, handle type = %d, reset = %d\n", dynui.current, reset);
    // Without a reset, as when the current handle is dragged again, distance, angle and start
    // carry on: an arrow left at 5 goes on from 5.
    if (reset) {
        dynui.distance = dynui.angle = 0;
        dynui.start = wcs;
    }
    dynui.drag = {};
    show_status(dynui.current);
    set_up_selection();
    manage_fields();
    highlight_current(false);
}

void select_current(bool reset) {
    show_current(reset);
    activate_vector_selection();
}

void pick_handle(MANIP_handle_type_t type) {
    deactivate_vector_selection();
    open_step();
    dynui.current = type;
    select_current(true);
}

// ---- Positions ----
static Point3 ask_place(const SEL_gesture_s& gesture) {
    // A snapped point wins; otherwise Alt gives the free position under the pointer, and without
    // Alt the position is snapped with the help of the system's axes.
    if (gesture.snap.type) return gesture.snap.point;
    return gesture.modifier == GIT_alt ? UIPOS_in_view(gesture.position, gesture.vseq)
                                       : UIPOS_in_view_with_snap(gesture.position, gesture.vseq, wcs.axes);
}

static void click(const SEL_gesture_s& gesture) {
    mark_before_change();
    if (dynui.current != MANIP_HANDLE_ORIGIN) return;
    place_origin(ask_place(gesture));
    update_display();
}

// ---- Drags ----
bool can_drag(tag_t object) { return is_own(object) && DISP_OBJ_is_handle(object); }

static void begin_drag(const QDUI_selection_s* selection) {
    // Copied, as the view number is still read after deactivate_vector_selection, and the
    // selection may be the one that ends there.
    const SEL_gesture_s gesture = selection->gesture;
    const MANIP_handle_type_t type = type_of(GIT_ask_drag_handle(selection));
    if (type == MANIP_HANDLE_NONE) return;
    deactivate_vector_selection();  // the rest of the drag goes to the mode's own
    open_step();
    const bool is_another = type != dynui.current;
    dynui.current = type;
    show_current(is_another);

    const Math::Vector3& sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(gesture.vseq)).z;
    // Set after show_current, which clears the drag.
    dynui.drag.active = true;
    // A rotation axis pointing against the view's z appears to turn the other way: axis (0, 0, -1)
    // with z (0, 0, 1) gives -1, so the angle is followed in reverse.
    dynui.drag.reversed = MANIP_is_rotation(type) && VEC3_dot(TRIAD_axis(wcs.axes, current_axis()), sight) < 0;
}

static double round_distance(double distance, int vseq) {
    const DMT_RND_data_s rounding{.vector_type = DMT_RND_VEC_WCS_X + current_axis()};
    int precision = 0;
    return DMT_RND_round_value(&rounding, DISPLAY_ask_tag_of_active_vseq(vseq), distance, &precision);
}

static void drag_arrow(const QDUI_selection_s* selection) {
    // This is the whole offset from the start, not a step since the last move, so once snapped or
    // rounded it can go straight to translate_to.
    const double dragged =
        DMT_get_linear_offset_drag_distance(selection, &dynui.display.places[dynui.current], &dynui.start.origin);
    const bool snaps = selection->gesture.modifier != GIT_alt && dynui.snap_distance > tolerance;
    const double distance =
        snaps ? TRIAD_snap_distance(dragged, dynui.snap_distance) : round_distance(dragged, selection->gesture.vseq);
    if (std::abs(distance - dynui.distance) > tolerance) translate_to(distance);
}

// What the rounding leaves is carried along, or a slow pointer would never turn anything.
static double step_to_whole_degree(double delta) {
    // At angle 10, a step of 0.4 makes 10.4: whole is 10, 0.4 is kept and nothing turns. Another
    // 0.4 makes 10.8: whole is 11, -0.2 is kept and 1 is returned.
    const double total = dynui.angle + dynui.drag.remainder + delta, whole = std::round(total);
    dynui.drag.remainder = total - whole;
    return whole - dynui.angle;
}

static void drag_ball(const SEL_gesture_s& gesture) {
    constexpr double full_turn = 360;
    Drag& drag = dynui.drag;
    // Unlike an arrow, a ball gives steps: delta is added to the angle so far. drag.angle and
    // drag.remainder carry over from one move to the next, so they must not be cleared during a
    // drag.
    const double delta = TRIAD_follow_angle(gesture, wcs.origin, drag.reversed, &drag.angle);
    const bool snaps = gesture.modifier != GIT_alt && dynui.snap_angle > tolerance;
    const double angle = dynui.angle + (snaps ? TRIAD_snap_angle(delta, dynui.snap_angle, &drag.remainder)
                                              : step_to_whole_degree(delta));
    // Keeps the angle within one turn either way: 365 becomes 5 and -370 becomes -10, while 360
    // stays.
    rotate_to(std::abs(angle) > full_turn ? std::fmod(angle, full_turn) : angle);
}

static void follow_drag(const QDUI_selection_s* selection) {
    const SEL_gesture_s& gesture = selection->gesture;
    if (!dynui.drag.active) return;  // an undo or a new run has come in between
    dynui.drag.has_moved = true;
    if (dynui.current == MANIP_HANDLE_ORIGIN)
        place_origin(ask_place(gesture));
    else if (MANIP_is_translation(dynui.current))
        drag_arrow(selection);
    else
        drag_ball(gesture);
    trace(drag_flag, "follow_drag, distance = %g, angle = %g\n", dynui.distance, dynui.angle);
    update_display();
    show_value();
}

static void end_drag(const QDUI_selection_s* selection) {
    if (!dynui.drag.active) return;
    // A release away from the press is one more move, while a release where the press was adds
    // none.
    if (selection->gesture.position != selection->gesture.start) follow_drag(selection);
    // The drag is cleared before complete_drag runs, so nothing called from there finds it active.
    if (std::exchange(dynui.drag, {}).has_moved) complete_drag();
    activate_vector_selection();
}

// ---- The selection ----
void process_gesture(QDUI_selection_s* selection) {
    const SEL_gesture_s& gesture = selection->gesture;
    const MANIP_handle_type_t type = type_of(gesture.object.tag);
    trace(selection_flag, "process_gesture, gesture = %d\n", gesture.code);
    switch (gesture.code) {
        case SEL_POSITION:
        case SEL_SNAPPED_POSITION:
            return click(gesture);
        case SEL_SELECTED:
            return pick_handle(type);
        case SEL_MOTION:
            return show_status(dynui.current);
        case SEL_OVER_OBJECT:
        case SEL_OVER_SELECTED:
            if (type == MANIP_HANDLE_NONE) return;
            show_status(type);
            return show_hint(selection);
        case SEL_DRAG_BEGIN:
            return begin_drag(selection);
        case SEL_DRAG_MOVE:
        case SEL_SNAPPED_DRAG_MOVE:
            return follow_drag(selection);
        case SEL_DRAG_END:
        case SEL_SNAPPED_DRAG_END:
            return end_drag(selection);
        case SEL_DOUBLE_CLICK:
            // Just the current handle flips, and flip_axis itself refuses one that cannot be
            // aligned.
            if (type == dynui.current) flip_axis();
    }
}

void init_selection() {
    QDUI_selection_s& sel = dynui.sel;
    GIT_init_context(&sel, &dynui);
    sel.debug_name = "WCS";
    sel.objects = SEL_SELECT_DISPLAY_OBJECTS_ONLY;
    sel.drag_modifiers = GIT_alt;
    GIT_add_snap_tb_methods(&sel, INFER_PT_grid_points);
    GIT_add_snap_types(&sel, INFER_PT_grid);
    sel.snap_client.button = [](QDUI_selection_s*) { run_point_constructor(); };
    sel.callback = [](DLG_cb_data_s*, QDUI_DIALOG_PICK_CB_s* pick) { process_gesture(pick->selection); };
    sel.unprehighlight_cb = hide_hint;
    sel.filter_procedure = [](SEL_selected_object_s* object, auto*) {
        return type_of(object->tag) != MANIP_HANDLE_NONE;
    };
    // The same test as in the vector menu, so a handle can be dragged whichever selection is
    // active.
    sel.drag_filter = [](SEL_selected_object_s* object, auto*) { return can_drag(object->tag); };
}

}  // namespace QDS::WcsDyn
