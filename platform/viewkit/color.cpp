#include "viewkit/color.h"

#include <algorithm>
#include <cmath>

static constexpr int steps = 6;

int UICO_ask_closest_color(int, const double rgb[3], int) {
    int index = 0;
    for (int i = 0; i < 3; ++i)
        index = index * steps + static_cast<int>(std::lround(std::clamp(rgb[i], 0.0, 1.0) * (steps - 1)));
    return index + 1;
}

void COLOR_ask_color_value(int colour, double rgb[3]) {
    int index = std::clamp(colour - 1, 0, steps * steps * steps - 1);
    for (int i = 2; i >= 0; --i, index /= steps) rgb[i] = index % steps / (steps - 1.0);
}
