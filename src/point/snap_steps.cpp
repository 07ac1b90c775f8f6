// From a snap to the step of its method; and the steps for bare snaps, grids and splines.
#include <cmath>
#include <map>

#include "modelaid/picking_facts.h"
#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "src/point/common.h"
#include "src/point/create.h"
#include "tracer/em.h"
#include "widgetry/gestures/git.h"
#include "widgetry/windows/uipos.h"
#include "zelt/curve_tools.h"

using namespace QDS;
using Math::Point3;

static bool can_be_followed(const INFER_PT_data_s& snap) {
    const int type = RM_ask_entity_type(snap.objects[0]);
    // Mesh bodies and free-form objects have no step that can build on them. A point cloud is
    // excluded only for its existing points; its other snaps still go to their steps.
    return type != RM_mesh_body && !PICKING_facts().free_form.contains(snap.objects[0]) &&
           !(type == RM_point_cloud && snap.type == INFER_PT_existing);
}

UI_POINT_response_t UI_POINT__toolbar_infer_selection(UI_POINT_frame_s* frame) {
    // Several snap types share a step: start and end both lead to the end point; middle, knot and
    // control to the control point. A new snap type needs an entry here, or picking it does
    // nothing.
    static const std::map<int, UI_POINT_step_t> steps{{INFER_PT_no_snap, UI_POINT__cursor_pt_position},
                                                      {INFER_PT_start, UI_POINT__end_pt_selection},
                                                      {INFER_PT_end, UI_POINT__end_pt_selection},
                                                      {INFER_PT_middle, UI_POINT__control_pt_selection},
                                                      {INFER_PT_knot, UI_POINT__control_pt_selection},
                                                      {INFER_PT_control, UI_POINT__control_pt_selection},
                                                      {INFER_PT_centre, UI_POINT__center_pt_selection},
                                                      {INFER_PT_sphere_centre, UI_POINT__center_pt_selection},
                                                      {INFER_PT_existing, UI_POINT__exist_pt_selection},
                                                      {INFER_PT_quadrant, UI_POINT__quad_pt_selection},
                                                      {INFER_PT_crossing, UI_POINT__intersect_2nd_selection},
                                                      {INFER_PT_on_curve, UI_POINT__on_curve_selection},
                                                      {INFER_PT_on_face, UI_POINT__on_surf_selection},
                                                      {INFER_PT_pole, UI_POINT__SplinePoleSelection},
                                                      {INFER_PT_defining, UI_POINT__SplineDefptSelection},
                                                      {INFER_PT_grid, UI_POINT__bounded_grid_pt_position},
                                                      {INFER_PT_plain, UI_POINT__CreateDumbPointAtSnapPosition}};
    UI_POINT__trace("UI_POINT__toolbar_infer_selection\n");
    // There may be no snap at all, so the pointer is tested before it is followed.
    const INFER_PT_data_s* snap = GIT_ask_snap_data(frame->selection);
    // Leaves before the old point is touched, because the step called here deletes it itself once
    // it is sure of a snap.
    if (snap && !can_be_followed(*snap)) return UI_POINT__CreateDumbPointAtSnapPosition(frame);

    // The steps start from this place, so it has to be set before one is called, in the view where
    // the gesture happened.
    frame->pick_point = UIPOS_in_view(frame->selection->gesture.position, frame->gesture_vseq);
    POINT_delete_old_point(frame);
    // Cleared only after the old point is deleted, as that call gets nothing but the frame to find
    // it by. The step then starts without a point or an object from the last pick.
    frame->pt_tag = frame->picked_object = NULL_TAG;
    const auto step = steps.find(INFER_PT_ask_snap_type(snap));
    // A type without an entry leaves the dialog waiting, although the old point is already gone.
    return step == steps.end() ? UI_POINT_CONTINUE : step->second(frame);
}

