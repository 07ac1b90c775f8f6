// The tolerances that modelling starts from, and what is no difference at all.
#pragma once
#include "numerix/units.h"

// A hundredth of a millimetre, in a unit of so many millimetres (PART_ask_millimetres).
inline double TOLER_ask_distance_tol(double unit) { return 0.01 / unit; }
inline double TOLER_ask_angular_tol() { return 0.5; }  // degrees

// Nobody makes a millionth of a millimetre, or of a degree: lengths and angles that differ by less are the same to the
// user. In their unit; 0 for other measures.
inline double TOLER_ask_rounding(QDS::Part::Unit::MeasureRef measure, const QDS::Part::Unit::Scale& unit) {
    using namespace QDS::Part::Unit;
    return measure == MEASURE_LENGTH || measure == MEASURE_ANGLE ? 1e-6 / unit.factor : 0;
}
