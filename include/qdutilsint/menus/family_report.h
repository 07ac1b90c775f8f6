#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// Tells the user why a member of a part family isn't there. Nothing for error 0.
QDUTILSINT_EXPORT void UI_PART_fam_report_establish_error(int error, tag_t family, int member);
