#pragma once
#include <optional>

#include "corebase/om.h"

// The one component that the user has picked before a command that takes just one.
std::optional<tag_t> ask_picked_component();
tag_t load_part_of(tag_t component);  // unless it is open; refuses where that can't be
