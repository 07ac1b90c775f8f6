// What the files of the help system share.
#pragma once
#include <optional>
#include <string>
#include <string_view>

#include "corebase/error.h"
#include "corebase/text.h"

namespace QDS::Help {

extern bool traced;
template <class... Arguments> void trace(const char* format, const Arguments&... arguments) {
    if (traced) ERROR_lprintf("%s", UString::format(format, arguments...).c_str());
}

inline bool begins_with_i(std::string_view text, std::string_view beginning) {
    return STR_ncompare_i(text, beginning, beginning.size()) == 0;
}

// ---- help_map.cpp ----
enum class Method { html_help, viewer, html, embedded_html, text, inline_text, unknown };
struct Entry {
    Method method;
    std::string value;  // what the method shows; it may name environment variables
};
std::optional<Entry> find_entry(const std::string& context);

// ---- help_display.cpp: these answer a status ----
int display_preferring_embedded_page(const std::string& address);
int display_topic(const std::string& file, long map_number);
int display_default_topic(const std::string& file);

// ---- help_automation.cpp ----
bool is_browser_automated();
int display_in_automated_browser(const std::string& address);

}  // namespace QDS::Help
