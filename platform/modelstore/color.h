// Colours: indices from 1 to 216 into a palette with six steps of red, green and blue. 0 is the one of the system.
#pragma once

int UICO_ask_closest_color(int palette, const double rgb[3], int flags);  // 0 to 1 each
void COLOR_ask_color_value(int colour, double rgb[3]);
// Numbers above the palette, and here also 214, are names of colours: this answers the index that stands for one. Any
// other index stays as it is.
int COLOR_ask_closest_color_in_displayed_part(int name);

constexpr int COLOR_system = 0, COLOR_handle = 42;

struct COLOR_named_s {
    const char* name;
    int colour;
};
inline constexpr COLOR_named_s COLOR_named[] = {{"black", 1},    {"grey", 130},    {"white", 216}, {"red", 181},
                                                {"orange", 199}, {"yellow", 211},  {"green", 19},  {"cyan", 36},
                                                {"blue", 6},     {"magenta", 186}, {"brown", 115}};
const char* COLOR_ask_name(int colour);  // that of the nearest of those
