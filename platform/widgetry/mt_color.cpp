#include "widgetry/mt_color.h"

#include "widgetry/answer.h"
#include "widgetry/mt_data.h"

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

int MT_need_color(const std::string& text) {
    std::string names;
    for (const auto& [name, color] : named) {
        if (UI_fold(text) == name) return color;
        names += name + std::string(", ");
    }
    int color = 0;
    if (MT_write(&color, text) && MT_is_color(color)) return color;
    throw UI_refused(UI_quote(text) + " is no color; say " + names + "or a number from 1 to 216.");
}
