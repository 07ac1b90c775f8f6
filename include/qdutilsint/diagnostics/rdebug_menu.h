// The dialog in which a developer switches debug flags on and off (corebase/rdebug.h). Changes count at once, and
// stay however it ends.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT int RDEBUG_runtime_debugging();  // the dialog's response plus 5: 3 for OK, 2 for Cancel
