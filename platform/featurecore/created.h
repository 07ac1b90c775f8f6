// Who wants to hear of new features. Those that a file brings are none.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t feature)>>& FREC_when_created();
