// Palette entries that keep analyses, and make them anew on whatever they are applied to.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void AO_PAL_register_palette();  // the class "Analysis Template"; once, at the start

// Says on which objects templates may be dropped. Null: on all that suit them.
QDUTILSINT_EXPORT void RegisterTargetEntityFilterCallBack(bool (*accepts)(tag_t object));
