#include "viewkit/disp_obj_pipes.h"

#include <algorithm>
#include <array>

#include "viewkit/map.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;
using Pipe = DISP_OBJ_linear_pipe_s;

std::optional<Pipe> DISP_OBJ_ask_pipe_of_axis(int type, int subtype, const void* data) {
    if (data && type == DISP_OBJ_LINE_TYPE) {
        const auto& [from, to] = *static_cast<const DISP_OBJ_line_s*>(data);
        Vector3 direction = to - from;
        const double length = VEC3_unitize(direction);
        return Pipe{.start{from}, .direction = direction, .length = length, .length_in_inches = false};
    }
    if (!data || type != DISP_OBJ_BAR_TYPE) return {};
    const bool pointed = subtype == DISP_OBJ_pointed_bar || subtype == DISP_OBJ_pointed_offset_bar;
    if (subtype == DISP_OBJ_plain_bar || subtype == DISP_OBJ_pointed_bar) {
        const auto& [origin, direction, length] = *static_cast<const DISP_OBJ_offset_point_s*>(data);
        return Pipe{.start{origin}, .direction = direction, .length = length, .pointed = pointed};
    }
    if (subtype != DISP_OBJ_offset_bar && subtype != DISP_OBJ_pointed_offset_bar) return {};
    const auto& [start, direction, length] = *static_cast<const DISP_OBJ_offset_bar_s*>(data);
    return Pipe{.start = start, .direction = direction, .length = length, .pointed = pointed};
}

DISP_OBJ_line_s DISP_OBJ_ask_axis_of_pipe(const Pipe& pipe, tag_t view) {
    const Point3 from = DISP_OBJ_ask_position_in_view(pipe.start, view);
    if (pipe.length_in_inches) return {from, DISP_OBJ_ask_position_in_view({from, pipe.direction, pipe.length}, view)};
    Vector3 direction = pipe.direction;
    VEC3_unitize(direction);
    return {from, from + pipe.length * direction};
}

static double ask_radius(const Pipe& pipe, tag_t view) {  // the greater one, in the model
    return DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), std::max(pipe.radii[0], pipe.radii[1]));
}

// ---- Drawing ----
bool DISP_OBJ_draw_geometry_for_linear_pipe(const Pipe& pipe, const DISP_OBJ_context_s& context) {
    if (context.pass != DISP_OBJ_normal_pass) return false;
    const auto [from, to] = DISP_OBJ_ask_axis_of_pipe(pipe, context.view);
    const bool is_thick = pipe.radii[0] > 0 || pipe.radii[1] > 0;
    if (is_thick) DSS_PRIM_draw_pipe({from, to}, pipe.radii[0], pipe.radii[1], context.style);
    if (pipe.pointed)
        DSS_PRIM_draw_conehead(from, to - from, context.style);
    else if (!is_thick)
        DSS_PRIM_draw_line(from, to, context.style);
    return true;
}

bool DISP_OBJ_draw_geometry_for_angular_pipe(const DISP_OBJ_angular_pipe_s& pipe, const DISP_OBJ_context_s& context) {
    if (context.pass != DISP_OBJ_normal_pass) return false;
    DSS_PRIM_draw_pipe(DSS_PRIM_trace_arc(pipe.arc), pipe.diameters[0] / 2, pipe.diameters[1] / 2, context.style);
    return true;
}

