// Where something stands that begins at a coordinate system, as the user sees it.
#pragma once
#include <string>

#include "numerix/transform.h"

// "100,20,10", or of a turned one "100,20,10, X along Y and Y along -X".
std::string describe_system(const QDS::Math::Transform& seen);
// For each dialog that will put something there: "the WCS: 100,20,10".
std::string describe_wcs();
