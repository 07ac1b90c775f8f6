#include "spacework/point_on_sight.h"

#include <algorithm>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"

using namespace QDS;
using Math::Point3, Math::Vector3;

std::optional<Point3> POINT_project_to_closest_on_surface(const POINT_surface_data_s& surface, const Point3& point,
                                                          const Vector3& direction) {
    const auto places =
        Zelt::crossings(*Zelt::datum_axis(to_zelt(point), to_zelt(direction)), PX_ask_seen_shape(surface.face));
    if (places->empty()) return {};
    return Math::to_point(
        std::ranges::min(*places, {}, [&](Zelt::Vec3 place) { return length(place - to_zelt(point)); }));
}

std::optional<Point3> POINT_ask_closest_to_line(tag_t object, const Point3& point, const Vector3& direction) {
    const auto ruler = Zelt::distance(PX_ask_seen_shape(object), *Zelt::datum_axis(to_zelt(point), to_zelt(direction)));
    return ruler ? std::optional(Math::to_point(ruler->a)) : std::nullopt;
}
