// Smart objects that have ceased to be defined, though what is left of their parents is up to date: one of these is gone,
// a curve no longer reaches the place, or two no longer meet.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t object)>>& SO_when_left_behind();  // who wants to hear of them
