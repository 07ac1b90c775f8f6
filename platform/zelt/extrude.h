// An extrusion whose profile was moved and turned: the axes of its flat ends go with it, as those of its sides do.
#pragma once
#include "zelt/geometry.h"

namespace QDS::Zelt {

// They are those that they would have where the profile lay before it was carried.
Result<Body> extrude(int feature, const Profile& profile, Vec3 path, const Frame& carried);

}  // namespace QDS::Zelt
