// Labels of fields that hold numbers in the work part's own unit.
#pragma once
#include <string>

// "Interval (in)", where the user sees or prefers another unit than that; else the label alone. The power is that of
// the length in the number: -1 for a curvature, "Range (1/in)"; 0 for what has no unit.
std::string UI_label_length(const std::string& label, int power = 1);
