// Centres of conics, and places on them by angle. Nothing for a shape that has none.
#pragma once
#include <optional>

#include "numerix/vec3.h"
#include "zelt/geometry.h"

// Of a circle, an ellipse, a hyperbola or a sphere.
std::optional<QDS::Math::Point3> CONIC_centre(const QDS::Zelt::Shape& shape);
// Those, or of any curve that looks like an arc from the direction: then at the depth of its start.
std::optional<QDS::Math::Point3> CONIC_centre_as_seen(const QDS::Zelt::Shape& curve, QDS::Math::Vector3 direction);
// On the whole circle or ellipse, where a ray from its centre meets it. In radians about its axis, from its X.
std::optional<QDS::Math::Point3> CONIC_point_at_angle(const QDS::Zelt::Form& conic, double angle);
