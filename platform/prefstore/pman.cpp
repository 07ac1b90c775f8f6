#include "prefstore/pman.h"

#include <map>

static std::map<std::string, int>& values() {
    static auto& values = *new std::map<std::string, int>{
        {"QD_autocompleteMaxDisplayItems", 50},  // longer lists are told by their length
        {"QD_ShowProductInterfaceExpressions", true},
    };
    return values;
}

int PMAN_ask_int(const std::string& name) {
    const auto found = values().find(name);
    return found == values().end() ? 0 : found->second;
}
void PMAN_set(const std::string& name, int value) { values()[name] = value; }
