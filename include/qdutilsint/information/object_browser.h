// The dialog in which the user goes through the edges, curves, faces and bodies that a feature has given to others, or
// stands on.
#pragma once
#include "qdutilsint/export.h"

class FEATURE_RECORD;

QDUTILSINT_EXPORT int ODB_create_dialog(FEATURE_RECORD* feature);  // 0 when the user went back, else 1
