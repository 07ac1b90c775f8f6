/*
 * Turns a menu entry into a plane and a normal back into its entry. The work coordinate system and
 * the views are known in the displayed part's space, so in_work_part converts them before they are
 * used or compared. The Z axis of a returned system is the plane's normal.
 */
#include "shapeaid/named_planes.h"

#include <algorithm>

#include "corebase/l10n.h"
#include "modelstore/context.h"
#include "numerix/wcs.h"
#include "shapeaid/pickers.h"
#include "viewkit/dss_view.h"
#include "widgetry/dialogs/mt_codes.h"

using namespace QDS;
using Math::Point3, Math::Vector3;

static Math::Transform in_work_part(const Point3& origin, const Math::Matrix3& axes) {
    Math::Transform at;
    CONTEXT_adjust_point(CONTEXT_displayed_space, origin, CONTEXT_work_space, at.origin);
    CONTEXT_adjust_matrix(CONTEXT_displayed_space, axes, CONTEXT_work_space, at.axes);
    return at;
}

// Stands in the order of UI_plane_e, so an entry's position is its value.
std::vector<std::string> UI_ask_plane_names() {
    return {"XC Plane", "YC Plane", "ZC Plane", "General Plane", "View Plane"};
}
Math::Transform UI_ask_work_system() { return in_work_part(wcs.origin, wcs.axes); }

UI_plane_e UI_name_plane(const Vector3& normal) {
    const auto lies_along = [&](const Vector3& axis) {
        // Either sense will do: for the axis (0,0,1), the normal (0,0,-1) differs by 2 but sums to
        // 0, which is within the tolerance.
        return std::min(VEC3_mag(normal - axis), VEC3_mag(normal + axis)) <= VEC3_length_tolerance;
    };
    const Math::Matrix3 axes = in_work_part({}, wcs.axes).axes;
    if (lies_along(axes.x)) return UI_x_plane;
    if (lies_along(axes.y)) return UI_y_plane;
    if (lies_along(axes.z)) return UI_z_plane;
    // Asked last, so a plane that suits both an axis and the view is named by the axis.
    const tag_t view = DSS_VIEW_ask_work_view();
    return view && lies_along(in_work_part({}, DSS_VIEW_ask_3x3(view)).axes.z) ? UI_view_plane : UI_general_plane;
}

std::optional<Math::Transform> UI_ask_named_plane(int name, tag_t* object) {
    Math::Transform plane = UI_ask_work_system();
    // Copies the axes, so the assignments below can reorder them without overwriting their source.
    const auto [x, y, z] = plane.axes;
    // Turns the axes in a cycle, which puts X last as the normal and keeps the system's
    // handedness. The Z plane needs no change.
    if (name == UI_x_plane) plane.axes = {y, z, x};
    if (name == UI_y_plane) plane.axes = {z, x, y};
    if (name == UI_view_plane) {
        const tag_t view = DSS_VIEW_ask_work_view();
        if (!view) return {};
        plane.axes = in_work_part({}, DSS_VIEW_ask_3x3(view)).axes;
    }
    tag_t chosen = NULL_TAG;
    if (name == UI_general_plane &&
        UI_DPLANE_CONSTR_ask_plane(nat110("Select a plane"), nat110("General Plane"), &plane, &chosen) != MT_OK)
        return {};
    if (object) *object = chosen;
    return plane;
}
