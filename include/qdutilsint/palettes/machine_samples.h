// The palette of sample machines that the manufacturing application brings.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void CAM_MACHINE_samples_pal_init_module();  // once, at the start; there may be none
QDUTILSINT_EXPORT bool CAM_MACHINE_samples_pal_use_guided_workflow();
