#pragma once
#include "qdutilsint/export.h"

// Makes the menu bar and the ribbons show the states of the feature toggles, now and after each change.
QDUTILSINT_EXPORT void UI_FEATURE_TOGGLE_init_module();
