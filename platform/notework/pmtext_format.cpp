#include "notework/pmtext_format.h"

#include <algorithm>
#include <cstdio>

#include "corebase/text.h"

dimswa_s dimswa;

namespace {
struct Format {
    int width, places;
    char separator;
};
}  // namespace

static std::optional<Format> read_format(const std::string& text) {
    constexpr int widest = 99, most_places = 15;
    Format format{};
    int length = 0;
    if (text.find_first_of("+-") != text.npos ||
        std::sscanf(text.c_str(), "%3d%c%3d %n", &format.width, &format.separator, &format.places, &length) < 3)
        return std::nullopt;
    const bool is_valid = length == std::ssize(text) && (format.separator == '.' || format.separator == ',') &&
                          format.width <= widest && format.places <= most_places;
    return is_valid ? std::optional(format) : std::nullopt;
}

std::optional<std::string> PMTEXT_validate_format(const std::string& text) {
    const std::optional<Format> format = read_format(text);
    if (!format) return std::nullopt;
    return std::to_string(format->width) + format->separator + std::to_string(format->places);
}

std::string PMTEXT_write_number(const std::string& text, double number) {
    const std::optional<Format> format = read_format(text);
    if (!format) return "";
    const std::string pattern = "%" + std::to_string(format->width) + "." + std::to_string(format->places) + "f";
    std::string written = QDS::UString::format(pattern, number).to_locale();
    std::ranges::replace(written, '.', format->separator);
    return written;
}
