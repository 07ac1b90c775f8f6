// What lies within the rectangle of a view.
#pragma once
#include "corebase/om.h"
#include "numerix/vec3.h"

bool DSS_OCTR_is_point_in_view_frustum(tag_t view, const QDS::Math::Point3& point);  // of the displayed part
