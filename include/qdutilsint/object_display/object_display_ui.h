// The short ways to change how objects look: a tab of the ribbon, and a command for the colour alone.
#pragma once
#include "qdutilsint/export.h"

// From now on the tab "Object Display" follows the selection, unless its feature toggle is off. Once is enough.
QDUTILSINT_EXPORT void DISPLAY_UI_register_object_display_ui();

namespace QDS::Display {
// Recolours what is selected, or asks for objects first. A feature stands for its faces.
QDUTILSINT_EXPORT void EditObjectColor();
}  // namespace QDS::Display
