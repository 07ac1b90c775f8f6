#include "spacework/csystem.h"

#include <cmath>

#include "numerix/to_zelt.h"
#include "occtree/occ.h"
#include "spacework/xform_methods.h"

using namespace QDS;
using Math::Point3, Math::Vector3, Math::Transform;

static const SO_value_class<CSYSTEM_value_s> csys_class{"QDS::CSYSTEM", "QDS::SO", 1};
static const SO_value_class<PLANE_value_s> plane_class{"QDS::PLANE", "QDS::SO", 1};
static const SO_method<CSYSTEM_xform_parms> on_xform{"CSYSTEM_xform_parms"};
static const SO_method<PLANE_coincident_parms> coincident{"PLANE_coincident_parms"};

// ---- Coordinate systems ----
// The kernel knows one by its XY plane, which keeps the axes.
SO_description_s SO_describe(const CSYSTEM_value_s& csys) {
    static const Zelt::Shape& absolute = *new Zelt::Shape(*Zelt::datum_plane({}, {0, 0, 1}));
    return {{RM_csys, csys.subtype}, "Coordinate System", *Zelt::moved(absolute, to_zelt(csys.origin, csys.axes))};
}

CSYSTEM_value_s CSYSTEM_xform_parms::compute() const {
    const Transform place = XFORM_ask_value(xform);
    return {place.origin, place.axes, subtype};
}

Transform v6062(tag_t csys) {
    const Transform place = OCC_ask_transform_of_occurrence(csys);
    const auto own = SO_ask_value_now<CSYSTEM_value_s>(csys);
    return {place(own.origin), place(own.axes)};
}

tag_t CSYSTEM_ask_xform(tag_t csys) {
    const auto parms = SO_ask_parms<CSYSTEM_xform_parms>(csys);
    return parms ? parms->xform : NULL_TAG;
}

tag_t RetrieveParentCSYSTEMOfIntermediateCSYSTEM(tag_t csys) {
    const auto step = SO_ask_parms<XFORM_dynamic_offset_parms>(CSYSTEM_ask_xform(csys));
    return step && step->relative == Transform() && SO_IsSoInternal(csys) ? step->m_csys : csys;
}

// ---- Planes ----
SO_description_s SO_describe(const PLANE_value_s& plane) {
    return {{RM_plane}, "Plane", *Zelt::datum_plane(to_zelt(plane.origin), to_zelt(plane.normal))};
}

PLANE_value_s PLANE_coincident_parms::compute() const {
    const PLANE_value_s plane = DatumGetPlanarObjectData(planar);
    return {plane.origin, flip ? -plane.normal : plane.normal};
}

PLANE_value_s DatumGetPlanarObjectData(tag_t planar) {
    const Zelt::Shape shape = SO_ask_shape(planar);
    const Zelt::Form form = SO_checked(Zelt::form(shape));
    if (form.kind != Zelt::a_plane) SO_fail(SO_wrong_parent);
    if (form.endless) return {Math::to_point(form.at.origin), Math::to_vector(form.at.z)};
    const Zelt::Vec3 middle = SO_checked(Zelt::mass(shape)).axes.origin;
    Vector3 normal = Math::to_vector(SO_checked(Zelt::evaluate(shape, form.u0, form.v0)).normal);
    VEC3_unitize(normal);
    return {Math::to_point(middle), normal};
}

Math::Matrix3 PLANE_ask_matrix(const Vector3& normal) {
    Vector3 x = VEC3_cross({0, 0, 1}, normal);
    if (VEC3_mag(x) <= VEC3_length_tolerance) x = {1, 0, 0};
    VEC3_unitize(x);
    return {x, VEC3_cross(normal, x), normal};
}

std::optional<Point3> PLANE_intersect(const PLANE_value_s& a, const PLANE_value_s& b, const PLANE_value_s& c) {
    const double volume = VEC3_dot(a.normal, VEC3_cross(b.normal, c.normal));
    if (std::abs(volume) <= VEC3_length_tolerance) return {};
    const auto share = [&](const PLANE_value_s& one, const PLANE_value_s& next, const PLANE_value_s& last) {
        return VEC3_dot(one.normal, one.origin - Point3()) / volume * VEC3_cross(next.normal, last.normal);
    };
    return Point3() + share(a, b, c) + share(b, c, a) + share(c, a, b);
}
