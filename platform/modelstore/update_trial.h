#pragma once
#include <map>

#include "corebase/om.h"

bool UPDATE_is_trial();             // the running update is one of UPDATE_do_update_no_message
extern bool UPDATE_tells_outcomes;  // false where nobody sees the objects, or the update is undone again

// By object, with the bits of UPDATE_change_e. An update on trial takes them; who undoes that logs them again.
std::map<tag_t, int> UPDATE_ask_waiting_changes();
