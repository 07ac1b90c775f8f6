// Which objects a measurement can be kept with.
#pragma once
#include "qdutilsint/measure/dlog_measure.h"

// An object of another part than the work part is seen only because both are displayed together.
bool DLOG__is_of_other_part(tag_t object);
// False also for an object of another part, unless the user may select between parts.
bool DLOG__can_be_kept(tag_t object);
// Whether stored inputs are still there, in a part that is displayed.
bool DLOG__is_in_context(tag_t object);
