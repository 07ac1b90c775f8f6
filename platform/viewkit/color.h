// Colours: indices from 1 to 216 into a palette with six steps of red, green and blue. 0 is the one of the system.
#pragma once

int UICO_ask_closest_color(int palette, const double rgb[3], int flags);  // 0 to 1 each
void COLOR_ask_color_value(int colour, double rgb[3]);
// Numbers above the palette are names of colours: this answers the index that stands for one. An index stays as it is.
int COLOR_ask_closest_color_in_displayed_part(int name);

constexpr int COLOR_system = 0, COLOR_handle = 42;
