#include "modelaid/px.h"

#include <algorithm>
#include <cmath>

#include "modelstore/figure.h"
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

std::vector<Zelt::Placed> PX_ask_placed(tag_t object) {
    if (const auto* entity = PART_ask_shown<RM_entity>(object)) {
        if (!entity->GetShape()) return {};
        return {{entity->GetShape(), 1, to_zelt(PX_ask_seen_transform(object))}};
    }
    std::vector<Zelt::Placed> bodies;
    for (const tag_t body : OCC_ask_bodies_of_part_occ(object))
        for (Zelt::Placed& placed : PX_ask_placed(body)) bodies.push_back(std::move(placed));
    return bodies;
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

// ---- Objects that draw themselves ----
static const RM_figure_s* ask_figure(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    return entity ? RM_ask_figure(*entity) : nullptr;
}
static Point3 ask_closest(const RM_figure_s& figure, const Math::Transform& place, const Point3& point) {
    Point3 closest = point;
    double least = INFINITY;
    const auto offer = [&](const Point3& at) {
        if (const double distance = VEC3_mag(at - point); distance < least) least = distance, closest = at;
    };
    for (const RM_figure_s::Line& line : figure.lines)
        for (std::size_t i = 1; i < line.points.size(); ++i) {
            const Point3 from = place(line.points[i - 1]);
            const Math::Vector3 along = place(line.points[i]) - from;
            const double size = VEC3_dot(along, along);
            offer(from + (size > 0 ? std::clamp(VEC3_dot(point - from, along) / size, 0., 1.) : 0) * along);
        }
    figure.for_all_points([&](const Point3& at) { offer(place(at)); });
    return closest;
}

// ---- Asking ----
Point3 PX_ask_point_on(tag_t object) {
    if (const RM_figure_s* figure = ask_figure(object)) {
        const Math::Transform place = PX_ask_seen_transform(object);
        if (!figure->lines.empty()) return place(figure->lines[0].points[figure->lines[0].points.size() / 2]);
        return ask_closest(*figure, place, place.origin);
    }
    const auto whole = Zelt::weigh(PX_ask_placed(object));  // a datum has none
    if (whole && (OCC_is_part_occurrence(object) || ES_solid_is_a_solid_body(object)))
        return to_point(whole->axes.origin);
    const Zelt::Shape shape = PX_ask_seen_shape(object);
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
    if (const RM_figure_s* figure = ask_figure(object)) {
        const Math::Transform moved = transform ? Math::Transform::from_4x4(transform) : Math::Transform();
        *closest = ask_closest(*figure, moved(PX_ask_seen_transform(object)), point);
        return 0;
    }
    const auto ruler = Zelt::distance(*Zelt::point(to_zelt(point)), PX_ask_seen_shape(object, transform));
    if (ruler) *closest = to_point(ruler->b);
    return ruler.error.code;
}
