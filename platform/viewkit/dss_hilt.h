// What the graphics window shows as selected on behalf of a dialog.
#pragma once
#include <vector>

#include "corebase/om.h"

void DSS_HILT_highlight_object(tag_t object);
void DSS_HILT_unhighlight_all();
const std::vector<tag_t>& DSS_HILT_ask_highlighted();
