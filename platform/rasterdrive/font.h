// The one font of the graphics window. Its letters are equally wide, and unhinted, so that pictures repeat exactly.
#pragma once
#include <functional>
#include <string_view>

namespace QDS::Raster {

constexpr double letter_width = 0.6, line_spacing = 1.5;  // in heights of the font

struct Extent {
    double width, height;  // from the last line's base to the top of the first one's capitals
};
Extent measure_text(std::string_view text, double size);

// Calls for each point that a letter covers, counted from the start of the last line. False: the font is missing.
bool write_text(std::string_view text, double size, const std::function<void(int right, int down, double cover)>& put);

}  // namespace QDS::Raster
