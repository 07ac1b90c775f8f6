#include "modelaid/line_widths.h"

#include <array>

namespace QDS::Part {

std::string LineWidthTable::GetLineWidthName(int width) {
    constexpr std::array millimetres{"0.13", "0.18", "0.25", "0.35", "0.50", "0.70", "1.00", "1.40", "2.00"};
    return millimetres.at(width - RM_thinnest) + std::string(" mm");
}

static constexpr int thick_width = 9;

int LineWidthTable::MapLegacyToNewLineWidth(const OM::Object*, int width) {
    constexpr int widths[] = {RM_normal_width, thick_width, RM_thinnest};
    return RM_is_legacy_width(width) ? widths[width] : width;
}
int LineWidthTable::MapNewToLegacyLineWidth(const OM::Object*, int width) {
    if (width < RM_thinnest || width > RM_thickest) return width;
    return width < RM_normal_width ? RM_legacy_thin : width < thick_width ? RM_legacy_normal : RM_legacy_thick;
}

bool CountingLineWidthTranslator::TranslateToNativeWidth(int width, int* native, int* option) const {
    *native = width == RM_width_default ? 0 : RM_is_width(width) ? width + 1 : RM_width_no_change;
    *option = *native > 0 ? LineWidthOption_width : *native ? LineWidthOption_no_change : LineWidthOption_default;
    return *native >= 0 || width == RM_width_no_change;
}
int CountingLineWidthTranslator::TranslateToPartObjectWidth(int native) const {
    return native > 0 ? native - 1 : native ? RM_width_no_change : RM_width_default;
}

}  // namespace QDS::Part
