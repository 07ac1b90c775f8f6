#pragma once
#include "qdutilsint/export.h"

// Makes the mark visible. Undoing to it will put the menu bar into the layout mode, or take it out. Raises its errors.
QDUTILSINT_EXPORT void UI_LAYOUT_register_mark(int mark, bool enter_layout);
