// Numbers as listings write them.
#pragma once
#include <string>

#include "numerix/units.h"

// Whether such a number is so small that its first digits count, not its decimal places. A length or an angle that is
// next to nothing is none, but a density or a moment may be tiny.
bool LISTWIN_keeps_digits(double value, QDS::Part::Unit::MeasureRef measure);
std::string LISTWIN_write_number(double value, QDS::Part::Unit::MeasureRef measure = MEASURE_LENGTH);
