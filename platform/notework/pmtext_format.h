// How a note writes a number: the least width, the decimal separator, and the places behind it, as in "0.2" or "8,3".
#pragma once
#include <optional>
#include <string>

struct dimswa_s {               // the preferences for annotations
    bool decimal_point = true;  // else a comma
    int decimal_places = 2;
};
extern dimswa_s dimswa;

std::optional<std::string> PMTEXT_validate_format(
    const std::string& text);                                               // in its usual spelling; none if it is none
std::string PMTEXT_write_number(const std::string& format, double number);  // empty for a format that is not valid
