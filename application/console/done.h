#pragma once
#include "corebase/archive.h"

void tell_made(tag_t object);  // at the end of the step, if it is still there; of features, that is told by itself
