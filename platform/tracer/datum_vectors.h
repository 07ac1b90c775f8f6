// The directions that a datum can take from a curve, as the user sees it in the displayed part.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"
#include "zelt/geometry.h"

struct DATUM_frenet_s {
    QDS::Math::Point3 point{};
    QDS::Math::Vector3 tangent{}, normal{}, binormal{};  // of length 1; a straight curve has any two across it
};
// The parameter is the curve's own, or its share between start (0) and end (1). Nothing for what is no curve.
std::optional<DATUM_frenet_s> DATUM_ask_frenet_of_curve(tag_t curve, double parameter, bool is_share);
// At right angles onto a line, a plane or a flat face, as if they had no ends; onto anything else, the shortest way.
// Nothing for a point that lies on the target.
std::optional<QDS::Math::Vector3> DATUM_ask_proj_from_point(const QDS::Math::Point3& point, tag_t target);
std::optional<QDS::Math::Vector3> DATUM_ask_proj_onto(const QDS::Zelt::Shape& target, const QDS::Math::Point3& point);
