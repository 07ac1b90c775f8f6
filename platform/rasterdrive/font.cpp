#include "rasterdrive/font.h"

#include <ft2build.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <string>
#include <vector>
#include FT_FREETYPE_H

namespace QDS::Raster {

static std::vector<std::u32string> split_into_lines(std::string_view utf8) {
    std::vector<std::u32string> lines(1);
    for (const unsigned char byte : utf8) {
        const int ones = std::countl_one(byte);  // one alone: it continues a letter
        const char32_t bits = byte & (0xFF >> ones);
        if (byte == '\n')
            lines.emplace_back();
        else if (ones != 1)
            lines.back() += bits;
        else if (!lines.back().empty())
            lines.back().back() = lines.back().back() << 6 | bits;
    }
    return lines;
}

Extent measure_text(std::string_view text, double size) {
    constexpr double capitals = 0.73;
    const auto lines = split_into_lines(text);
    const std::size_t letters = std::ranges::max(lines, {}, &std::u32string::size).size();
    return {letters * letter_width * size, ((lines.size() - 1) * line_spacing + capitals) * size};
}

static FT_Face ask_font() {
    static FT_Library library = nullptr;
    static FT_Face font = nullptr;
    if (!font && (library || !FT_Init_FreeType(&library))) FT_New_Face(library, RASTER_FONT, 0, &font);
    return font;
}

bool write_text(std::string_view text, double size, const std::function<void(int, int, double)>& put) {
    constexpr int steps_per_point = 64, points_per_inch = 72;
    const FT_Face font = ask_font();
    if (!font || FT_Set_Char_Size(font, 0, std::lround(size * steps_per_point), points_per_inch, points_per_inch))
        return false;
    const auto lines = split_into_lines(text);
    for (std::size_t line = 0; line < lines.size(); ++line)
        for (std::size_t i = 0; i < lines[line].size(); ++i) {
            if (FT_Load_Char(font, lines[line][i], FT_LOAD_RENDER | FT_LOAD_NO_HINTING)) continue;
            const FT_Bitmap& bitmap = font->glyph->bitmap;
            const int left = static_cast<int>(i * letter_width * size) + font->glyph->bitmap_left;
            const int top =
                -static_cast<int>((lines.size() - 1 - line) * line_spacing * size) - font->glyph->bitmap_top;
            for (int y = 0; y < static_cast<int>(bitmap.rows); ++y)
                for (int x = 0; x < static_cast<int>(bitmap.width); ++x)
                    put(left + x, top + y, bitmap.buffer[y * bitmap.pitch + x] / 255.0);
        }
    return true;
}

}  // namespace QDS::Raster
