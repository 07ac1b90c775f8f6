#include "modelstore/color.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

static constexpr int steps = 6, count = steps * steps * steps;

int UICO_ask_closest_color(int, const double rgb[3], int) {
    int index = 0;
    for (int i = 0; i < 3; ++i)
        index = index * steps + static_cast<int>(std::lround(std::clamp(rgb[i], 0.0, 1.0) * (steps - 1)));
    return index + 1;
}

void COLOR_ask_color_value(int colour, double rgb[3]) {
    int index =
        std::clamp((colour > count ? COLOR_ask_closest_color_in_displayed_part(colour) : colour) - 1, 0, count - 1);
    for (int i = 2; i >= 0; --i, index /= steps) rgb[i] = index % steps / (steps - 1.0);
}

int COLOR_ask_closest_color_in_displayed_part(int name) {
    using Rgb = std::array<double, 3>;
    static constexpr Rgb grey{0.4, 0.4, 0.4};
    static const std::map<int, Rgb> names{{214, grey},           // the axes of a manipulator
                                          {233, {0.8, 0, 0.8}},  // the outline of a region
                                          {244, {0, 0.6, 0}},    // curves that are paired
                                          {260, {1, 0.6, 0}},    // curves that wait
                                          {328, grey},           // curves that stay as they are
                                          {297, {0.2, 0, 1}}};   // handles
    if (name <= count && !names.contains(name)) return name;
    return UICO_ask_closest_color(0, (names.contains(name) ? names.at(name) : grey).data(), 0);
}

const char* COLOR_ask_name(int colour) {
    double wanted[3];
    COLOR_ask_color_value(colour, wanted);
    const auto distance = [&](const COLOR_named_s& named) {
        double rgb[3];
        COLOR_ask_color_value(named.colour, rgb);
        return std::hypot(rgb[0] - wanted[0], rgb[1] - wanted[1], rgb[2] - wanted[2]);
    };
    return std::ranges::min(COLOR_named, {}, distance).name;
}
