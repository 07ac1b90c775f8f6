// Handlers for options that other programs hand over. Of each function, only the first call does anything.
#pragma once
#include "qdutilsint/export.h"

namespace QDS {
class INTEROP;
}

QDUTILSINT_EXPORT void QDUTILSINT_init_pllink_interop(QDS::INTEROP* interop);        // -pllink ADDRESS
QDUTILSINT_EXPORT void QDUTILSINT_init_tooling_cost_interop(QDS::INTEROP* interop);  // -wxpcm_parameters FILE
QDUTILSINT_EXPORT void QDUTILSINT_init_cam_interop(QDS::INTEROP* interop);           // -cam_fx PART
