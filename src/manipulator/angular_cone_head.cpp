/*
 * Draws a turning arrow in each listed view: a dashed line along dir1, an arc of 60 degrees from
 * dir1 towards dir2, and a pipe narrowing to radius 0 where the arc ends.
 */
#include "qdutilsint/manipulator/angular_cone_head.h"

#include <cmath>
#include <numbers>

#include "viewkit/dss_prim.h"
#include "viewkit/dss_view.h"

using QDS::Math::Point3, QDS::Math::Vector3;

void draw_angular_cone_head(int* colour, double origin[3], double* size, double dir1[3], double dir2[3],
                            CONTEXT_geometry_e context) {
    constexpr double sweep = std::numbers::pi / 3, head_length = 0.3, head_radius = 0.08;  // the last two of the size
    // Only work space input is transformed; for other contexts the origin and directions are used
    // as given.
    const auto seen = context == CONTEXT_work_space ? CONTEXT_ask_transform(context, CONTEXT_displayed_space)
                                                    : QDS::Math::Transform();
    const Point3 centre = seen(Point3{origin[0], origin[1], origin[2]});
    Vector3 x = seen(Vector3{dir1[0], dir1[1], dir1[2]}), y = seen(Vector3{dir2[0], dir2[1], dir2[2]});
    VEC3_unitize(x);
    VEC3_unitize(y);
    // The derivative of the arc at its end. For x = (1, 0) and y = (0, 1) it is about (-0.87,
    // 0.5), the way the head points.
    const Vector3 tangent = std::cos(sweep) * y - std::sin(sweep) * x;
    const DSS_style_s style{*colour};

    for (const tag_t view : DSS_VIEW_ask_list_of_views()) {
        const DSS_canvas temporary(view, NULL_TAG);
        // Worked out per view, as the same size can mean another length in each.
        const double radius = DSS_ask_length_in_view(DSS_VIEW_ask_active_vseq_of_tag(view), *size);
        const Point3 end = centre + radius * (std::cos(sweep) * x + std::sin(sweep) * y);
        DSS_PRIM_draw_line(centre, centre + radius * x, {*colour, DSS_dashed});
        DSS_PRIM_draw_arc({centre, x, y, radius, 0, sweep}, style);
        DSS_PRIM_draw_pipe({end - head_length * radius * tangent, end}, head_radius * *size, 0, style);
    }
}
