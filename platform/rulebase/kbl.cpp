#include "rulebase/kbl.h"

#include <algorithm>

#include "modelstore/formula.h"

using QDS::Formula;

std::vector<std::string> KBL_ask_all_functions(tag_t part) {
    std::vector<std::string> names;
    if (!part) return names;
    for (const Formula::Function& function : Formula::functions()) names.emplace_back(function.name);
    return names;
}

int KBL_ask_function_info(const std::string& name, KBL_function_info_s* info) {
    const auto found = std::ranges::find(Formula::functions(), name, &Formula::Function::name);
    if (found == Formula::functions().end()) return 1;
    *info = {found->least, nat110(found->description)};
    return 0;
}
