// Smart objects whose parents are there and up to date, and have ceased to define them: a curve no longer reaches the
// place, or two no longer meet.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t object)>>& SO_when_left_behind();  // who wants to hear of them
