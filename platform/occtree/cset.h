// The current component set: the components that the user has in hand. It holds for the session.
#pragma once
#include <set>

#include "corebase/archive.h"

void OCC_add_to_current_cset(tag_t component);
const std::set<tag_t>& OCC_ask_current_cset();  // those that have been deleted since too
