// Where the dimension line, the arc and the text of a label stand, and how they are dragged.
#include <algorithm>
#include <cmath>

#include "dlog_feedback.h"
#include "widgetry/windows/uipos.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;
using Label = DLOG__feedback_label_s;
using Kind = DLOG__label_kind;

static Vector3 unit(Vector3 vector) { return VEC3_unitize(vector) ? vector : Vector3(); }
static Point3 middle_of(const Label& label) { return label.point1 + 0.5 * (label.point2 - label.point1); }

// ---- The screen ----
Point3 DLOG__to_screen(const Point3& point, tag_t view) {
    constexpr double farthest = 1e9;  // still an int
    const Point3 seen = MAP_abs_to_vdc(DSS_VIEW_ask_active_vseq_of_tag(view), point);
    return {std::trunc(std::clamp(seen.x, -farthest, farthest)), std::trunc(std::clamp(seen.y, -farthest, farthest)),
            0};
}
Point3 DLOG__from_screen(double x, double y, tag_t view) {
    return UIPOS_in_view({x, y, 0}, DSS_VIEW_ask_active_vseq_of_tag(view));
}

static Point3 at_depth_of(const Point3& other, const Point3& point, tag_t view) {
    const Vector3& sight = DSS_VIEW_ask_3x3(view).z;
    return point + VEC3_dot(other - point, sight) * sight;
}

bool DLOG__is_text_on_the_left(const Label& label, tag_t view) {
    return VEC3_dot(DSS_VIEW_ask_3x3(view).x, label.leader_point - label.anchor) <= 0;
}

static void attach_leader(Label& label, tag_t view) {
    constexpr double pixels = 5;
    const double length = VEC3_mag(DLOG__from_screen(0, 0, view) - DLOG__from_screen(-pixels, 0, view));
    label.leader_point = label.label_point + length * DSS_VIEW_ask_3x3(view).x;
}

// ---- Laying out ----
static void lay_out_arc(Label& label, double radius) {
    constexpr double parallel = 0.9999, steep = 0.9;
    const Vector3 first = unit(label.point1 - label.point2), second = unit(label.point3 - label.point2);
    const bool in_line = std::abs(VEC3_dot(first, second)) >= parallel;
    const Vector3 aid = std::abs(first.z) > steep ? unit({1, 0, 1}) : Vector3{0, 0, 1};
    const Vector3 bisector = in_line ? VEC3_cross(first, aid) : first + second;
    label.normal = unit(VEC3_cross(first, in_line ? bisector : second));
    label.direction = unit(label.sense == 1 ? -bisector : bisector);
    label.line_end1 = label.point2 + radius * first;
    label.line_end2 = label.point2 + radius * second;
    label.anchor = label.midpoint = label.label_point = label.point2 + radius * label.direction;
}

static void centre(Label& label) {
    label.line_end1 = label.point1;
    label.line_end2 = label.point2;
    label.anchor = label.midpoint = label.label_point = middle_of(label);
}

double DLOG__fit_to_view(double millimetres, double inches, DLOG__seen_size_s on_screen, tag_t view) {
    const auto in_view = [vseq = DSS_VIEW_ask_active_vseq_of_tag(view)](double size) {
        return DSS_ask_length_in_view(vseq, size);
    };
    const double usual = PART_ask_units(CONTEXT_ask_root_part()) == PART_metric ? millimetres : inches;
    return std::clamp(usual, in_view(on_screen.least), in_view(on_screen.most));
}

void DLOG__lay_out_label(Label& label) {
    if (label.kind == Kind::angle) {
        DSS_VIEW_keep_fitted({label.view}, true);  // the radius goes by what the user is about to see
        lay_out_arc(label, DLOG__fit_to_view(50, 2, {.least = 0.5, .most = 3.2}, label.view));
    } else {
        centre(label);
    }
    attach_leader(label, label.view);
}

void DLOG__lay_out_angle_anew(Label& label, const Point3& former_vertex) {
    DLOG__settle_label(label);
    const Vector3 to_text = label.leader_point - label.label_point;
    lay_out_arc(label, VEC3_mag(label.anchor - former_vertex));
    label.leader_point = label.label_point + to_text;
}

