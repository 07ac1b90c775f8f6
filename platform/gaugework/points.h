// Points and coordinate systems, in the space of the displayed part.
#pragma once
#include "gaugework/inputs.h"
#include "numerix/transform.h"

// Of a point or a smart point. 0, or an error code with the point as it was.
int MEASURE_ask_point(tag_t object, QDS::Math::Point3* point);
// The origin and the axes of a datum plane, a coordinate system or a component; its scale is 1. 0, or an error code.
int MEASURE_ask_coordinate_system(tag_t object, QDS::Math::Transform* system);
