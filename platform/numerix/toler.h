// The tolerances that modelling starts from, and what is no difference at all.
#pragma once

// A hundredth of a millimetre, in a unit of so many millimetres (PART_ask_millimetres).
inline double TOLER_ask_distance_tol(double unit) { return 0.01 / unit; }
inline double TOLER_ask_angular_tol() { return 0.5; }  // degrees

// Nobody makes a millionth of a millimetre, or of a degree: lengths and angles that differ by less are the same to the
// user. In a unit of so many millimetres or degrees (`Scale::factor`).
inline double TOLER_ask_rounding(double unit) { return 1e-6 / unit; }
