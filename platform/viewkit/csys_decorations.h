// How coordinate systems look on the screen, and the primitive that draws one. Lengths are inches there.
#pragma once
#include <array>
#include <optional>

#include "viewkit/disp_obj_pipes.h"

struct CSYS_disp_obj_geom_decorations_t {  // as it is made, it has lines for axes, and no heads
    double head_length = 0, head_diameter = 0;
    double gap = 0;                  // between the origin and the shaft
    double shaft_diameters[2] = {};  // at its start and its end
    int labelled = 1;                // 0: the axes have no labels
    double arc_diameter = 0;         // of the pipes between the axes
    double origin_diameter = 0;      // of a ball there
    double label_clearance = 0;      // for what stands at the end of an axis; the object's own, never a default
};
enum CSYS_disp_obj_decorations_style_e { CSYS_own_style = 0, CSYS_datum_style = 1, CSYS_manipulator_style = 2 };

struct CGP_coordinate_system_decorations_s {  // the same, with the radii that pipes take
    double head_length = 0, head_radius = 0, gap = 0, shaft_radii[2] = {};
    bool labelled = true;
    double arc_radius = 0, origin_radius = 0, label_clearance = 0;
};

namespace QDS::Display::CsysDecorations {

std::array<int, 3> GetAxisColors();
void SetAxisColors(const std::array<int, 3>& colours);

struct Defaults {  // of a style, for the session; the object's own style has none, and takes none
    bool enabled = false;
    CSYS_disp_obj_geom_decorations_t decorations{};
    double arc_radius = 0, axis_length = 0;
};
Defaults GetDefaultDecorations(CSYS_disp_obj_decorations_style_e style);
void SetDefaultDecorations(CSYS_disp_obj_decorations_style_e style, const Defaults& defaults);
void ResetDecorations();  // of all styles

// An object with a line width of its own has that for its lines; a thick one has thicker shafts, too.
void ApplyObjectOverrides(tag_t object, CSYS_disp_obj_geom_decorations_t& decorations, int& line_width);
CGP_coordinate_system_decorations_s ConvertToCgpDecorations(const CSYS_disp_obj_geom_decorations_t& decorations);

}  // namespace QDS::Display::CsysDecorations

// The shaft and the head. Gap and head shrink alike where the axis is too short for them.
std::array<DISP_OBJ_linear_pipe_s, 2> CGP_make_axis_pipes(double length, const QDS::Math::Point3& origin,
                                                          const QDS::Math::Vector3& axis,
                                                          const CGP_coordinate_system_decorations_s& decorations);

enum CGP_coordinate_system_flag_e {
    CGP_coloured_axes = 1,
    CGP_vivid_axes = 4,    // coloured, too
    CGP_axes_are_bars = 8  // others draw them: only arcs and labels are left
};
struct CGP_coordinate_system_s {
    QDS::Math::Point3 origin;
    QDS::Math::Matrix3 matrix;  // an axis without length is left out, with its arcs
    double axis_length, arc_radius;
    std::array<std::string, 3> labels{};
    std::array<int, 3> colours{};
    int flags = 0;
    CGP_coordinate_system_decorations_s decorations{};
};
void DSS_PRIM_draw_coordinate_system(const CGP_coordinate_system_s& csys, const DISP_OBJ_context_s& context);
