// The palette of a library of user-defined features. Applying an entry, or dropping it on a face, inserts the feature
// into the work part.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void UDFS_pal_init_module();    // to be called once, at the start
QDUTILSINT_EXPORT void UDFS_pal_setup_palette();  // opens that of the current library, else that of the first
