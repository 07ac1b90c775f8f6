/*
 * Rounds positions in the model to the nearest step of one grid that all callers share through
 * UIPOS_grid(). The position is first found in the view or on a plane, and only then snapped.
 */
#include "widgetry/windows/uipos_grid.h"

#include <cmath>

#include "numerix/wcs.h"

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;

UIPOS_grid_s& UIPOS_grid() {
    static UIPOS_grid_s grid;
    return grid;
}

static Point3 snap_to_grid(const Point3& point, const Matrix3& axes) {
    const double spacing = UIPOS_grid().spacing;
    if (spacing <= 0) return point;
    const Vector3 local = axes * (point - wcs.origin);
    // Takes off the signed distance to the nearest step: at spacing 10, a local x of 27 has the
    // remainder -3 and goes to 30. The third axis is left alone, so a point on the plane stays on
    // it.
    return point - std::remainder(local.x, spacing) * axes.x - std::remainder(local.y, spacing) * axes.y;
}
Point3 UIPOS_in_view_with_snap(const Point3& vdc, int vseq, const Matrix3& axes) {
    return snap_to_grid(UIPOS_in_view(vdc, vseq), axes);
}
Point3 UIPOS_in_plane_with_snap(const Point3& vdc, int vseq, const Point3& on_plane, const Matrix3& axes) {
    return snap_to_grid(UIPOS_project_onto_plane(vdc, on_plane, axes, vseq), axes);
}

bool UIPOS_project_onto_wcs_plane(const Point3& vdc, int vseq, bool snap, Point3* point) {
    *point = snap ? UIPOS_in_plane_with_snap(vdc, vseq, wcs.origin, wcs.axes) : UIPOS_in_wcs_plane(vdc, vseq);
    const Vector3& sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)).z;
    return std::abs(VEC3_dot(sight, wcs.axes.z)) >= VEC3_length_tolerance;
}
