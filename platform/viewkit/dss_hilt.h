// Highlights: one flag for each object, whoever sets it and however often, and by whichever of its tags.
#pragma once
#include <vector>

#include "corebase/om.h"

void DSS_HILT_highlight_object(tag_t object);
void DSS_HILT_unhighlight_object(tag_t object);
void DSS_HILT_unhighlight_all();
bool DSS_HILT_is_highlighted(tag_t object);
std::vector<tag_t> DSS_HILT_ask_highlighted();  // the latest last

// The object under the pointer, which a click would pick.
void DSS_HILT_set_preselected(tag_t object);
tag_t DSS_HILT_ask_preselected();

// What the user points at elsewhere, in a list or a formula.
void DSS_HILT_set_superhighlight(tag_t object, bool on);
const std::vector<tag_t>& DSS_HILT_ask_superhighlighted();  // the latest last
