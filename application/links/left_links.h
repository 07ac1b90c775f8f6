// Other parts' links lose what they follow without a question where features only leave it out: the user is told.
#pragma once
#include <set>

#include "corebase/om.h"

std::set<tag_t> ask_left_links(tag_t source_part);
void tell_of_left_links(tag_t source_part, const std::set<tag_t>& before);  // but for those that were left before
