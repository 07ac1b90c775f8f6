// What a point was constructed from, for a hole that is centred there and can't follow the point itself. Nothing of a
// point that isn't associative, or that the user had before.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

tag_t ask_constructed_rim(tag_t point);                      // whose centre it is, as the user picked it
std::vector<std::string> ask_constructed_from(tag_t point);  // in the user's words
