// The tool for a bore.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

// From the frame on, against its z. Places on the "wall" count from there, so that they stay as the bore gets deeper;
// on an extruded one they would count from the floor, or run the other way.
Result<Body> drill(int feature, const Frame& at, double radius, double depth);

}  // namespace QDS::Zelt
