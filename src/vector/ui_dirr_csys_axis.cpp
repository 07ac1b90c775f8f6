// The axis of a coordinate system that the user points at.
#include <algorithm>
#include <array>

#include "modelaid/px.h"
#include "modelstore/part_unit.h"
#include "spacework/csystem.h"
#include "src/vector/ui_dirr_private.h"
#include "viewkit/map.h"
#include "widgetry/windows/uipos.h"

using namespace QDS;
using Frame = UI_DIRR_frame_s;
using Math::Point3, Math::Vector3;

namespace {
// A coordinate system where the user sees it. The axes stand in x, y, z order, so an index here
// means the same as csys_axis in the frame.
struct SeenCsys {
    Point3 origin;
    std::array<Vector3, 3> axes;
};
}  // namespace

static SeenCsys as_seen(tag_t csys) {
    // The numbers are read from the underlying entity and then moved to where the picked
    // occurrence is shown.
    const Math::Transform seen = PX_ask_seen_transform(csys)(v6062(SO_ask_entity(csys).tag()));
    return {seen.origin, {seen.axes.x, seen.axes.y, seen.axes.z}};
}

static double squared_distance_in_view(tag_t view, const Point3& pick, const Point3& start, const Point3& end) {
    // Points are taken relative to the start and lose their depth, so the distance is the one seen
    // on the screen.
    const auto flat = [&](const Point3& point) {
        const Vector3 from_start = MAP_model_to_view(view, point) - MAP_model_to_view(view, start);
        return Vector3{from_start.x, from_start.y, 0};
    };
    constexpr double squared_dot_size = 0.0001;
    const Vector3 segment = flat(end), to_pick = flat(pick);
    const double squared_length = VEC3_dot(segment, segment), scale = DSS_VIEW_ask_scale_with_zoom(view);
    // An axis that points at the viewer shrinks to a dot, and dividing by its length would fail.
    // At a scale of 2 the limit is 0.0001 / 4 = 0.000025, a seen length of 0.005.
    const bool is_dot = squared_length <= squared_dot_size / (scale * scale);
    // The clamp keeps the nearest place within the segment. For a segment (2, 0) and a pick at (3,
    // 1) the ratio 6 / 4 becomes 1, leaving (1, 1) and a squared distance of 2.
    const Vector3 off =
        to_pick - (is_dot ? 0 : std::clamp(VEC3_dot(to_pick, segment) / squared_length, 0.0, 1.0)) * segment;
    return VEC3_dot(off, off);
}

static int find_nearest_axis(tag_t view, const Point3& pointer, const SeenCsys& csys, int among_equals = 0) {
    constexpr double noise = 1e-12;
    const double inch = PART_inch / PART_ask_millimetres(CONTEXT_ask_work_part());
    // Divided by the zoom, so the part of each axis that is tested keeps its size on the screen.
    const double length = inch * inch / 2 / DSS_VIEW_ask_scale_with_zoom(view);
    const auto ask_distance = [&](int axis) {
        return squared_distance_in_view(view, pointer, csys.origin, csys.origin + length * csys.axes[axis]);
    };
    int nearest = among_equals;
    // Another axis must be nearer by more than the noise to win. At the shared origin all
    // distances are 0, so among_equals is kept.
    for (int axis = 0; axis < std::ssize(csys.axes); ++axis)
        if (ask_distance(axis) < ask_distance(nearest) - noise) nearest = axis;
    return nearest;
}

static void highlight_axis(Frame* frame, tag_t object, const SeenCsys& csys, int axis) {
    static const int owner = DISP_OBJ_create_owner();
    // The bar lives in the frame because the display object holds its address. The highlight must
    // be deleted before the frame is.
    frame->axis_bar = {csys.origin, csys.axes[axis], 1};
    frame->highlighted_axis = axis;
    frame->highlighted_csys = object;
    frame->axis_highlight = DISP_OBJ_create_object(owner, PART_ask_part_of_object(object),
                                                   {.type = DISP_OBJ_BAR_TYPE, .place = &frame->axis_bar});
}

// The lit one counts where the pick leaves it open. Later the pointer may rest on another.
void UI_DIRR__take_axis_from_pick(Frame* frame, tag_t csys) {
    if (!frame->selection_view) return;  // the host has picked it
    const int lit = frame->highlighted_csys == csys ? frame->highlighted_axis : 0;
    frame->csys_axis = find_nearest_axis(frame->selection_view, frame->pick_point, as_seen(csys), lit);
}

void UI_DIRR__remove_axis_highlight(Frame* frame) {
    if (frame->axis_highlight) DISP_OBJ_delete_objects(1, &frame->axis_highlight);
    // No highlight means null tags and an axis of -1, and the preselection relies on that to know
    // that it may light one.
    frame->axis_highlight = frame->highlighted_csys = NULL_TAG;
    frame->highlighted_axis = -1;
}

bool UI_DIRR__preselect_axis(Frame* frame) {
    if (!frame->selection) return true;
    const SEL_gesture_s& gesture = frame->selection->gesture;
    if ((gesture.code == SEL_OVER_OBJECT || gesture.code == SEL_OVER_SELECTED) && gesture.object.type == RM_csys) {
        // Takes the glow off the whole system, so that one axis can stand out.
        SEL_set_superhilite(&gesture.object, false);
        const tag_t object = gesture.object.tag;
        const SeenCsys csys = as_seen(object);
        const int axis = find_nearest_axis(DISPLAY_ask_tag_of_active_vseq(gesture.vseq),
                                           UIPOS_in_view(gesture.position, gesture.vseq), csys);
        if (frame->highlighted_axis < 0) highlight_axis(frame, object, csys, axis);
        // If the pointer has moved to another axis, the old highlight is removed below and the new
        // one is lit by the next call.
        if (frame->highlighted_csys == object && frame->highlighted_axis == axis) return true;
    }
    UI_DIRR__remove_axis_highlight(frame);
    return true;
}
