#include "corebase/rdebug.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>

bool RDEBUG__enabled = false;

namespace {
struct Flag {
    std::string category{};
    std::optional<int> given{};  // by whoever has set it
    std::optional<int> initial{};
    int ask_state() const { return given.value_or(initial.value_or(0)); }
};
}  // namespace

static std::map<std::string, Flag>& flags() {
    static auto& flags = *new std::map<std::string, Flag>;
    return flags;
}

void RDEBUG_set_enabled(bool on) { RDEBUG__enabled = on; }

int RDEBUG_ask_flag(const std::string& name, int state) {
    if (!RDEBUG__enabled) return 0;
    Flag& flag = flags()[name];
    if (!flag.initial) flag.initial = state;
    return flag.given.value_or(state);
}
void RDEBUG_set_flag(const std::string& name, int state) { flags()[name].given = state; }

void RDEBUG_register_token(const std::string& name, const std::string& category, int state) {
    Flag& flag = flags()[name];
    if (flag.category.empty()) flag.category = category;
    if (!flag.initial && !category.empty()) flag.initial = state;
}

std::vector<std::string> RDEBUG_get_list(int state) {
    std::vector<std::string> names;
    for (const auto& [name, flag] : flags())
        if (flag.ask_state() == state) names.push_back(name);
    return names;
}

std::vector<std::string> RDEBUG_get_categories() {
    std::set<std::string> names;
    for (const auto& [name, flag] : flags()) names.insert(flag.category);
    names.erase("");
    return {names.begin(), names.end()};
}
int RDEBUG_get_category_state(const std::string& name) {
    return std::ranges::all_of(
        flags(), [&](const auto& entry) { return entry.second.category != name || entry.second.ask_state() == 1; });
}
void RDEBUG_enable_category(const std::string& name, bool on) {
    for (auto& [flag_name, flag] : flags())
        if (flag.category == name) flag.given = on;
}
