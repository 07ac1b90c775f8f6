// What an object looks like, for users who know it by its shape and not by its name.
#pragma once
#include <optional>
#include <string>

#include "corebase/om.h"
#include "numerix/vec3.h"

// Kind, size and place: "cylinder, radius 4, at 20,15,6". In the space and unit of the displayed part, as places are
// given at the console; a round one is where its axis or centre is. Nothing for what has no shape.
std::string describe_shape(tag_t object);
std::string write_place_of(tag_t object);                   // the place in that; empty when it has none
std::optional<QDS::Math::Point3> ask_centre(tag_t object);  // of a round one, as a point: the same place
