// For evaluators: what is to be said of an object once the running update has gone well.
#pragma once
#include <functional>
#include <string_view>

#include "corebase/om.h"

// The first for an object counts, for each matter. Outside an update, and where that fails, nobody is told.
void UPDATE_tell_outcome(tag_t object, std::function<void()> tell, std::string_view matter = {});
void UPDATE_withdraw_outcome(tag_t object, std::string_view matter);  // a later round has put it right
