// Line fonts, and the masks that say which of them a menu offers.
#pragma once
#include <climits>
#include <vector>

#include "corebase/l10n.h"

// The real fonts are 1 to 7 and 11 to 14; RM_font_e names the first of them.
constexpr int RM_font_inherit = -2, RM_font_no_change = -1, RM_font_invisible = 0, RM_font_default = INT_MAX;
constexpr bool RM_is_font(int font) { return (font >= 1 && font <= 7) || (font >= 11 && font <= 14); }

namespace QDS::Part {

enum LineFontOption_t : unsigned {  // the bits of a mask; those above these are the real fonts
    LineFontOption_no_change = 1,
    LineFontOption_default = 2,
    LineFontOption_invisible = 4
};
constexpr unsigned all_real_line_fonts = 16376;

constexpr unsigned GetLineStyleOptions_6(bool no_change) {
    return no_change ? all_real_line_fonts | LineFontOption_no_change : all_real_line_fonts;
}
constexpr bool IsFontOptionAvailable(unsigned mask, LineFontOption_t option) { return mask & option; }

inline std::vector<LineFontOption_t> GetAvailableFontOptions(unsigned mask) {  // the lowest first
    std::vector<LineFontOption_t> options;
    for (unsigned bit = 1; bit < all_real_line_fonts; bit *= 2)
        if (mask & bit) options.push_back(static_cast<LineFontOption_t>(bit));
    return options;
}
inline std::vector<LineFontOption_t> GetRealLineFontOptions() { return GetAvailableFontOptions(all_real_line_fonts); }

class ILineFontTranslator {
public:
    virtual ~ILineFontTranslator() = default;
    virtual bool TranslateToNativeFont(int font, int* native) const = 0;  // false: it has no such font
    virtual int TranslateToPartObjectFont(int native) const = 0;
};

namespace LineFontApi {
inline const char* GetFontTitle() { return nat110("Line Font"); }
inline const char* GetFontSimpleTitle() { return nat110("Font"); }
}  // namespace LineFontApi

}  // namespace QDS::Part
