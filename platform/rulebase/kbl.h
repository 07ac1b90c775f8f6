// The rule language as seen by those who offer its functions. They are the ones that formulas can call.
#pragma once
#include <string>
#include <vector>

#include "corebase/om.h"

struct KBL_function_info_s {
    int arguments = 0;  // at least
    std::string description{};
};

std::vector<std::string> KBL_ask_all_functions(tag_t part);                     // none without a part
int KBL_ask_function_info(const std::string& name, KBL_function_info_s* info);  // 0, or 1 for an unknown function
