// The place on a curve or an edge that is nearest to a point, in the displayed part.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"

std::optional<double> em17a(tag_t curve, const QDS::Math::Point3& point);  // its parameter; none for what is no curve
