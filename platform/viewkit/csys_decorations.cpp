#include "viewkit/csys_decorations.h"

#include <map>
#include <numbers>

#include "viewkit/dss_view.h"

using QDS::Math::Point3;
using QDS::Math::Vector3;

// ---- Settings ----
namespace QDS::Display::CsysDecorations {

static constexpr int red = 145, green = 19, blue = 5;
static std::array axis_colours{red, green, blue};
static auto& changed = *new std::map<int, Defaults>;

std::array<int, 3> GetAxisColors() { return axis_colours; }
void SetAxisColors(const std::array<int, 3>& colours) { axis_colours = colours; }

Defaults GetDefaultDecorations(CSYS_disp_obj_decorations_style_e style) {
    static constexpr Defaults datum{
        true, {.head_length = 0.2, .head_diameter = 0.1, .shaft_diameters{0.025, 0.025}}, 0, 1};
    static constexpr Defaults manipulator{true, {.shaft_diameters{0.035, 0.035}, .arc_diameter = 0.015}, 0.65, 0.9};
    if (style != CSYS_datum_style && style != CSYS_manipulator_style) return {};
    return changed.contains(style) ? changed[style] : style == CSYS_datum_style ? datum : manipulator;
}
void SetDefaultDecorations(CSYS_disp_obj_decorations_style_e style, const Defaults& defaults) {
    changed[style] = defaults;
}
void ResetDecorations() { changed.clear(); }

void ApplyObjectOverrides(tag_t object, CSYS_disp_obj_geom_decorations_t& decorations, int& line_width) {
    constexpr int thick = 1;
    const int width = DISP_OBJ_ask_object(object).width;
    if (width) line_width = width;
    if (width == thick)
        for (double& diameter : decorations.shaft_diameters) diameter *= 2;
}

CGP_coordinate_system_decorations_s ConvertToCgpDecorations(const CSYS_disp_obj_geom_decorations_t& from) {
    return {.head_length = from.head_length,
            .head_radius = from.head_diameter / 2,
            .gap = from.gap,
            .shaft_radii{from.shaft_diameters[0] / 2, from.shaft_diameters[1] / 2},
            .labelled = from.labelled != 0,
            .arc_radius = from.arc_diameter / 2,
            .origin_radius = from.origin_diameter / 2,
            .label_clearance = from.label_clearance};
}

}  // namespace QDS::Display::CsysDecorations

// ---- The primitive ----
std::array<DISP_OBJ_linear_pipe_s, 2> CGP_make_axis_pipes(double length, const QDS::Math::Point3& origin,
                                                          const Vector3& axis,
                                                          const CGP_coordinate_system_decorations_s& look) {
    const double wanted = look.head_length + look.gap, share = wanted > length && wanted > 0 ? length / wanted : 1;
    const double head = share * look.head_length, gap = share * look.gap, neck = length - head;
    return {{{{origin, axis, gap}, axis, neck - gap, {look.shaft_radii[0], look.shaft_radii[1]}},
             {{origin, axis, neck}, axis, head, {look.head_radius, 0}}}};
}

static void draw_axis(const CGP_coordinate_system_s& csys, const Vector3& axis, const DISP_OBJ_context_s& context) {
    for (const DISP_OBJ_linear_pipe_s& pipe :
         CGP_make_axis_pipes(csys.axis_length, csys.origin, axis, csys.decorations))
        if (pipe.length > 0) DISP_OBJ_draw_geometry_for_linear_pipe(pipe, context);
}

static void draw_label(const CGP_coordinate_system_s& csys, const Vector3& axis, const std::string& label,
                       const DISP_OBJ_context_s& context) {
    constexpr double height = 0.12, margin = 0.16;
    constexpr int middle = 5;
    const double reach = csys.axis_length + csys.decorations.label_clearance;
    const QDS::Math::Matrix3& seen = DSS_VIEW_ask_3x3(context.view);
    Vector3 aside = axis - VEC3_dot(axis, seen.z) * seen.z;  // the text is as wide where the axis is seen from its end
    if (!VEC3_unitize(aside, 1e-6)) aside = seen.y;
    const Point3 tip = DISP_OBJ_ask_position_in_view({csys.origin, axis, reach}, context.view);
    QDS::Display::Text::DrawText(
        label, {DISP_OBJ_ask_position_in_view({tip, aside, margin}, context.view), height, middle}, context.style);
}

void DSS_PRIM_draw_coordinate_system(const CGP_coordinate_system_s& csys, const DISP_OBJ_context_s& context) {
    if (context.pass != DISP_OBJ_normal_pass) return;
    const CGP_coordinate_system_decorations_s& look = csys.decorations;
    const double radius = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(context.view), csys.arc_radius);
    const Vector3 rows[] = {csys.matrix.x, csys.matrix.y, csys.matrix.z};
    for (int i = 0; i < 3; ++i) {
        Vector3 axis = rows[i], next = rows[(i + 1) % 3];
        if (!VEC3_unitize(axis)) continue;
        if (radius > 0 && VEC3_unitize(next))
            DSS_PRIM_draw_pipe(DSS_PRIM_trace_arc({csys.origin, axis, next, radius, 0, std::numbers::pi / 2}),
                               look.arc_radius, look.arc_radius, context.style);
        DISP_OBJ_context_s coloured = context;
        if (csys.flags & (CGP_coloured_axes | CGP_vivid_axes)) coloured.style.colour = csys.colours[i];
        if (!(csys.flags & CGP_axes_are_bars)) draw_axis(csys, axis, coloured);
        if (look.labelled && !csys.labels[i].empty()) draw_label(csys, axis, csys.labels[i], coloured);
    }
    if (look.origin_radius > 0)
        DSS_PRIM_draw_offset_marker(csys.origin, DSS_ball, context.style, 2 * look.origin_radius);
}
