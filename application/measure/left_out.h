#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// What is missing in these bodies and components, for the user to read beside a result; nothing when they are whole.
std::vector<std::string> describe_left_out(const std::vector<tag_t>& objects);
std::vector<std::string> describe_not_loaded(const std::vector<tag_t>& objects);
// Where some are sheets, as supplied bodies are that don't close. Linked faces only serve construction.
std::vector<std::string> describe_sheets(const std::vector<tag_t>& objects);
std::vector<std::string> describe_hidden(const std::vector<tag_t>& objects);
std::vector<std::string> describe_failed(const std::vector<tag_t>& parts);  // only the features that failed
// What is missing, has no volume or no density, or is hidden.
std::vector<std::string> describe_doubts_of_mass(const std::vector<tag_t>& bodies);
