// Pipes, of which the methods of display objects make their shapes: how they are drawn, bounded and hit.
#pragma once
#include <optional>
#include <span>

#include "viewkit/disp_obj.h"
#include "viewkit/dss_prim.h"

struct DISP_OBJ_linear_pipe_s {  // a cylinder or a cone
    DISP_OBJ_offset_point_s start{};
    QDS::Math::Vector3 direction{};
    double length = 0;
    double radii[2] = {};          // at its start and its end, in inches; without any it is a line
    bool length_in_inches = true;  // else in the model
    bool pointed = false;          // it ends in the head of an arrow
};
struct DISP_OBJ_angular_pipe_s {
    DSS_arc_s arc;             // its axis, in the model
    double diameters[2] = {};  // at its start and its end, in inches
};

// Of a bar or a line and its geometry, without thickness. None for any other type or subtype.
std::optional<DISP_OBJ_linear_pipe_s> DISP_OBJ_ask_pipe_of_axis(int type, int subtype, const void* data);
DISP_OBJ_line_s DISP_OBJ_ask_axis_of_pipe(const DISP_OBJ_linear_pipe_s& pipe, tag_t view);

// ---- Drawing, in the normal pass ----
bool DISP_OBJ_draw_geometry_for_linear_pipe(const DISP_OBJ_linear_pipe_s& pipe, const DISP_OBJ_context_s& context);
bool DISP_OBJ_draw_geometry_for_angular_pipe(const DISP_OBJ_angular_pipe_s& pipe, const DISP_OBJ_context_s& context);

// ---- Bounds ----
DISP_OBJ_box_s DISP_OBJ_unite_boxes(const DISP_OBJ_box_s& a, const DISP_OBJ_box_s& b);
DISP_OBJ_box_s DISP_OBJ_ask_bounding_box_for_linear_pipe(const DISP_OBJ_linear_pipe_s& pipe, tag_t view);

struct DISP_OBJ_fit_s {  // what a view has to hold
    tag_t view;
    std::vector<QDS::Math::Point3> points{};  // in its space
};
void DISP_OBJ_add_screen_points_to_fit_for_linear_pipe(const DISP_OBJ_linear_pipe_s& pipe, DISP_OBJ_fit_s* fit);

// ---- Hits, in the space of a view and without its depth ----
struct DISP_OBJ_pick_s {
    tag_t view;
    QDS::Math::Point3 pointer;
    double aperture;  // the diameter within which it hits

    struct Hit {
        double distance_squared;
        QDS::Math::Point3 screen_point, model_point;
    };
    std::optional<Hit> nearest{};
};
// Whether the shape lies within the aperture. It then becomes the nearest hit, unless there is a nearer one.
bool DISP_OBJ_ask_distance_squared_for_linear_pipe(const DISP_OBJ_linear_pipe_s& pipe, DISP_OBJ_pick_s* pick);
bool DISP_OBJ_ask_distance_squared_for_polyline(std::span<const QDS::Math::Point3> points, DISP_OBJ_pick_s* pick);

enum DISP_OBJ_criterion_e { DISP_OBJ_outside = 1, DISP_OBJ_inside = 2, DISP_OBJ_touching = 3 };
struct DISP_OBJ_region_s {
    tag_t view;
    DISP_OBJ_box_s rectangle;
    int criterion = DISP_OBJ_inside;  // how a shape has to lie to pass: wholly outside, wholly inside, or not outside
};
bool DISP_OBJ_test_selection_region_for_linear_pipe(const DISP_OBJ_linear_pipe_s& pipe,
                                                    const DISP_OBJ_region_s& region);
bool DISP_OBJ_test_selection_region_for_polyline(std::span<const QDS::Math::Point3> points,
                                                 const DISP_OBJ_region_s& region);
