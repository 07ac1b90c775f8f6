// Environment variables.
#pragma once
#include <optional>
#include <string>
#include <string_view>

const char* ENV_translate_variable(const char* name);               // null when it is not set
void ENV_set_variable(const char* name, const char* value);         // null takes it away
bool ENV_interpret_logical_string(std::string_view text);           // false for "", 0, n, no, f, false and off
std::optional<std::string> ENV_expand_name(std::string_view name);  // "${HOME}/a"; nothing when a variable is not set

namespace QDS::System {

class EnvironmentVariable {
public:
    explicit EnvironmentVariable(const char* name) : m_name(name) {}
    const char* Value() const { return ENV_translate_variable(m_name); }
    bool IsSet() const { return Value(); }
    bool IsEnabled() const { return IsSet() && ENV_interpret_logical_string(Value()); }
    bool HasValue(std::string_view value) const { return IsSet() && Value() == value; }
    bool HasValueNoCase(std::string_view value) const;

private:
    const char* m_name;
};

}  // namespace QDS::System
