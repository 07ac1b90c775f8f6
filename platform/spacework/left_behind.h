// Smart objects whose place their curve or face has ceased to reach.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t object)>>& SO_when_left_behind();  // who wants to hear of them
