// The work part while templates are edited, and the way back.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

// The component; without one, the part's first in the displayed part, or the part itself.
QDUTILSINT_EXPORT void KHC_TE_setWorkPart(tag_t part, tag_t component);
QDUTILSINT_EXPORT void KHC_TE_set_work_part_back();  // to the original, if one is remembered; which it no longer is

// Remembers the original. Without a component, the one that the user has picked; false when there is none.
QDUTILSINT_EXPORT bool KHC_TE_set_work_part_for_ant_selection(tag_t component);
QDUTILSINT_EXPORT void KHC_TE_set_work_part_to_child(tag_t component);
QDUTILSINT_EXPORT void KHC_TE_set_work_part_to_parent(tag_t component);
QDUTILSINT_EXPORT void KHC_TE_set_work_part_to_parent_with_ja(tag_t component);
