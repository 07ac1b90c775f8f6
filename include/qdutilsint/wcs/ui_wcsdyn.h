// WCS Dynamics: the user moves and turns the work coordinate system by its handles.
#pragma once
#include "qdutilsint/export.h"

// Of the main menu bar. Whoever starts the mode switches them on; its end switches them off.
constexpr int UI_WCSDYN_button = 8194, UI_WCSDYN_state = 92;

QDUTILSINT_EXPORT void UI_WCSDYN_init_module();
// Returns when the dialog is closed. Every change is made at once and stays, also after Cancel or an error. The user
// can undo them one by one meanwhile; afterwards they belong to the undo mark that was the latest before.
QDUTILSINT_EXPORT void UI_WCSDYN_create_dialog();