// ---- Bounds ----
DISP_OBJ_box_s DISP_OBJ_unite_boxes(const DISP_OBJ_box_s& a, const DISP_OBJ_box_s& b) {
    return {{std::min(a.low.x, b.low.x), std::min(a.low.y, b.low.y), std::min(a.low.z, b.low.z)},
            {std::max(a.high.x, b.high.x), std::max(a.high.y, b.high.y), std::max(a.high.z, b.high.z)}};
}
DISP_OBJ_box_s DISP_OBJ_ask_bounding_box_for_linear_pipe(const Pipe& pipe, tag_t view) {
    const auto [from, to] = DISP_OBJ_ask_axis_of_pipe(pipe, view);
    const Vector3 margin = ask_radius(pipe, view) * Vector3{1, 1, 1};
    return DISP_OBJ_unite_boxes({from - margin, from + margin}, {to - margin, to + margin});
}
void DISP_OBJ_add_screen_points_to_fit_for_linear_pipe(const Pipe& pipe, DISP_OBJ_fit_s* fit) {
    const auto [from, to] = DISP_OBJ_ask_axis_of_pipe(pipe, fit->view);
    const Vector3 margin = ask_radius(pipe, fit->view) * Vector3{1, 1, 0};
    for (const Point3& end : {MAP_model_to_view(fit->view, from), MAP_model_to_view(fit->view, to)})
        fit->points.insert(fit->points.end(), {end - margin, end + margin});
}

// ---- Hits ----
static Vector3 flat(const Vector3& a) { return {a.x, a.y, 0}; }

static bool hit(const Point3& from, const Point3& to, double radius, DISP_OBJ_pick_s* pick) {
    const Point3 start = MAP_model_to_view(pick->view, from);
    const Vector3 along = MAP_model_to_view(pick->view, to) - start;
    const double square = VEC3_dot(flat(along), flat(along));
    const double share = square > 0 ? std::clamp(VEC3_dot(pick->pointer - start, flat(along)) / square, 0.0, 1.0) : 0;
    const Point3 seen = start + share * along;
    const double gap = std::max(VEC3_mag(flat(pick->pointer - seen)) - radius, 0.0);
    if (gap > pick->aperture / 2) return false;
    if (!pick->nearest || gap * gap < pick->nearest->distance_squared)
        pick->nearest = {gap * gap, seen, from + share * (to - from)};
    return true;
}
bool DISP_OBJ_ask_distance_squared_for_linear_pipe(const Pipe& pipe, DISP_OBJ_pick_s* pick) {
    const auto [from, to] = DISP_OBJ_ask_axis_of_pipe(pipe, pick->view);
    return hit(from, to, ask_radius(pipe, pick->view), pick);
}
bool DISP_OBJ_ask_distance_squared_for_polyline(std::span<const Point3> points, DISP_OBJ_pick_s* pick) {
    bool any = false;
    for (std::size_t i = 0; i < points.size(); ++i) any |= hit(points[i ? i - 1 : 0], points[i], 0, pick);
    return any;
}

// What is left of the line after cutting it at all four sides.
static bool touches(const DISP_OBJ_box_s& rectangle, const Point3& from, const Point3& to) {
    double first = 0, last = 1;
    for (const auto axis : {&Point3::x, &Point3::y}) {
        const double low = rectangle.low.*axis - from.*axis, high = rectangle.high.*axis - from.*axis;
        const double step = to.*axis - from.*axis;
        if (step == 0 && (low > 0 || high < 0)) return false;
        if (step == 0) continue;
        first = std::max(first, std::min(low / step, high / step));
        last = std::min(last, std::max(low / step, high / step));
    }
    return first <= last;
}
bool DISP_OBJ_test_selection_region_for_polyline(std::span<const Point3> points, const DISP_OBJ_region_s& region) {
    bool inside = true, touching = false;
    for (std::size_t i = 0; i < points.size(); ++i) {
        const Point3 point = MAP_model_to_view(region.view, points[i]);
        inside &= touches(region.rectangle, point, point);
        touching |= touches(region.rectangle, MAP_model_to_view(region.view, points[i ? i - 1 : 0]), point);
    }
    return region.criterion == DISP_OBJ_inside ? inside : touching != (region.criterion == DISP_OBJ_outside);
}
bool DISP_OBJ_test_selection_region_for_linear_pipe(const Pipe& pipe, const DISP_OBJ_region_s& region) {
    const auto [from, to] = DISP_OBJ_ask_axis_of_pipe(pipe, region.view);
    return DISP_OBJ_test_selection_region_for_polyline(std::array{from, to}, region);
}
