// Colours as trees and pages write them.
#pragma once
#include <cmath>
#include <string>

#include "modelstore/color.h"

inline std::string COLOR_ask_hex_color_code(int colour) {  // "#FF9900"
    constexpr double full = 255;
    constexpr char digits[] = "0123456789ABCDEF";
    double rgb[3];
    COLOR_ask_color_value(colour, rgb);
    std::string code = "#";
    for (const double share : rgb) {
        const long value = std::lround(share * full);
        code += {digits[value / 16], digits[value % 16]};
    }
    return code;
}
