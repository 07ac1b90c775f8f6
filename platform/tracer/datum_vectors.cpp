/*
 * Works out unit directions for a datum, either the frame of a curve at a parameter or the way
 * from a point to a target. The frame comes from EVC_evaluate_unit_vectors and is completed where
 * the curve is straight. For the way to a target, lines and planes are first made endless, and the
 * shortest connection is then measured.
 */
#include "tracer/datum_vectors.h"

#include <cmath>

#include "modelaid/px.h"
#include "numerix/to_zelt.h"
#include "tracer/evc.h"
#include "zelt/curve_tools.h"
#include "zelt/snaps.h"

using namespace QDS;
using Math::Point3;
using Math::Vector3;

static Vector3 ask_any_across(const Vector3& tangent) {
    // A cross product with a nearly parallel axis would all but vanish, so a tangent close to Z is
    // crossed with X instead.
    const bool is_upright = std::abs(tangent.z) > 0.9;
    Vector3 across = VEC3_cross(is_upright ? Vector3{1, 0, 0} : Vector3{0, 0, 1}, tangent);
    VEC3_unitize(across);
    return across;
}

std::optional<DATUM_frenet_s> DATUM_ask_frenet_of_curve(tag_t curve, double parameter, bool is_share) {
    const auto form = Zelt::form(PX_ask_seen_shape(curve));
    if (!form || !Zelt::is_curve(form->kind) || form->endless) return std::nullopt;
    DATUM_frenet_s frenet;
    // A share of 0.25 between limits 2 and 6 becomes the parameter 3.
    if (is_share) parameter = std::lerp(form->u0, form->u1, parameter);
    if (EVC_evaluate_unit_vectors(curve, parameter, &frenet.point, &frenet.tangent, &frenet.normal, &frenet.binormal))
        return std::nullopt;
    // Without curvature there is no normal, and the binormal made from it is zero too, so both are
    // replaced.
    if (frenet.normal == Vector3()) {
        frenet.normal = ask_any_across(frenet.tangent);
        frenet.binormal = VEC3_cross(frenet.tangent, frenet.normal);
    }
    return frenet;
}

// With ends, the shortest way could lead aslant to an end. From (5,0,3) to a line along X from 0
// to 1, the endless axis gives straight down.
static Zelt::Shape without_ends(const Zelt::Shape& shape) {
    const auto form = Zelt::form(shape);
    if (!form || form->endless) return shape;
    if (form->kind == Zelt::a_line) return *Zelt::datum_axis(form->at.origin, form->at.z);
    return form->kind == Zelt::a_plane ? *Zelt::datum_plane(form->at.origin, form->at.z) : shape;
}

std::optional<Vector3> DATUM_ask_proj_from_point(const Point3& point, tag_t target) {
    return DATUM_ask_proj_onto(PX_ask_seen_shape(target), point);
}

std::optional<Vector3> DATUM_ask_proj_onto(const Zelt::Shape& target, const Point3& point) {
    const auto way = Zelt::distance(*Zelt::point(to_zelt(point)), without_ends(target));
    if (!way) return std::nullopt;
    Vector3 direction = Math::to_point(way->b) - point;
    if (!VEC3_unitize(direction, 1e-7)) return std::nullopt;
    return direction;
}
