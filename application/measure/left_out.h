#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// What is missing in these bodies and components, for the user to read beside a result; nothing when they are whole.
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects);
std::vector<std::string> describe_failed(const std::vector<tag_t>& parts);  // only the features that failed
// What is missing, has no density or is hidden.
std::vector<std::string> describe_doubts_of_mass(const std::vector<tag_t>& bodies);
