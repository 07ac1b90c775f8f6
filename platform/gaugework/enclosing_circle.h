// The smallest circle around flat regions.
#pragma once
#include <vector>

#include "zelt/geometry.h"

struct MEASURE_circle_s {
    double x = 0, y = 0, radius = 0;  // in the work coordinate system, with lengths in the displayed part's unit
};
// Of flat faces that are parallel to the work plane, as seen along its normal.
QDS::Zelt::Result<MEASURE_circle_s> MEASURE_find_enclosing_circle(const std::vector<QDS::Zelt::Shape>& faces);