// ---- Snaps that give only a place ----
UI_POINT_response_t UI_POINT__CreateDumbPointAtSnapPosition(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__CreateDumbPointAtSnapPosition\n");
    // Without a snap nothing has changed yet, so the old point survives.
    if (!UI_POINT__take_pick(frame).snap) return UI_POINT_CONTINUE;
    // Read after UI_POINT__take_pick, so that the point lies where this pick was taken.
    frame->point = frame->pick_point;
    POINT_delete_old_point(frame);
    POINT_create_dumb_point(frame, true, nullptr);
    UI_POINT__finish_step(frame, UI_POINT_FIXED_STATUS);
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__bounded_grid_pt_position(UI_POINT_frame_s* frame) {
    constexpr int bounded_grids[] = {8, 9};  // subtypes
    UI_POINT__trace("UI_POINT__bounded_grid_pt_position\n");
    const UI_POINT_pick_s pick = UI_POINT__take_pick(frame);
    // The snap must lie on a grid of one of the two bounded subtypes. Any other pick is ignored
    // and the selection goes on.
    if (!pick.snap || pick.types[0] != RM_grid || !std::ranges::count(bounded_grids, pick.types[1]))
        return UI_POINT_CONTINUE;
    frame->point = frame->pick_point;
    // If no point can be made, the step is not finished and the user can pick again.
    if (!POINT_create_smart_pt_3_exp(frame)) return UI_POINT_CONTINUE;
    // The point is created the same way in both cases and fixed afterwards if the caller wants no
    // associativity. The status is the fixed one either way.
    if (frame->point_type == UI_POINT_NON_ASSOCIATIVE) POINT__fix(frame);
    UI_POINT__finish_step(frame, UI_POINT_FIXED_STATUS);
    return UI_POINT_DONE;
}

// ---- Splines; places are in the displayed part ----
static std::vector<Point3> ask_poles(tag_t spline) {
    std::vector<Point3> places;
    // A shape without poles gives an empty list, which `choose` can take.
    if (const auto poles = Zelt::poles(PX_ask_seen_shape(spline)))
        for (const Zelt::Vec3 pole : *poles) places.push_back(Math::to_point(pole));
    return places;
}

static std::vector<Point3> ask_defining_points(tag_t spline) {
    const auto [dimension, numbers] = BC_read_df_data(spline);
    std::vector<Point3> places;
    // The numbers lie flat, `dimension` to a point. Nine numbers of dimension 3 are read at 0, 3
    // and 6. Five numbers of dimension 2 are read at 0 and 2; the fifth is left over, since 4 + 2
    // exceeds 5. Points of two dimensions get a z of 0 before the transform.
    for (int at = 0; at + dimension <= std::ssize(numbers); at += dimension)
        places.push_back(
            PX_ask_seen_transform(spline)(Point3{numbers[at], numbers[at + 1], dimension > 2 ? numbers[at + 2] : 0}));
    return places;
}

// `point` becomes the snap, or the place that looks nearest to the pick; of equals, the first. Answers its index.
static int choose(UI_POINT_frame_s* frame, const UI_POINT_pick_s& pick, const std::vector<Point3>& places) {
    frame->point = frame->pick_point;
    // The snap already knows its index, so the places aren't searched.
    if (pick.snap) return pick.snap->index;
    const auto way_to = [frame](const Point3& place) {
        // Distances are measured in the view and leave out z, because the user aims at what is
        // seen: a place far behind the pick but in line with it counts as near.
        const auto way =
            MAP_abs_to_vdc(frame->gesture_vseq, place) - MAP_abs_to_vdc(frame->gesture_vseq, frame->pick_point);
        return std::hypot(way.x, way.y);
    };
    int nearest = 0;
    // A later place must be nearer by more than POINT__tiny. With distances 4, 2 and 2, index 1
    // replaces 0, and index 2 doesn't replace 1. This keeps the choice stable when places coincide
    // on the screen.
    for (int index = 1; index < std::ssize(places); ++index)
        if (way_to(places[index]) < way_to(places[nearest]) - POINT__tiny) nearest = index;
    // With no places the point stays at the pick and the index is 0.
    if (!places.empty()) frame->point = places[nearest];
    return nearest;
}

static UI_POINT_response_t make_point(UI_POINT_frame_s* frame, tag_t spline, UI_POINT_status_t kind,
                                      const std::function<void(int* status)>& create) {
    // Set before `create` runs, so the frame already names the spline while the point is being
    // made.
    frame->picked_object = spline;
    int status = 0;
    UI_POINT__create_guarded(frame, [&] { create(&status); });
    UI_POINT__finish_step(frame, kind);
    return UI_POINT_DONE;
}

UI_POINT_response_t UI_POINT__SplinePoleSelection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__SplinePoleSelection\n");
    const UI_POINT_pick_s pick = UI_POINT__take_pick(frame);
    // A snap may stem from another kind of object, so its type is checked. A pick without a snap
    // is not checked here, as UI_POINT__SetupSplinePoleSelection has limited the kinds beforehand.
    if (!pick.object || (pick.snap && pick.types[0] != RM_spline)) return UI_POINT_CONTINUE;
    // Also sets frame->point, so it has to run before the point is created.
    const int index = choose(frame, pick, ask_poles(pick.object));
    return make_point(frame, pick.object, UI_POINT_POLE_STATUS,
                      [&](int* status) { POINT_SplinePolePoint(frame, pick.object, index, status); });
}

UI_POINT_response_t UI_POINT__SplineDefptSelection(UI_POINT_frame_s* frame) {
    UI_POINT__trace("UI_POINT__SplineDefptSelection\n");
    const UI_POINT_pick_s pick = UI_POINT__take_pick(frame);
    const tag_t spline = pick.object;
    if (!spline) return UI_POINT_CONTINUE;
    return make_point(frame, spline, UI_POINT_DEFPT_STATUS, [&](int* status) {
        // Defining points are looked up only for a parameterized spline; another one gets a
        // control point instead. The choice is made inside the guarded call, so reading the
        // defining data is covered by it too.
        if (bc_is_spline_parameterized(spline))
            POINT_SplineDefiningPoint(frame, spline, choose(frame, pick, ask_defining_points(spline)), status);
        else
            POINT_control_point(frame, spline, false, status);
    });
}
