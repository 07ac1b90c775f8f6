// Paths along the curves of a part, from end to end.
#pragma once
#include <vector>

#include "corebase/om.h"

// The shortest path between two points. 0, or an error code when no curves join them.
int MEASURE_find_path(tag_t from, tag_t to, std::vector<tag_t>* path, double* length);
