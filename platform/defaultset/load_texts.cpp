#include "defaultset/load_texts.h"

#include <map>
#include <vector>

const char* DEFAULTS_ask_load_text(DEFAULTS_load_option option, int value) {
    using enum DEFAULTS_load_option;
    static const std::map<DEFAULTS_load_option, std::vector<const char*>> texts{
        {substitution, {"do not allow", "allow"}},
        {search, {"from folder", "from search folders", "as saved"}},
        {failure, {"go on", "cancel"}},
        {managed_search, {"as saved", "by revision rule"}}};
    const auto& words = texts.at(option);
    return value >= 0 && value < std::ssize(words) ? words[value] : nullptr;
}
