#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// What is missing in these bodies and components, for the user to read beside a result; nothing when they are whole.
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects);
// That, and what of them has no density or is hidden.
std::vector<std::string> describe_doubts_of_mass(const std::vector<tag_t>& bodies);
