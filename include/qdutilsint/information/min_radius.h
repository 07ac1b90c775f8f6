// The tightest places of faces.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void MODL_ui_info_min_radius();  // the command: asks for faces until the user leaves it
