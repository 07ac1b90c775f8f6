#include "widgetry/uipos_grid.h"

#include <algorithm>
#include <cmath>

#include "numerix/wcs.h"

using QDS::Math::Matrix3, QDS::Math::Point3, QDS::Math::Vector3;

UIPOS_grid_s& UIPOS_grid() {
    static UIPOS_grid_s grid;
    return grid;
}

Point3 UIPOS_in_plane_with_snap(const Point3& vdc, int vseq, const Point3& on_plane, const Matrix3& axes) {
    const Point3 point = UIPOS_project_onto_plane(vdc, on_plane, axes, vseq);
    const double spacing = UIPOS_grid().spacing;
    if (spacing <= 0) return point;
    const Vector3 local = axes * (point - wcs.origin);
    return point - std::remainder(local.x, spacing) * axes.x - std::remainder(local.y, spacing) * axes.y;
}

static Matrix3 ask_most_normal_plane(const Matrix3& axes, int vseq) {
    const Vector3 sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)).z;
    Matrix3 best = axes;
    for (const Matrix3& plane : {Matrix3{axes.y, axes.z, axes.x}, Matrix3{axes.z, axes.x, axes.y}})
        if (std::abs(VEC3_dot(plane.z, sight)) > std::abs(VEC3_dot(best.z, sight)) + VEC3_length_tolerance)
            best = plane;
    return best;
}

Point3 UIPOS_in_wcs_grid_or_most_normal_plane(const Point3& vdc, int vseq, const Point3& on_plane, const Matrix3& axes,
                                              bool snap) {
    const Point3 base = UIPOS_grid().shown ? wcs.origin : on_plane;
    const Matrix3 plane = UIPOS_grid().shown ? wcs.axes : ask_most_normal_plane(axes, vseq);
    return snap ? UIPOS_in_plane_with_snap(vdc, vseq, base, plane) : UIPOS_project_onto_plane(vdc, base, plane, vseq);
}

bool UIPOS_project_onto_wcs_plane(const Point3& vdc, int vseq, bool snap, Point3* point) {
    *point = snap ? UIPOS_in_plane_with_snap(vdc, vseq, wcs.origin, wcs.axes) : UIPOS_in_wcs_plane(vdc, vseq);
    const Vector3& sight = DSS_VIEW_ask_3x3(DISPLAY_ask_tag_of_active_vseq(vseq)).z;
    return std::abs(VEC3_dot(sight, wcs.axes.z)) >= VEC3_length_tolerance;
}
