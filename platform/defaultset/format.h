// Numbers as text fields show them.
#pragma once
#include <string>

struct FORMAT_real_s {
    std::string buffer;  // the number, right of some blanks
    int first, point;    // the positions of its first character and of its decimal point
};
// With more decimal places where the number needs them, since the text is read back.
FORMAT_real_s FORMAT_real_for_text(double value, int decimal_places);
// For a field in the graphics window: just the number, with so many decimal places, or else with those that it needs.
std::string FORMAT_real_for_gwif_text(double value, int decimal_places = -1);
