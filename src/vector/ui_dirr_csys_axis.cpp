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
struct SeenCsys {
    Point3 origin;
    std::array<Vector3, 3> axes;
};
}  // namespace

static SeenCsys as_seen(tag_t csys) {
    const Math::Transform seen = PX_ask_seen_transform(csys)(v6062(SO_ask_entity(csys).tag()));
    return {seen.origin, {seen.axes.x, seen.axes.y, seen.axes.z}};
}

static double squared_distance_in_view(tag_t view, const Point3& pick, const Point3& start, const Point3& end) {
    const auto flat = [&](const Point3& point) {
        const Vector3 from_start = MAP_model_to_view(view, point) - MAP_model_to_view(view, start);
        return Vector3{from_start.x, from_start.y, 0};
    };
    constexpr double squared_dot_size = 0.0001;
    const Vector3 segment = flat(end), to_pick = flat(pick);
    const double squared_length = VEC3_dot(segment, segment), scale = DSS_VIEW_ask_scale_with_zoom(view);
    const bool is_dot = squared_length <= squared_dot_size / (scale * scale);
    const Vector3 off =
        to_pick - (is_dot ? 0 : std::clamp(VEC3_dot(to_pick, segment) / squared_length, 0.0, 1.0)) * segment;
    return VEC3_dot(off, off);
}

static int find_nearest_axis(const SEL_gesture_s& gesture, const SeenCsys& csys) {
    const tag_t view = DISPLAY_ask_tag_of_active_vseq(gesture.vseq);
    const double inch = PART_inch / PART_ask_millimetres(CONTEXT_ask_work_part());
    const double length = inch * inch / 2 / DSS_VIEW_ask_scale_with_zoom(view);
    const Point3 pick = UIPOS_in_view(gesture.position, gesture.vseq);
    const auto nearest = std::ranges::min_element(csys.axes, {}, [&](const Vector3& axis) {
        return squared_distance_in_view(view, pick, csys.origin, csys.origin + length * axis);
    });
    return static_cast<int>(nearest - csys.axes.begin());
}

static void highlight_axis(Frame* frame, tag_t object, const SeenCsys& csys, int axis) {
    static const int owner = DISP_OBJ_create_owner();
    frame->axis_bar = {csys.origin, csys.axes[axis], 1};
    frame->highlighted_axis = axis;
    frame->axis_highlight = DISP_OBJ_create_object(owner, PART_ask_part_of_object(object),
                                                   {.type = DISP_OBJ_BAR_TYPE, .place = &frame->axis_bar});
}

void UI_DIRR__remove_axis_highlight(Frame* frame) {
    if (frame->axis_highlight) DISP_OBJ_delete_objects(1, &frame->axis_highlight);
    frame->axis_highlight = NULL_TAG;
    frame->highlighted_axis = -1;
}

bool UI_DIRR__preselect_axis(Frame* frame) {
    if (!frame->selection) return true;
    const SEL_gesture_s& gesture = frame->selection->gesture;
    if ((gesture.code == SEL_OVER_OBJECT || gesture.code == SEL_OVER_SELECTED) && gesture.object.type == RM_csys) {
        SEL_set_superhilite(&gesture.object, false);
        const SeenCsys csys = as_seen(gesture.object.tag);
        const int axis = find_nearest_axis(gesture, csys);
        if (frame->highlighted_axis < 0) highlight_axis(frame, gesture.object.tag, csys, axis);
        if (frame->highlighted_axis == axis) return true;
    }
    UI_DIRR__remove_axis_highlight(frame);
    return true;
}
