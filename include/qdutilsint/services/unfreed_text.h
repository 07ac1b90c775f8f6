#pragma once
#include "corebase/resource_tracker.h"
#include "corebase/text.h"
#include "qdutilsint/export.h"

// Tells the developer of a text that nobody has freed, unless checks are off. The flag becomes false.
QDUTILSINT_EXPORT void TEXT_list_unfreed(const RSRCTRK_pool_struct_s* pool, const TEXT_s* text, bool* flag);
