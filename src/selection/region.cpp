/*
 * Builds a region's outline from gestures, where single picks add corners, drags add strokes, and
 * each position is projected onto the region's plane. Activation starts a record,
 * CRAYON_process_gesture then moves it between picking and dragging, and closing joins the last
 * point to the first. A pick or drag after that starts a new region in the same record. The
 * outline, marker and band use labels fixed for the whole file, so the graphics of two records are
 * not told apart. A plane set by callers is also held for the file and overrides that of the view.
 */
#include "qdutilsint/selection/region.h"

#include <cmath>
#include <optional>
#include <utility>

#include "modelstore/color.h"
#include "viewkit/disp_obj.h"
#include "viewkit/dss_temp.h"
#include "widgetry/gestures/git.h"
#include "widgetry/gestures/git_rub.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Matrix3;
using QDS::Math::Point3;
using QDS::Math::Transform;
using QDS::Math::Vector3;

static constexpr int outline_label = 24, marker_label = 25, band_label = 26;
static constexpr int outline_colour = 233, marker_colour = 92;  // names

// ---- The record ----
void CRAYON_init_data(CRAYON__data_s* region, QDUI_selection_s* selection) {
    // A pick that begins the next region, in the midst of a gesture, still needs these.
    *region = {.selection = selection, .view = region->view, .plane = region->plane};
}
void CRAYON_clear_data(CRAYON__data_s* region) {
    region->selection = nullptr;
    region->group_label = 0;
    // Assigning a new vector gives up the old storage, which clear() would keep. The state, view
    // and plane are left alone.
    region->points = std::vector<Point3>();
}
void CRAYON__start_region(CRAYON__data_s* region, QDUI_selection_s* selection) {
    CRAYON_init_data(region, selection);
    // Must follow CRAYON_init_data, which resets the whole record except for the selection, view
    // and plane.
    region->group_label = DSS_TEMP_new_label();
}

// ---- Graphics ----
static DSS_style_s in_colour(int name) { return {.colour = COLOR_ask_closest_color_in_displayed_part(name)}; }

// Taken by value because a lone point is doubled below, which must not reach the region. Earlier
// outlines are not deleted here, but they share the label, so one erase removes them all.
static void draw_outline(std::vector<Point3> points, bool erase_stroke) {
    if (points.empty()) return;
    // One point A becomes A, A, so there is still a polyline to draw.
    if (points.size() == 1) points.push_back(Point3(points.front()));
    if (erase_stroke) GIT_erase_drag_crayon();
    const DSS_TEMP_label label(outline_label, DSS_TEMP_protected);
    DSS_TEMP_display_polyline(points, in_colour(outline_colour));
}
static void mark_last_point(const CRAYON__data_s& region) {
    constexpr int dot = 1;
    {
        // The inner block ends this label before the display is brought up to date.
        const DSS_TEMP_label label(marker_label, DSS_TEMP_protected);
        // Reads the last point, so callers must have added one first.
        DSS_TEMP_display_markers({region.points.back()}, dot, in_colour(marker_colour));
    }
    DISP_OBJ_make_display_current();
}
static void erase(int label) {
    DSS_TEMP_delete_by_label(label);
    DSS_REFRSH_refresh_display();
}

void CRAYON_display_polyline(pnt3_array_t points, QDUI_selection_s* selection) {
    // The selection serves as a flag here: the stroke's graphics are erased only when it is not
    // null.
    if (points.count > 0) draw_outline({points.items, points.items + points.count}, selection);
}
void CRAYON_clear_polyline(CRAYON__data_s*) { erase(outline_label); }

// ---- The plane ----
static std::optional<Transform> given_plane;  // callers set it before they have a region

// Axes and origin are read only in the given mode and may be null in others. Any other mode just
// forgets the plane, and a region keeps the one it last had.
void CRAYON_set_plane(int mode, const Matrix3* axes, const Vector3* origin) {
    given_plane.reset();
    if (mode == CRAYON_given_plane) given_plane = Transform{Point3() + *origin, *axes};
}

static void take_work_view(CRAYON__data_s& region) {
    region.view = DSS_VIEW_ask_work_view();
    const Matrix3& axes = DSS_VIEW_ask_3x3(region.view);
    region.direction = -axes.z;
    // The translation is turned by the axes and negated: with identity axes and a translation of
    // (5, 0, 0) the origin is (-5, 0, 0).
    region.plane = {Point3() - DSS_VIEW_ask_translation(region.view) * axes, axes};
}

static Point3 project(const CRAYON__data_s& region, const SEL_gesture_s& gesture, const Point3& position) {
    return UIPOS_project_onto_plane(position, region.plane.origin, region.plane.axes, gesture.vseq);
}
// With shift, only the larger of the two moves counts. From (10, 10) a pointer at (30, 15) gives
// (30, 10), and equal moves keep x. This works on positions before projection, so it must come
// ahead of project.
static Point3 constrain(const CRAYON__data_s& region, const SEL_gesture_s& gesture, const Point3& position) {
    if (gesture.modifier != GIT_shift) return position;
    const Point3& last = region.last_position;
    const bool level = std::abs(position.x - last.x) > std::abs(position.y - last.y);
    return {level ? position.x : last.x, level ? last.y : position.y, position.z};
}

// ---- Gestures ----
static void draw_band(const CRAYON__data_s& region, const SEL_gesture_s& gesture, const Point3& position) {
    // Without a last point there is nothing to start from, and a closed region takes no more
    // corners.
    if (region.points.empty() || region.state == CRAYON_closed) return;
    DSS_TEMP_delete_by_label(band_label);
    const DSS_TEMP_label label(band_label);
    // The pointer is constrained and projected just as a pick would be, so the band ends where the
    // corner would land.
    DSS_TEMP_display_polyline({region.points.back(), project(region, gesture, constrain(region, gesture, position))},
                              in_colour(outline_colour));
}

