// What attempts at a point leave behind: internal objects, and expressions that nobody named.
#pragma once
#include <vector>

#include "corebase/om.h"

std::vector<tag_t> made_since(tag_t part, int last_member);                 // the newest first
void delete_leftovers(const std::vector<tag_t>& candidates, tag_t result);  // those that nothing uses
