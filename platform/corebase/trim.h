// Texts without the blanks at their ends. They are views into the given one.
#pragma once
#include <algorithm>
#include <string_view>

constexpr std::string_view STR_blanks = " \t\r\n";

constexpr std::string_view STR_trim_start(std::string_view text, std::string_view blanks = STR_blanks) {
    return text.substr(std::min(text.find_first_not_of(blanks), text.size()));
}
constexpr std::string_view STR_trim_end(std::string_view text, std::string_view blanks = STR_blanks) {
    return text.substr(0, text.find_last_not_of(blanks) + 1);
}
constexpr std::string_view STR_trim(std::string_view text, std::string_view blanks = STR_blanks) {
    return STR_trim_end(STR_trim_start(text, blanks), blanks);
}
