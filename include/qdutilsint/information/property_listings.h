// Listings of what bodies and flat regions come to. The values are those of gaugework/properties.h, which computes
// them.
#pragma once
#include "qdutilsint/export.h"

// 47 values, in what the displayed part stores them in. They are listed in the work part's units.
QDUTILSINT_EXPORT void MODL_ui_info_masspr(double* values);
QDUTILSINT_EXPORT void modl_ui_info_masspr_ftn(double* values);

// 32 values, which are listed as they are.
QDUTILSINT_EXPORT void MODL_ui_info_areapr(double* values);
QDUTILSINT_EXPORT void modl_ui_info_areapr_ftn(double* values);

QDUTILSINT_EXPORT void MODL_ui_info_work_part_header();  // the work part's name, and when it is
