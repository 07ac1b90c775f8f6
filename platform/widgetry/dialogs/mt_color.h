// The button that chooses a colour of the palette. It is bound to the colour's number; below 1, none is chosen.
#pragma once
#include <string>

constexpr int MT_COLOR_BUTTON = 47;

constexpr bool MT_is_color(int color) { return color >= 1 && color <= 216; }
std::string MT_describe_color(int color);    // "181 (red)", "137", "(none)"
int MT_need_color(const std::string& text);  // by its number or its name; or refuses
