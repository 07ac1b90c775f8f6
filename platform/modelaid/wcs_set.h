// Moving the work coordinate system. Undo takes that back.
#pragma once
#include "numerix/wcs.h"

// In the displayed part. Whoever calls it tells the list of viewkit/wcs_events.h when the display is in order again.
void WCS_set_origin_and_orientation(const QDS::Math::Point3& origin, const QDS::Math::Matrix3& axes);
