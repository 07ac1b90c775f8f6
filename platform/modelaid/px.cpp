#include "modelaid/px.h"

#include "numerix/to_zelt.h"

using QDS::Math::Point3;
using QDS::Math::to_point;
using namespace QDS;

tag_t PX_ask_unit_part(tag_t part) { return part == CONTEXT_ask_work_part() ? CONTEXT_ask_root_part() : part; }

// Where the work part isn't the displayed one, its objects are seen in another unit.
static Zelt::Shape in_displayed_space(const RM_entity& object) {
    const tag_t part = OM_ask_object_tag(object.GetPart());
    if (part == PX_ask_unit_part(part)) return object.GetShape();
    const auto seen = [](const Point3& point) {
        Point3 adjusted;
        CONTEXT_adjust_point(CONTEXT_work_space, point, CONTEXT_displayed_space, adjusted);
        return adjusted;
    };
    const Point3 origin = seen({});
    if (seen({1, 0, 0}) == Point3{1, 0, 0} && origin == Point3()) return object.GetShape();
    const Math::Matrix3 axes{seen({1, 0, 0}) - origin, seen({0, 1, 0}) - origin, seen({0, 0, 1}) - origin};
    return *Zelt::moved(object.GetShape(), to_zelt(origin, axes));
}

Zelt::Shape PX_ask_seen_shape(tag_t tag, const double* m) {
    const auto* object = TAG_ask<RM_entity>(tag);
    if (!object) return nullptr;
    const Zelt::Shape shape = in_displayed_space(*object);
    if (!m) return shape;
    return *Zelt::moved(shape, {{m[3], m[7], m[11]}, {m[0], m[4], m[8]}, {m[1], m[5], m[9]}, {m[2], m[6], m[10]}});
}

Point3 PX_ask_point_on(tag_t object) {
    const Zelt::Shape shape = PX_ask_seen_shape(object);
    const auto whole = Zelt::mass(shape);  // a datum has none
    const Zelt::Vec3 middle = whole ? whole->axes.origin : Zelt::form(shape)->at.origin;
    const auto spot = Zelt::project(shape, middle);
    return to_point(spot ? spot->point : middle);
}

int pxclso_xfrm(tag_t a, const Point3& near_a, const double* transform_a, tag_t b, const Point3& near_b,
                const double* transform_b, Point3 closest[2]) {
    const Zelt::Ruler help{to_zelt(near_a), to_zelt(near_b)};
    const auto ruler =
        Zelt::distance(PX_ask_seen_shape(a, transform_a), PX_ask_seen_shape(b, transform_b), Zelt::nearest, &help);
    if (!ruler) return ruler.error.code;
    closest[0] = to_point(ruler->a);
    closest[1] = to_point(ruler->b);
    return 0;
}
int pxclpt_xfrm(const Point3& point, tag_t object, const double* transform, Point3* closest) {
    const auto ruler = Zelt::distance(*Zelt::point(to_zelt(point)), PX_ask_seen_shape(object, transform));
    if (ruler) *closest = to_point(ruler->b);
    return ruler.error.code;
}
