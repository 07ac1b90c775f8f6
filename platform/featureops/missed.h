// Who wants to hear of features that miss their body: a hole that changes nothing, or a boss that stands beside it.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_missed();
