#pragma once
#include "corebase/om.h"

void tell_of_exported_state(tag_t part);  // where it isn't as it is meant to be
