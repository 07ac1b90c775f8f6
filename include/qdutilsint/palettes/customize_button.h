// How the palettes' menus reach the dialog that lists them.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void PAL__set_customize_dialog_mb_button_id(int button);  // of the menu bar; 0: there is none
