#include "defaultset/defaults.h"

#include <map>

#include "corebase/numbers.h"

static std::map<std::string, std::string>& defaults() {
    static auto& defaults = *new std::map<std::string, std::string>;
    return defaults;
}

std::optional<std::string> CD_ask_default(const std::string& name) {
    const auto found = defaults().find(name);
    return found == defaults().end() ? std::nullopt : std::optional(found->second);
}
void CD_set_default(const std::string& name, const std::string& text) { defaults()[name] = text; }

int cdUIgetDefault(const std::string& name, CD_value_type, int, int* value) {
    const std::optional number = STR_read_number<int>(CD_ask_default(name).value_or(""));
    if (!number) return 0;
    *value = *number;
    return CD_found;
}
