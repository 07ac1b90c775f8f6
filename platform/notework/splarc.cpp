#include "notework/splarc.h"

#include <algorithm>
#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "viewkit/map.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

int ANN_SPLARC_ask_curve_type(tag_t object) {
    const Zelt::Kind kind = Zelt::form(PX_ask_seen_shape(object))->kind;
    if (!Zelt::is_curve(kind)) return ANN_no_curve;
    if (kind == Zelt::a_circle) return ANN_true_arc;
    return kind == Zelt::an_ellipse || kind == Zelt::a_spline ? ANN_maybe_arc : ANN_never_arc;
}

bool ANN_SPLARC_is_object_a_valid_arc(tag_t object, tag_t view) {
    constexpr int samples = 24;
    constexpr double share_of_radius = 1e-3;  // by which it may lie off the circle
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    std::vector<Point3> points;
    for (int i = 0; i < samples; ++i) {
        const Point3 point = Math::to_point(*Zelt::along(shape, i / (samples - 1.0)));
        const Point3 seen = MAP_model_to_view(view, point);
        points.push_back(view ? Point3{seen.x, seen.y, 0} : point);
    }
    const Vector3 a = points[samples / 3] - points[0], b = points[2 * samples / 3] - points[0];
    Vector3 normal = VEC3_cross(a, b);
    const double area = VEC3_unitize(normal, share_of_radius * VEC3_mag(a) * VEC3_mag(b));
    if (!area) return false;  // it looks straight
    const Point3 centre = points[0] + 0.5 / area * VEC3_cross(VEC3_dot(a, a) * b - VEC3_dot(b, b) * a, normal);
    const double radius = VEC3_mag(points[0] - centre);
    return std::ranges::all_of(points, [&](const Point3& point) {
        const Vector3 spoke = point - centre;
        return std::hypot(VEC3_mag(spoke) - radius, VEC3_dot(spoke, normal)) <= share_of_radius * radius;
    });
}
