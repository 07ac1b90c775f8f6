#include "corebase/rdebug.h"

#include <map>
#include <optional>

static bool enabled = false;

static std::map<std::string, std::optional<int>>& flags() {  // without a state: never set
    static auto& flags = *new std::map<std::string, std::optional<int>>;
    return flags;
}

void RDEBUG_set_enabled(bool on) { enabled = on; }
int RDEBUG_ask_flag(const std::string& name, int state) { return enabled ? flags()[name].value_or(state) : 0; }
void RDEBUG_set_flag(const std::string& name, int state) { flags()[name] = state; }
void RDEBUG_register_token(const std::string& name) { flags().try_emplace(name); }

std::vector<std::string> RDEBUG_get_list() {
    std::vector<std::string> names;
    for (const auto& [name, state] : flags()) names.push_back(name);
    return names;
}
