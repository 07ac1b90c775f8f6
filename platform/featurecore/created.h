// Who wants to hear of new features and analyses. Those that a file brings are none.
#pragma once
#include "corebase/listeners.h"
#include "corebase/om.h"

QDS::Listeners<std::function<void(tag_t object)>>& FREC_when_created();
