#include "shapeops/ao_rows.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <cmath>

std::string AO_format(double number, const AO_row_s& row, AO_purpose_e purpose) {
    std::array<char, 400> text;
    char *begin = text.data(), *end = begin + text.size();
    const std::to_chars_result result =
        purpose == AO_for_storage
            ? std::to_chars(begin, end, number)  // the shortest that reads as the same number
            : std::to_chars(begin, end, number, std::chars_format::fixed, row.is_precise ? 16 : 6);
    return {begin, result.ptr};
}
std::string AO_format(int number) { return std::to_string(number); }

template <class T> static bool parse(std::string_view& text, T* number) {
    constexpr const char* blanks = " \t\n\r\v\f";
    text.remove_prefix(std::min(text.find_first_not_of(blanks), text.size()));
    const std::string_view word = text.substr(0, text.find_first_of(blanks));
    text.remove_prefix(word.size());
    T parsed{};
    const char* begin = word.data() + word.starts_with('+');
    if (std::from_chars(begin, word.data() + word.size(), parsed).ec != std::errc()) return false;
    if constexpr (std::is_floating_point_v<T>)
        if (!std::isfinite(parsed)) return false;
    *number = parsed;
    return true;
}
bool AO_parse(std::string_view& text, double* number) { return parse(text, number); }
bool AO_parse(std::string_view& text, int* number) { return parse(text, number); }
