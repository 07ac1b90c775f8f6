// How a preview looks at the model.
#include <cmath>
#include <numbers>

#include "corebase/error.h"
#include "modelaid/px.h"
#include "numerix/rotation.h"
#include "numerix/to_zelt.h"
#include "qdutilsint/windows/pvt_objects.h"
#include "src/windows/internal.h"
#include "viewkit/orient.h"

using namespace QDS;
using Math::Matrix3, Math::Point3, Math::Transform, Math::Vector3;

// Takes the snapshot that PVT_move_view starts from, so it has to run before the first move and
// again after each lasting change of the view.
void PVT__note_reference_orientation(PVT_view_info_s* info) {
    info->reference_matrix = DSS_VIEW_ask_3x3(info->view_added);
    info->reference_translation = DSS_VIEW_ask_translation(info->view_added);
    info->reference_scale = DSS_VIEW_ask(info->view_added).scale;
}

void PVT__apply_orientation(PVT_view_info_s* info, const PVT_view_prefs_s& prefs) {
    ERROR_check(info->view_added, "pvt", "view != NULL_TAG");
    if (!info->apply_saved_orientation || !PVT_preview_is_visible(info)) return;
    auto* view = TAG_ask<VIEW_view>(info->view_added);
    view->clip = prefs.xy_clipping;
    view->perspective = prefs.perspective;
    DSS_VIEW_orient(info->view_added, prefs.matrix, prefs.translation, prefs.scale);
}

// ---- Towards an entity ----
namespace {
// A point on an entity and the direction in which the entity faces there, both in model
// coordinates.
struct Ray {
    Point3 point;
    Vector3 direction;
};
}  // namespace

// Empty for other types of entity and when the shape gives no projection or form; the view is then
// left as it is.
static std::optional<Ray> ask_ray(tag_t entity) {
    const int type = RM_ask_entity_type(entity);
    if (type == RM_solid && RM_ask_entity_subtype(entity) == RM_face) {
        // The point is projected onto the seen shape so that the normal is taken at the very spot
        // returned.
        if (const auto spot = Zelt::project(PX_ask_seen_shape(entity), Math::to_zelt(PX_ask_point_on(entity))))
            return Ray{Math::to_point(spot->point), Math::to_vector(spot->normal)};
    } else if (type == RM_datum_axis || type == RM_datum_plane) {
        if (const auto form = Zelt::form(PX_ask_seen_shape(entity)))
            return Ray{Math::to_point(form->at.origin), Math::to_vector(form->at.z)};
    }
    return {};
}

void PVT_orient_view_to_entity(PVT_view_info_s* info, tag_t entity) {
    constexpr Vector3 to_user{0, 0, 1}, up{0, 1, 0};
    constexpr double tilt = std::numbers::pi / 6;  // seen straight on, a face would show no depth
    const auto ray = PVT_preview_is_visible(info) ? ask_ray(entity) : std::nullopt;
    if (!ray) return;
    const DSS_view_s& sight = DSS_VIEW_ask(info->view_added);
    // From here on directions are in view coordinates, where the user is along z.
    const Vector3 direction = sight.axes * ray->direction;
    Vector3 axis = VEC3_cross(direction, to_user);
    // The cross product vanishes when the entity already faces the user or faces straight away,
    // and then any axis across the line of sight will do.
    if (!VEC3_unitize(axis)) axis = up;
    // A face looking along x is 90 degrees from the user and is turned by 60, stopping 30 short.
    // One seen straight on has an angle of 0 and is turned by -30.
    const double angle = VEC3_angle_between(direction, to_user, axis) - tilt;
    const Matrix3 matrix = MTX3_multiply(sight.axes, MTX3_rot_about_axis(axis, angle));
    // This translation cancels the rotated point, which therefore lands on the view's origin; the
    // scale is kept.
    DSS_VIEW_orient(info->view_added, matrix, matrix * (Point3() - ray->point), sight.scale);
}

// ---- By transforms ----
void PVT_orient_view_using_transforms(PVT_view_info_s* info, const double old_transform[16],
                                      const double new_transform[16]) {
    const auto is_same = [](double a, double b) { return std::abs(a - b) <= VEC3_length_tolerance; };
    if (std::equal(old_transform, old_transform + 16, new_transform, is_same)) return;
    // Undoes the old transform and then does the new one: with shifts along x of 10 before and 15
    // now, the view gets a shift of 5.
    DSS_VIEW_transform_view_by_transform(
        info->view_added, Transform::from_4x4(new_transform)(Transform::from_4x4(old_transform).inverse()));
    PVT__note_reference_orientation(info);
    info->saved_matrix = info->reference_matrix;
}

// Starts from the reference each time, so the transforms of successive calls do not add up: a
// shift of 5 followed by one of 8 ends at 8, not 13.
void PVT_move_view(const double transform[16], PVT_view_info_s* info) {
    if (!DSS_VIEW_is_displayed(info->view_added)) return;
    DSS_VIEW_orient(info->view_added, info->reference_matrix, info->reference_translation, info->reference_scale);
    DSS_VIEW_transform_view_by_transform(info->view_added, Transform::from_4x4(transform));
}
