// A feature of a library is a part. What its features do to the body that the part begins with, they do to the body
// that it is dropped on; a part that only has bodies stands there as it is.
#pragma once
#include <string>

#include "corebase/om.h"
#include "numerix/vec3.h"

struct FeatureSpot {
    tag_t target = NULL_TAG;    // a flat face or a datum plane, from which z points away; none: it keeps its own place
    QDS::Math::Point3 point{};  // in the displayed part
};
// Into the work part. The step is what undo calls it. 0, or an error code with nothing changed. Components are told to
// the user, who hears of new features anyway.
[[nodiscard]] int insert_feature(const std::string& part_file, const FeatureSpot& spot, const char* step);
