#pragma once
#include "corebase/om.h"

// The bracket on sheets of 297 by 210 mm. "Sheet 1" has it from the top and the front, "Sheet 2" from the top and the
// right, "Detail" from the top at twice its size.
void add_sample_drawings(tag_t bracket);