void DLOG__follow_midpoint(Label& label) {
    const Point3 middle = middle_of(label);
    label.label_point = label.label_point + (middle - label.midpoint);
    label.leader_point = label.leader_point + (middle - label.midpoint);
    label.midpoint = middle;
    label.anchor = label.label_point;
    label.line_end1 = label.point1 + (label.label_point - middle);
    label.line_end2 = label.point2 + (label.label_point - middle);
}

void DLOG__recentre_label(Label& label) {
    constexpr double near = 0.01;
    const bool was_centred = VEC3_mag(label.leader_point - label.midpoint) <= near;
    centre(label);
    if (was_centred) label.leader_point = label.midpoint;
}

void DLOG__settle_label(Label& label) {
    if (label.kind == Kind::text || label.kind == Kind::lines || label.kind == Kind::numbered) return;
    const Vector3 shift = label.label_point - std::exchange(label.anchor, label.label_point);
    if (label.kind == Kind::angle) return;
    label.line_end1 = label.line_end1 + shift;
    label.line_end2 = label.line_end2 + shift;
}

// ---- Placing ----
// The dimension line slides at right angles to what is measured. False when that is seen as a point.
static bool slide_line(Label& label, const Point3& target, tag_t view) {
    constexpr double shortest = 0.0001;
    Vector3 along = label.point2 - label.midpoint;
    if (!VEC3_unitize(along, shortest)) return false;
    label.direction = VEC3_cross(along, DSS_VIEW_ask_3x3(view).z);
    if (!VEC3_unitize(label.direction, shortest)) return false;
    label.label_point = label.midpoint + VEC3_dot(target - label.midpoint, label.direction) * label.direction;
    return true;
}

// The radius follows the point along the bisector, but not beyond the vertex.
static void resize_arc(Label& label, Point3 target, tag_t view) {
    const Vector3& sight = DSS_VIEW_ask_3x3(view).z;
    if (const double slope = VEC3_dot(label.normal, sight); std::abs(slope) > VEC3_length_tolerance)
        target = target - (VEC3_dot(target - label.point2, label.normal) / slope) * sight;
    const double radius = VEC3_dot(target - label.point2, label.direction);
    if (radius > 0) label.label_point = label.point2 + radius * label.direction;
}

void DLOG__place_label(Label& label, const Point3& target, tag_t view) {
    constexpr double detached_from = 10;  // pixels
    const bool detached =
        VEC3_mag(DLOG__to_screen(label.leader_point, view) - DLOG__to_screen(label.label_point, view)) >= detached_from;
    const bool slides = label.kind == Kind::linear || label.kind == Kind::projected;
    if (label.kind == Kind::angle)
        resize_arc(label, target, view);
    else if (!slides || !slide_line(label, target, view))
        label.label_point = at_depth_of(label.midpoint, target, view);
    if (!detached) attach_leader(label, view);
}

void DLOG__place_leader(Label& label, const Point3& target, tag_t view) {
    label.leader_point = at_depth_of(label.anchor, target, view);
}

// ---- Dragging ----
static Label* find_by_handle(tag_t handle) {
    for (Label& label : DLOG__feedback().labels)
        if (handle && (label.leader_handle.object == handle || label.dimension_handle.object == handle)) return &label;
    return nullptr;
}

bool DLOG__feedback_drag_filter_cb(SEL_selected_object_s* object, QDUI_selection_s*, void*,
                                   GIT_presel_csr_hint_t* hint) {
    const Label* label = find_by_handle(object->tag);
    if (label && hint) *hint = label->leader_handle.object == object->tag ? GIT_hint_leader : GIT_draggable;
    return label;
}

int DLOG__process_drag_position(QDUI_selection_s* selection) {
    const SEL_gesture_s& gesture = selection->gesture;
    Label* label = find_by_handle(gesture.object.tag);
    if (!label) return DLOG_no_label;
    const auto place = label->leader_handle.object == gesture.object.tag ? DLOG__place_leader : DLOG__place_label;
    place(*label, UIPOS_in_view(gesture.position, gesture.vseq), DISPLAY_ask_tag_of_active_vseq(gesture.vseq));
    DLOG__store_label_attributes(*label);
    DLOG__redraw_feedback();
    return label->id;
}
