#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// What the mass of these bodies and components lacks, for the user to read beside it; nothing when they are whole.
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects);
void tell_what_counts_as_steel(const std::vector<tag_t>& bodies);  // what has no density of its own
