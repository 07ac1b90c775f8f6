// Shows or hides objects for a navigator, under a mark of its own.
#pragma once
#include <vector>

#include "featurecore/frec.h"

bool PN_execute_show_hide(const std::vector<tag_t>& objects, bool show);  // false: all were so already
// Whether the user has hidden what began with the feature: a body, a datum, curves. A hole hides with its body.
bool PN_is_hidden(const FEATURE_RECORD& feature);
