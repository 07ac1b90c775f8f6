#include "src/sandbox/git_sam_bitmap.h"

#include <cstdio>
#include <vector>

#include "corebase/env.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"

namespace QDS::git_sam {

static const char* ask_variable(const char* name) {  // an empty one counts as unset
    const char* value = ENV_translate_variable(name);
    return value && *value ? value : nullptr;
}

static void read_colours(GIT_SAM_bitmap_settings_s& settings) {
    constexpr int first = 1, last = 216;
    int given[3];
    const char* text = ask_variable("QDII_BITMAP_COLORS");
    const int count = text ? std::sscanf(text, " %d %d %d", &given[0], &given[1], &given[2]) : 0;
    for (int i = 0; i < count; ++i)
        if (given[i] >= first && given[i] <= last) settings.colours[i] = given[i];
}
static void read_offset(GIT_SAM_bitmap_settings_s& settings) {
    constexpr double limit = 5;
    double given;
    const char* text = ask_variable("QDII_BITMAP_OFFSET_LENGTH");
    if (text && std::sscanf(text, " %lg", &given) == 1 && given < limit) settings.offset_length = given > 0 ? given : 0;
}

const GIT_SAM_bitmap_settings_s& GIT_SAM__bitmap_settings() {
    static const GIT_SAM_bitmap_settings_s settings = [] {
        GIT_SAM_bitmap_settings_s settings;
        int text_colours[3];
        DLOG_ask_feedback_message_colours(settings.colours, text_colours);
        read_colours(settings);
        read_offset(settings);
        if (const char* text = ask_variable("QDII_BITMAP_DISPLAY_AS_IS"))
            settings.as_is = ENV_interpret_logical_string(text);
        return settings;
    }();
    return settings;
}

static std::vector<std::string> read_names() {
    std::vector<std::string> names;
    const char* text = ask_variable("QDII_BITMAP_NAMES");
    std::string rest = text ? text : "";
    while (!rest.empty()) {  // a comma at the end adds none
        const std::size_t comma = rest.find(',');
        names.push_back(rest.substr(0, comma));
        rest.erase(0, comma == rest.npos ? comma : comma + 1);
    }
    if (names.empty())
        names = {"advplexa_legend_icon_broken",
                 "warning",
                 "information",
                 "arrows_up_down_left_right",
                 "exclamationred",
                 "none",
                 "csys",
                 "note",
                 "reset",
                 "number_one",
                 "clock",
                 "help",
                 "constraint_parallel",
                 "moving_star",
                 "objectives",
                 "questionmark",
                 "delete",
                 "check"};
    return names;
}
std::string GIT_SAM__next_bitmap_name() {
    static const std::vector<std::string> names = read_names();
    static std::size_t turn = 0;
    return names[turn++ % names.size()];
}

}  // namespace QDS::git_sam
