#include "spacework/so_values.h"

#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "occtree/shadow.h"
#include "spacework/csystem.h"

using namespace QDS;
using Math::Point3, Math::Vector3, Math::Transform;

static const SO_value_class<double> scalar_class{"QDS::SCALAR", "QDS::SO", 1};
static const SO_value_class<Vector3> offset_class{"QDS::OFFSET", "QDS::SO", 1};
static const SO_value_class<DIRR_value_s> direction_class{"QDS::DIRR", "QDS::SO", 1};
static const SO_value_class<AXIS_value_s> axis_class{"QDS::AXIS", "QDS::SO", 1};
static const SO_value_class<Transform> xform_class{"QDS::XFORM", "QDS::SO", 1};

SO_description_s SO_describe(double) { return {{RM_scalar}, "Scalar"}; }
SO_description_s SO_describe(const Vector3&) { return {{RM_offset}, "Offset"}; }
SO_description_s SO_describe(const DIRR_value_s& direction) {
    return {{RM_direction}, "Vector", *Zelt::datum_axis(to_zelt(direction.origin), to_zelt(direction.vector))};
}
SO_description_s SO_describe(const AXIS_value_s& axis) {
    return {{RM_axis}, "Axis", *Zelt::datum_axis(to_zelt(axis.point), to_zelt(axis.direction))};
}
SO_description_s SO_describe(const Transform&) { return {{RM_xform}, "Transform"}; }

// ---- Points and curves ----
static Zelt::Shape shape_at(const Point3& point) {
    const auto shape = Zelt::point(to_zelt(point));
    if (!shape) SO_fail(SO_off_the_geometry);
    return *shape;
}

RM_entity* SO_make(PART_part* part, const Point3& point) { return SO_make(part, shape_at(point)); }
RM_entity* SO_make(PART_part* part, const Zelt::Shape& shape) {
    RM_entity* entity = RM_create_entity(part->tag(), shape);
    if (!entity) SO_fail(SO_wrong_parent);
    return entity;
}

void SO_put(RM_entity& object, const Point3& point) {
    if (ES_ask_coordinates_of_point(object.tag()) != point) SO_put(object, shape_at(point));
}
void SO_put(RM_entity& object, const Zelt::Shape& shape) {
    if (!object.SetShape(shape)) SO_fail(SO_wrong_parent);
}

// ---- Reading ----
const RM_entity& SO_ask_entity(tag_t object) {
    const auto* entity = PART_ask_shown<RM_entity>(object);
    if (!entity && TAG_ask_tag_loaded(object)) SO_fail(SO_wrong_parent);
    if (!entity || entity->IsAsleep()) SO_fail(SO_parent_missing);
    return *entity;
}

std::any SO_compute_in_motion(tag_t object) {
    const SO_parms* parms = OCC_displaced_scope::is_there() ? SO_parms::Of(object) : nullptr;
    if (!parms || parms->GetError()) return {};
    std::optional<OCC_displaced_scope> inside;
    if (OCC_is_occurrence(object)) inside.emplace(OCC_ask_part_occurrence(object));
    return parms->Compute();
}

template <class... Values> static Zelt::Shape ask_shape_of_any(const std::any& value) {
    Zelt::Shape shape;
    const auto look = [&shape](const auto* found) {
        if (found) shape = SO_describe(*found).shape;
    };
    (look(std::any_cast<Values>(&value)), ...);
    return shape;
}
static Zelt::Shape ask_own_shape(tag_t object) {
    const std::any moved = SO_compute_in_motion(object);
    if (!moved.has_value()) return SO_ask_entity(object).GetShape();
    if (const auto* point = std::any_cast<Point3>(&moved)) return shape_at(*point);
    if (const auto* shape = std::any_cast<Zelt::Shape>(&moved)) return *shape;
    return ask_shape_of_any<DIRR_value_s, AXIS_value_s, CSYSTEM_value_s, PLANE_value_s>(moved);
}

Zelt::Shape SO_ask_shape(tag_t object) {
    const Zelt::Shape shape = ask_own_shape(object);
    if (!shape) SO_fail(SO_wrong_parent);
    const Transform place = OCC_ask_transform_of_occurrence(object);
    return place == Transform() ? shape : SO_checked(Zelt::moved(shape, to_zelt(place)));
}

double SCALAR_ask_double(tag_t scalar) { return SO_ask_own_value<double>(scalar); }

Point3 ES_ask_coordinates_of_point(tag_t point) {
    const Zelt::Form form = SO_checked(Zelt::form(ask_own_shape(point)));
    if (form.kind != Zelt::a_point) SO_fail(SO_wrong_parent);
    return OCC_ask_transform_of_occurrence(point)(Math::to_point(form.at.origin));
}

Vector3 OFFSET_ask_vector(tag_t offset) {
    const Transform place = OCC_ask_transform_of_occurrence(offset);
    return place.scale * place(SO_ask_value_now<Vector3>(offset));
}

DIRR_value_s DIRR_ask_value(tag_t direction) {
    const Transform place = OCC_ask_transform_of_occurrence(direction);
    const auto [origin, vector] = SO_ask_value_now<DIRR_value_s>(direction);
    return {place(origin), place(vector)};
}

AXIS_value_s AXIS_ask_value(tag_t axis) {
    const Transform place = OCC_ask_transform_of_occurrence(axis);
    const auto [point, direction] = SO_ask_value_now<AXIS_value_s>(axis);
    return {place(point), place(direction)};
}

Transform XFORM_ask_value(tag_t xform) {
    return OCC_ask_transform_of_occurrence(xform)(SO_ask_value_now<Transform>(xform));
}
