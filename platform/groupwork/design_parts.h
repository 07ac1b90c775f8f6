// Parts of a collaborative design, which can't be components of an ordinary assembly. Facts of the session.
#pragma once
#include <set>

#include "corebase/om.h"

struct ASSY_design_parts_s {
    std::set<tag_t> shape_elements, subsets;
};
ASSY_design_parts_s& ASSY_design_parts();
bool ASSY_is_design_part(tag_t part);  // one of those, or a workset
