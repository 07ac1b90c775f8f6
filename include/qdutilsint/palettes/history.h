// The history of opened parts and used palette entries.
#pragma once
#include "qdutilsint/export.h"

// While it is off, the next part that is opened isn't recorded, which switches it on again. Answers the setting before.
QDUTILSINT_EXPORT bool HIST_PAL_set_record_flag(bool record);
