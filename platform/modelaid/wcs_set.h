// Moving the work coordinate system. Each part has its own and is saved with it; `wcs` is that of the displayed part.
#pragma once
#include "numerix/wcs.h"

// A change of the displayed part, which undo takes back. Whoever calls it tells the list of viewkit/wcs_events.h when
// the display is in order again.
void WCS_set_origin_and_orientation(const QDS::Math::Point3& origin, const QDS::Math::Matrix3& axes);

inline bool WCS_is_absolute() { return wcs.origin == QDS::Math::Point3() && wcs.axes == QDS::Math::Matrix3(); }
