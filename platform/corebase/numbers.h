// Numbers in what users type and files say. None is infinite.
#pragma once
#include <charconv>
#include <cmath>
#include <optional>

#include "corebase/trim.h"

// The one that the text begins with, behind any blanks; the text then goes on behind it.
template <class Number> std::optional<Number> STR_take_number(std::string_view& text) {
    const std::string_view rest = STR_trim_start(text);
    const bool has_plus = rest.starts_with('+') && !rest.starts_with("+-");  // which from_chars doesn't read
    Number number{};
    const auto [end, error] = std::from_chars(rest.data() + has_plus, rest.data() + rest.size(), number);
    if (error != std::errc() || !std::isfinite(number)) return {};
    text = rest.substr(end - rest.data());
    return number;
}

// Of a text that is nothing but a number.
template <class Number> std::optional<Number> STR_read_number(std::string_view text) {
    if (text != STR_trim_start(text)) return {};
    const std::optional<Number> number = STR_take_number<Number>(text);
    return text.empty() ? number : std::nullopt;
}
