#include "modelstore/configuration_bitmap.h"

#include <algorithm>

bool QDS::Gateway::ConfigurationBitmap::AddBitmapCategory(const std::string& category, const std::string& bitmap) {
    std::vector<std::string>& bitmaps = m_categories[category];
    if (std::ranges::count(bitmaps, bitmap)) return false;
    bitmaps.push_back(bitmap);
    return true;
}

QDS::Gateway::ConfigurationBitmap* QDS::Gateway::CondFormat::AskConfiguredBitmaps() {
    static auto* const bitmaps = new ConfigurationBitmap;
    return bitmaps;
}
