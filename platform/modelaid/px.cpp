#include "modelaid/px.h"

#include "numerix/to_zelt.h"
#include "occtree/occ.h"

using QDS::Math::Point3;
using QDS::Math::to_point;
using namespace QDS;

Math::Transform PX_ask_seen_transform(tag_t object) {
    const Math::Transform in_its_part = OCC_ask_transform_of_occurrence(object);
    const bool in_work_part = CONTEXT_ask_in_context() && PART_ask_part_of_object(object) == CONTEXT_ask_work_part();
    return in_work_part ? CONTEXT_ask_transform(CONTEXT_work_space, CONTEXT_displayed_space)(in_its_part) : in_its_part;
}

static Zelt::Shape moved(const Zelt::Shape& shape, const Math::Transform& transform) {
    return !shape || transform == Math::Transform() ? shape : *Zelt::moved(shape, to_zelt(transform));
}

static Zelt::Shape in_displayed_space(tag_t object) {
    if (const auto* entity = PART_ask_shown<RM_entity>(object))
        return moved(entity->GetShape(), PX_ask_seen_transform(object));
    std::vector<Zelt::Shape> bodies;
    for (const tag_t body : OCC_ask_bodies_of_part_occ(object)) bodies.push_back(in_displayed_space(body));
    return bodies.empty() ? nullptr : *Zelt::group(bodies);
}

Zelt::Shape PX_ask_seen_shape(tag_t object, const double* transform) {
    return moved(in_displayed_space(object), transform ? Math::Transform::from_4x4(transform) : Math::Transform());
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
