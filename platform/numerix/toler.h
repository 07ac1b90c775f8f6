// The tolerances that modelling starts from.
#pragma once

inline double TOLER_ask_distance_tol() { return 0.01; }  // in the unit of the part
inline double TOLER_ask_angular_tol() { return 0.5; }    // degrees