static void add_corner(CRAYON__data_s& region, const SEL_gesture_s& gesture, const Point3& position) {
    // Kept unprojected, because constrain compares it with raw positions. Only the points hold
    // projected ones.
    region.last_position = position;
    region.points.push_back(project(region, gesture, position));
    mark_last_point(region);
    draw_outline(region.points, true);
}

static void pick(CRAYON__data_s& region, QDUI_selection_s* selection, const Point3& position) {
    const SEL_gesture_s& gesture = selection->gesture;
    if (region.state == CRAYON_closed) CRAYON__start_region(&region, selection);
    // On the first pick after any other state the last position is set to the pick itself, so
    // shift has no effect there: both moves are zero.
    if (region.state != CRAYON_picking) {
        region.stroke_idle = 1;
        region.state = CRAYON_picking;
        region.view = DISPLAY_ask_tag_of_active_vseq(gesture.vseq);
        region.last_position = position;
    }
    add_corner(region, gesture, constrain(region, gesture, position));
}

static void begin_drag(CRAYON__data_s& region, QDUI_selection_s* selection) {
    const SEL_gesture_s& gesture = selection->gesture;
    // An open region goes on, with a band from its last point to where the stroke starts. A closed
    // one is replaced.
    if (region.state == CRAYON_closed)
        CRAYON__start_region(&region, selection);
    else
        draw_band(region, gesture, gesture.start);
    GIT_set_drag_crayon_color(selection, in_colour(outline_colour).colour);
    GIT_enable_drag_crayon(selection, true);
    region.state = CRAYON_dragging;
    // Lets the moves that follow add points. Closing the region sets it again, which stops a
    // stroke still under way.
    region.stroke_idle = 0;
    region.points.push_back(project(region, gesture, gesture.start));
    mark_last_point(region);
}

int CRAYON_process_gesture(CRAYON__data_s* region, QDUI_selection_s* selection) {
    // The exchange clears the flag, so the work view is read once, at the first gesture after
    // closing or deactivating.
    if (std::exchange(region->is_view_outdated, false)) take_work_view(*region);
    // Has to come after the work view is taken, which sets a plane of its own. The direction stays
    // that of the view.
    if (given_plane) region->plane = *given_plane;  // and it stays that of the region when callers take theirs back
    const SEL_gesture_s& gesture = selection->gesture;
    const Point3& snapped = INFER_PT_ask_rectified_pos(&gesture.snap);
    switch (gesture.code) {
        case SEL_POSITION:
        case SEL_SNAPPED_POSITION:
            pick(*region, selection, gesture.code == SEL_POSITION ? gesture.position : snapped);
            break;
        case SEL_MOTION:
        case SEL_SNAPPED_MOTION:
            draw_band(*region, gesture, gesture.code == SEL_MOTION ? gesture.position : snapped);
            break;
        case SEL_DRAG_BEGIN:
            begin_drag(*region, selection);
            break;
        case SEL_DRAG_MOVE:
            // Moves only store points. The outline is drawn when the drag ends, in add_corner,
            // which also erases the stroke's graphics.
            if (!region->stroke_idle) region->points.push_back(project(*region, gesture, gesture.position));
            break;
        case SEL_DRAG_END:  // of a stroke that outlasts its region, it would open that again
            if (region->state != CRAYON_closed) add_corner(*region, gesture, gesture.position);
            break;
    }
    return 0;
}

// ---- Beginning and ending ----
int CRAYON_config_sel_cb(QDUI_selection_s* selection) {
    selection->drag_filter = [](auto*, auto*) { return true; };
    GIT_set_gesture_mask(selection, GIT_GCB_SINGLE_POSITION | GIT_GCB_PRESEL_NOTIFY | GIT_GCB_PRE_POSITION_NOTIFY |
                                        GIT_GCB_DETACHED_DRAG | GIT_GCB_SNAP);
    GIT_set_snap_toolbar(selection, true);
    selection->snap_methods = INFER_PT_end_points | INFER_PT_mid_points | INFER_PT_control_points;
    // The region is built from positions alone, and no picked object is read from the gesture.
    SEL_disable_all_types(&selection->filter);
    return 0;
}

void CRAYON__activate_crayon(CRAYON__data_s* region, QDUI_selection_s* selection) {
    CRAYON__start_region(region, selection);
    selection->cursor = GIT_crayon_cursor;
    mtPromptArea("Select region by dragging or selecting polyline. MB2 to close region");
}

int CRAYON__close_region(CRAYON__data_s* region, bool clear_outline) {
    // With no points nothing changes, the state included.
    if (region->points.empty()) return 0;
    // A, B, C becomes A, B, C, A.
    region->points.push_back(Point3(region->points.front()));
    // Drawn even when it is cleared again below, since this call also erases the stroke's
    // graphics.
    draw_outline(region->points, true);
    region->state = CRAYON_closed;
    region->stroke_idle = 1;
    if (clear_outline) CRAYON_clear_polyline(region);
    erase(marker_label);
    region->is_view_outdated = true;
    return 0;
}

void CRAYON__deactivate_crayon(CRAYON__data_s* region, QDUI_selection_s* selection, bool close, bool clear_outline) {
    if (close && region->state != CRAYON_idle) CRAYON__close_region(region, clear_outline);
    // Repeated here because closing may have been skipped or have found no points.
    if (clear_outline) {
        CRAYON_clear_polyline(region);
        erase(marker_label);
    }
    // The selection may be null, and then there is no cursor to restore.
    if (selection) selection->cursor = GIT_usual_cursor;
    region->is_view_outdated = true;
}
