// For evaluators: what is to be said of an object once the running update has gone well.
#pragma once
#include <functional>

#include "corebase/om.h"

// The first for an object counts. Outside an update, and where that fails, nobody is told.
void UPDATE_tell_outcome(tag_t object, std::function<void()> tell);
