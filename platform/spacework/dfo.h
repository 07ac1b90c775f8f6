// Datums and what else can show a direction.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

// The point and direction of a straight line or edge, an axis or a plane, the axis of a round one: in the space of its
// part, for an occurrence in that of its assembly. 0, or an error code when the object has none.
int DFO_util_ask_point_and_normal(tag_t object, QDS::Math::Point3* point, QDS::Math::Vector3* normal);
