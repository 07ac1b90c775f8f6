// Who wants to hear of features that change nothing, as a hole beside its body.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t feature)>>& MODL_when_missed();
