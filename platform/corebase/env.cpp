#include "corebase/env.h"

#include <algorithm>
#include <cstdlib>

#include "corebase/text.h"

const char* ENV_translate_variable(const char* name) { return std::getenv(name); }
void ENV_set_variable(const char* name, const char* value) { value ? setenv(name, value, 1) : unsetenv(name); }

bool ENV_interpret_logical_string(std::string_view text) {
    static constexpr const char* no[] = {"", "0", "n", "no", "f", "false", "off"};
    return std::ranges::none_of(no, [&](const char* word) { return STR_compare_i(text, word) == 0; });
}

std::optional<std::string> ENV_expand_name(std::string_view name) {
    std::string result;
    for (;;) {
        const std::size_t start = name.find("${"), end = name.find('}', std::min(start, name.size()));
        if (end == std::string_view::npos) return result.append(name);
        const char* value = ENV_translate_variable(std::string(name.substr(start + 2, end - start - 2)).c_str());
        if (!value) return std::nullopt;
        result.append(name.substr(0, start)).append(value);
        name.remove_prefix(end + 1);
    }
}

bool QDS::System::EnvironmentVariable::HasValueNoCase(std::string_view value) const {
    return IsSet() && STR_compare_i(Value(), value) == 0;
}
