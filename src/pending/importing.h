#pragma once
#include <vector>

#include "corebase/om.h"

// The response is 1 for Back, 2 for Cancel, 3 for OK.
void v6041(const char* cue, int* method, tag_t* csys, int* response, double matrix[9], double origin[3]);
std::vector<tag_t> UI_PART_export_ask_referencing_udobjs(tag_t object);

namespace QDS::SI {
void CleanSectionsMappingData();
}
