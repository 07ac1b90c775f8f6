#include "corebase/om_functions.h"

#include <map>

static std::map<std::string, OM_function_t>& functions() {
    static auto& functions = *new std::map<std::string, OM_function_t>;
    return functions;
}
void OM_declare_function(const std::string& name, OM_function_t function) { functions()[name] = function; }
OM_function_t OM_lookup_function(const std::string& name) {
    const auto found = functions().find(name);
    return found == functions().end() ? nullptr : found->second;
}
