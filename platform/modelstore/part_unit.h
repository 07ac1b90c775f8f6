// The unit that a part's geometry is in.
#pragma once
#include "corebase/om.h"

constexpr double PART_inch = 25.4;        // in millimetres
double PART_ask_millimetres(tag_t part);  // that its unit has; of no part, a millimetre's
