// A condemned object is out of the user's sight already, and only kept for those who still refer to it.
#pragma once
#include "corebase/om.h"

bool RM_ask_condemned_state(tag_t object);
void RM_set_condemned_state(tag_t object, bool condemned);  // an entity without a feature is then internal
