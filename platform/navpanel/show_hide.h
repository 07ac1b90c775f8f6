// Shows or hides objects for a navigator, under a mark of its own.
#pragma once
#include <vector>

#include "corebase/om.h"

bool PN_execute_show_hide(const std::vector<tag_t>& objects, bool show);  // false: all were so already
