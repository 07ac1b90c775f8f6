#pragma once
#include <set>
#include <vector>

#include "shapeops/extract.h"

// Says which features have changed bodies and faces after these were linked At Timestamp, if the assembly shows only
// the copies: then nobody sees them there. Of some features it only looks at these, and leaves out copies that it has
// named before.
void tell_of_unseen(const std::vector<EXTRACT_link*>& links, const std::set<tag_t>* features = nullptr);
