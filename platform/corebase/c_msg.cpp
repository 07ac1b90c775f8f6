#include "corebase/c_msg.h"

#include <algorithm>
#include <sstream>

#include "corebase/l10n.h"
#include "corebase/trim.h"

C_MSG_PTR C_MSG_make(std::string text) { return {static_cast<int>(text.size()), std::move(text)}; }
C_MSG_PTR C_MSG_make_menu(std::string text) {
    return {static_cast<int>(std::ranges::count(text, '*')), std::move(text)};
}

std::string C_MSG_ask_text(const C_MSG_PTR& message) {
    return std::string(STR_trim_end(message.text.substr(0, std::max(message.count, 0))));
}
std::vector<std::string> C_MSG_ask_entries(const C_MSG_PTR& menu) {
    std::vector<std::string> entries;
    std::istringstream text(menu.text);
    for (std::string entry; std::ssize(entries) < menu.count && std::getline(text, entry, '*');)
        entries.emplace_back(STR_trim_end(entry));
    return entries;
}

C_MSG_PTR nledit(const std::string& format, int number) {
    std::string text = nat110(format.c_str());
    if (const std::size_t at = std::min(text.find("%i"), text.find("%I")); at != text.npos)
        text.replace(at, 2, std::to_string(number));
    return C_MSG_make(text);
}
