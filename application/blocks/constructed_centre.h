// What a point was constructed from, for a hole that is centred there and can't follow the point itself. Nothing of a
// point that isn't associative, or that the user had before.
#pragma once
#include <array>
#include <string>
#include <vector>

#include "corebase/om.h"

using TypedPlace = std::array<std::string, 3>;  // formulas along the part's axes; empty for a mere number

tag_t ask_constructed_rim(tag_t point);  // whose centre it is, as the user picked it
TypedPlace ask_typed_place(tag_t point);
std::vector<std::string> ask_constructed_from(tag_t point);  // in the user's words
