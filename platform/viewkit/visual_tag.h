// Where something that is to mark an object belongs.
#pragma once
#include "numerix/transform.h"
#include "viewkit/dss_view.h"

namespace QDS::Display {

// A point on the object, near its middle; where to keep off; and axes to lie in: those of a flat face, with its normal
// as the third, else the view's. In the displayed part. False for what has no place there.
bool AskVisualTagPositioning(tag_t object, tag_t view, Math::Point3* position, Math::Vector3* direction,
                             Math::Matrix3* orientation);

}  // namespace QDS::Display
