// Curves and edges as functions of a parameter, as the user sees them in the displayed part. 0, or an error code.
#pragma once
#include <optional>

#include "corebase/om.h"
#include "numerix/vec3.h"

int EVC_ask_curve_limits(tag_t curve, double limits[2]);
int EVC_evaluate(tag_t curve, double parameter, QDS::Math::Point3* point);

// The parameter of the place that is nearest to the point; none for what is no curve.
std::optional<double> em17a(tag_t curve, const QDS::Math::Point3& point);
