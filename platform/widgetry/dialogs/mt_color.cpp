#include "widgetry/dialogs/mt_color.h"

#include "corebase/quote.h"
#include "modelstore/color.h"
#include "widgetry/dialogs/mt_data.h"
#include "widgetry/session/answer.h"

std::string MT_describe_color(int color) {
    for (const COLOR_named_s& one : COLOR_named)
        if (one.colour == color) return std::to_string(color) + " (" + one.name + ")";
    return color > 0 ? std::to_string(color) : "(none)";
}

int MT_need_color(const std::string& text) {
    std::string names;
    for (const auto& [name, color] : COLOR_named) {
        if (UI_fold(text) == name) return color;
        names += name + std::string(", ");
    }
    int color = 0;
    if (MT_write(&color, text) && MT_is_color(color)) return color;
    throw UI_refused(STR_quote(text) + " is no color; say " + names + "or a number from 1 to 216.");
}
