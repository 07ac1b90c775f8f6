// Patterns that the user types to filter names.
#pragma once
#include <functional>
#include <optional>
#include <string>

bool QD_STRING_standard_filter(const std::string& pattern, const std::string& text);  // with "*" and "?"

struct REXP_compiled_pattern_s {
    std::string first_string;  // the plain characters that it begins with
    std::function<bool(const std::string&)> is_in;
};
std::optional<REXP_compiled_pattern_s> REXP_compile(const std::string& expression);  // nothing for an illegal one
inline bool REXP_match(const REXP_compiled_pattern_s& pattern, const std::string& text) { return pattern.is_in(text); }
