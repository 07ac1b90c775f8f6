#include "defaultset/format.h"

#include <algorithm>
#include <charconv>

#include "corebase/text.h"

FORMAT_real_s FORMAT_real_for_text(double value, int decimal_places) {
    constexpr int longest = 400, integer_columns = 8;
    char digits[longest];
    std::string text(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed).ptr);
    if (text.find('.') == text.npos) text += '.';
    const int point = static_cast<int>(text.find('.')), blanks = std::max(integer_columns - point, 0);
    text.resize(std::max<std::size_t>(text.size(), point + 1 + std::max(decimal_places, 0)), '0');
    return {std::string(blanks, ' ') + text, blanks, blanks + point};
}

std::string FORMAT_real_for_gwif_text(double value, int decimal_places) {
    const std::string format = decimal_places < 0 ? "%.15g" : "%." + std::to_string(decimal_places) + "f";
    return QDS::UString::format(format.c_str(), value).to_locale();
}
