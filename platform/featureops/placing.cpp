#include "featureops/placing.h"

#include <cmath>
#include <utility>

#include "featureops/pivot.h"
#include "featureops/sizes.h"
#include "numerix/to_zelt.h"

using namespace QDS;

bool Placing::are_parallel(const Math::Matrix3& a, const Math::Matrix3& b) {
    constexpr double noise = 1e-9;
    return VEC3_mag(a.x - b.x) + VEC3_mag(a.z - b.z) < noise;
}

std::optional<Zelt::Frame> Placing::ask_plane(const MODL_feature* feature, const Math::Transform& origin) {
    const bool is_on_face = MODL_ask_rules(feature).stands_on == MODL_on_face && feature->GetStart().scale;
    const auto on = is_on_face ? feature->GetReferences() : std::vector<MODL_reference_s>();
    const Zelt::Shape face = on.empty() ? nullptr : static_cast<const RM_entity*>(on.front().object)->GetShape();
    if (!face) return {};
    const Zelt::Result<Zelt::Frame> plane = MODL_ask_frame_on(feature->GetType(), face, origin);
    return plane ? std::optional(*plane) : std::nullopt;
}
std::optional<Zelt::Frame> Placing::ask_plane_in_part(const MODL_feature* feature) {
    return ask_plane(feature, feature->GetOrigin());
}
MODL_place_s Placing::ask_spot(Zelt::Vec3 point, const Zelt::Frame& plane) {
    return {dot(point - plane.origin, plane.x), dot(point - plane.origin, plane.y)};
}
void Placing::set_number(OM::Value<MODL_place_s>* place, double MODL_place_s::*number, double length) {
    MODL_place_s now = *place;
    if (std::exchange(now.*number, length) != length) *place = now;
}

Math::Vector3 Placing::ask_unturned(const MODL_feature* feature, const Math::Vector3& axis,
                                    const Math::Transform& carrier, const Math::Transform& noted) {
    return noted.scale && carrier.scale ? noted(carrier.inverse()(axis)) : feature->GetOrigin().inverse()(axis);
}
Math::Point3 Placing::ask_unturned_origin(const Math::Transform& start, const std::optional<Math::Point3>& pivot,
                                          const Math::Transform& carrier, const Math::Transform& noted) {
    if (!pivot) return start.origin;
    return start(*pivot) - noted(carrier.inverse()(start(*pivot - Math::Point3())));
}
bool Placing::turns_about(const Math::Vector3& axis, const Math::Transform& then, const Math::Transform& now) {
    return VEC3_mag(now(then.inverse()(axis)) - axis) < noise_of_places;
}
std::optional<double> Placing::ask_gone(const MODL_feature* carrying, const Math::Vector3& axis,
                                        const Math::Transform& now, const Math::Transform& then,
                                        MODL_placement::Model* model, const std::optional<Math::Point3>& standing) {
    if (turns_about(axis, then, now)) return VEC3_dot(now.origin - then.origin, axis);
    const MODL_feature* turning = MODL_ask_turning(carrying);
    if (!turning) {
        const std::optional<Math::Point3> origin = MODL_ask_origin_then(carrying, then.axes, {}, model);
        return origin ? std::optional(VEC3_dot(*origin - then.origin, axis)) : std::nullopt;
    }
    auto pivot = MODL_ask_pivot(carrying, turning, model);
    if (pivot && standing && !MODL_has_steady_point(turning)) pivot = carrying->GetStart().inverse()(*standing);
    if (!pivot) return {};
    return VEC3_dot(ask_unturned_origin(now, pivot, now, then) - then.origin, axis);
}
