#include "widgetry/mt_color.h"

#include "widgetry/mt_data.h"
#include "widgetry/user_names.h"

static constexpr struct {
    const char* name;
    int color;
} named[] = {{"black", 1}, {"blue", 6},      {"green", 19},   {"cyan", 36},    {"grey", 130}, {"brown", 115},
             {"red", 181}, {"magenta", 186}, {"orange", 199}, {"yellow", 211}, {"white", 216}};

std::string MT_describe_color(int color) {
    for (const auto& one : named)
        if (one.color == color) return std::to_string(color) + " (" + one.name + ")";
    return color > 0 ? std::to_string(color) : "(none)";
}

std::optional<int> MT_find_color(const std::string& text) {
    for (const auto& [name, color] : named)
        if (UI_fold(text) == name) return color;
    int color = 0;
    return MT_write(&color, text) && MT_is_color(color) ? std::optional(color) : std::nullopt;
}

std::string MT_list_colors() {
    std::string text;
    for (const auto& one : named) text += one.name + std::string(", ");
    return text + "or a number from 1 to 216";
}
