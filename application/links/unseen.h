#pragma once
#include <set>

#include "shapeops/extract.h"

// Says which features a body got after it was linked At Timestamp, if the assembly shows only that copy: then nobody
// sees them there. Of some features it only looks at these.
void tell_of_unseen(const EXTRACT_link& link, const std::set<tag_t>* features = nullptr);
