// The bitmaps that conditional formatting offers, in categories.
#pragma once
#include <map>
#include <string>
#include <vector>

namespace QDS::Gateway {

class ConfigurationBitmap {
public:
    bool AddBitmapCategory(const std::string& category, const std::string& bitmap);  // false: it is there already
    const std::map<std::string, std::vector<std::string>>& GetCategories() const { return m_categories; }

private:
    std::map<std::string, std::vector<std::string>> m_categories;
};

namespace CondFormat {
ConfigurationBitmap* AskConfiguredBitmaps();  // the session's
}

}  // namespace QDS::Gateway
