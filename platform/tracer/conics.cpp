/*
 * Finds centres and points of conics from their forms. Where a curve has no centre of its own, one
 * is worked out from three of its points, flattened along the direction of view. Points by angle
 * are computed in the conic's own axes and then placed in space.
 */
#include "tracer/conics.h"

#include <cmath>

#include "numerix/to_zelt.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3, Math::Vector3, Math::to_point;

std::optional<Point3> CONIC_centre(const Zelt::Shape& shape) {
    const Zelt::Form form = *Zelt::form(shape);
    // A hyperbola is let through without asking for its centre, as its form's origin serves.
    if (form.kind != Zelt::a_hyperbola && !Zelt::centre(shape)) return std::nullopt;
    return to_point(form.at.origin);
}

std::optional<Point3> CONIC_centre_as_seen(const Zelt::Shape& curve, Vector3 direction) {
    if (const auto centre = CONIC_centre(curve)) return centre;
    VEC3_unitize(direction);
    const Point3 start = to_point(*Zelt::along(curve, 0));
    const auto chord_to = [&](double share) {
        const Vector3 chord = to_point(*Zelt::along(curve, share)) - start;
        // Taking away the part along the view leaves the chord as it is seen.
        return chord - VEC3_dot(chord, direction) * direction;
    };
    const Vector3 a = chord_to(1.0 / 3), b = chord_to(2.0 / 3);
    Vector3 normal = VEC3_cross(a, b);
    const double area = VEC3_unitize(normal);
    // The three points look as if in one line, so no circle passes through them.
    if (!area) return std::nullopt;
    // The centre of the circle through the start, a and b. With a = (2,0) and b = (0,2) the area
    // is 4, and the centre lies at (1,1) from the start.
    return start + 0.5 / area * VEC3_cross(VEC3_dot(a, a) * b - VEC3_dot(b, b) * a, normal);
}

std::optional<Point3> CONIC_point_at_angle(const Zelt::Form& conic, double angle) {
    if (conic.kind != Zelt::a_circle && conic.kind != Zelt::an_ellipse) return std::nullopt;
    const double x = std::cos(angle), y = std::sin(angle);
    // The angle is that of the ray, not the ellipse's own parameter. With radii 2 and 1, 45
    // degrees gives a reach of about 1.265, at (0.894, 0.894).
    const double reach =
        conic.kind == Zelt::a_circle ? conic.radius : 1 / std::hypot(x / conic.radius, y / conic.second);
    return to_point(conic.at({reach * x, reach * y, 0}));
}
