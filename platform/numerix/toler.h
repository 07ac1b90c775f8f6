// The tolerances that modelling starts from.
#pragma once

// A hundredth of a millimetre, in a unit of so many millimetres (PART_ask_millimetres).
inline double TOLER_ask_distance_tol(double unit) { return 0.01 / unit; }
inline double TOLER_ask_angular_tol() { return 0.5; }  // degrees
