#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

// "Hole(4) and Hole(5) of bracket have failed."; of many it only says how many of that kind. Nothing without any.
void tell_of(const std::vector<std::string>& names, tag_t part, const char* of_one, const char* of_several,
             const char* kind = " features");
void tell_of_incomplete_measures(const std::vector<std::string>& measures, tag_t part);
void tell_of_left(const std::vector<std::string>& links, tag_t part);  // by what they follow
