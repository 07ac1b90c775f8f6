// Curves and edges as functions of a parameter, as the user sees them in the displayed part. 0, or an error code.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

int EVC_ask_curve_limits(tag_t curve, double limits[2]);
int EVC_evaluate(tag_t curve, double parameter, QDS::Math::Point3* point);
