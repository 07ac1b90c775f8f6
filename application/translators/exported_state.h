#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// What isn't current in a file of this part's geometry, or is missing: a line for each kind.
std::vector<std::string> describe_exported_state(tag_t part);
