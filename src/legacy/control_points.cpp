/*
 * Marks the characteristic points of curves on the screen and decides what a pick near them means.
 * For a pick, b405z gets a point from b405, has the curve's points shown, and lets means_object
 * tell by distance whether the object or the point was meant. The answer goes out as a status code
 * and as text in the status area.
 */
#include <cmath>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelaid/px.h"
#include "modelstore/solid_kinds.h"
#include "numerix/arrays.h"
#include "qdutilsint/legacy/points.h"
#include "tracer/em.h"
#include "viewkit/dss_temp.h"
#include "viewkit/map.h"
#include "widgetry/selection/sel_legacy.h"

using namespace QDS;
using Math::Point3;

// ---- Showing them ----
void b405z_show_control_points(tag_t curve) {
    const int type = RM_ask_entity_type(curve);
    int status;
    if (type == RM_spline) return display_curve_knot_points(curve, &status);
    if (!RM_is_curve_type(type)) return;
    const bool round = type == RM_arc || (type == RM_conic && RM_ask_entity_subtype(curve) == RM_ellipse);
    // A closed circle or ellipse has no ends to show, so it gets this single point. Open ones get
    // both ends and the em0220 point, and other conics just the ends.
    if (round && em05(curve) == EM_closed) return gt502_adjust(em0210(curve));
    for (const Point3& end : em20(curve)) gt502_adjust(end);
    if (round || type == RM_line) gt502_adjust(em0220(curve));
}

void display_curve_knot_points(tag_t curve, int* status) {
    constexpr int knot_marker = 4;
    const std::vector<Point3> knots = BCEV_eval_unique_knot_points(curve);
    if (!knots.empty()) DSS_TEMP_display_markers(knots, knot_marker);
    *status = knots.empty() ? -1 : 0;
}

void bcui_display_sketch_bcurve_pts(tag_t curve) {
    constexpr int point_marker = 1, dimension = 3;
    // Such a curve is marked at its two ends, without reading its defining data.
    if (!bc_is_spline_parameterized(curve)) {
        const auto [start, end] = em20(curve);
        return DSS_TEMP_display_markers({start, end}, point_marker);
    }
    const BC_df_data_s data = BC_read_df_data(curve);
    if (data.dimension != dimension)
        ERROR_internal("bcui_gen_qdutilsint", __LINE__, "Dimension Of Defining Points Invalid");
    const Math::Transform seen = PX_ask_seen_transform(curve);
    std::vector<Point3> points;
    // Coordinates lie in one flat array, three to a point. The bound leaves out an incomplete
    // rest: of 7 numbers, points are read at 0 and 3, and 6 + 3 > 7 ends the loop.
    for (std::size_t at = 0; at + dimension <= data.coordinates.size(); at += dimension)
        points.push_back(seen(Point3{data.coordinates[at], data.coordinates[at + 1], data.coordinates[at + 2]}));
    DSS_TEMP_display_markers(points, point_marker);
}

// ---- Picking them ----
static bool means_object(tag_t object, const Point3& its_point, const Point3& pick) {
    const int type = RM_ask_entity_type(object), form = EM_ask_curve_type(object);
    const bool round_edge = type == RM_solid && (form == Zelt::a_circle || form == Zelt::an_ellipse);
    // A closed round object is meant unless the pick is near its em0210 point. An open round edge
    // always counts as the object; for the rest the distance to the point found decides.
    if ((type == RM_arc || type == RM_conic || round_edge) && em05(object) == EM_closed)
        return !SEL_is_in_ball(em0210(object), pick);
    return round_edge || !SEL_is_in_ball(its_point, pick);
}

static int report(int status, const char* text) {
    mtStatusAreaImmediate(nat110(text));
    return status;
}

void b405z(const tag_t* object, const double pick[3], double point[3], int* status) {
    // Without an object just the status is set; point keeps its old contents.
    if (!*object) {
        *status = report(B405_screen_position, "Screen position specified");
        return;
    }
    const Point3 picked = QDS::Math::read_point(pick), taken = b405(*object, picked);
    write(taken, point);
    b405z_show_control_points(*object);
    if (means_object(*object, taken, picked))
        *status = report(B405_object, "Object selected");
    else if (RM_is_solid(*object, RM_body))
        *status = report(B405_object, "Point specified ");
    else
        *status = report(B405_control_point, "Control point specified");
}
