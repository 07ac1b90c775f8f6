// Small services of the modelling dialogs, and the buttons that run inside the studio analysis.
#pragma once
#include "qdutilsint/export.h"

struct QDUI_selection_s;
struct MB_callback_info_t;

// For the callback of a selection of bodies: those that can't keep their parameters without a picked one go with it.
QDUTILSINT_EXPORT void UI_MODL_UTIL_handle_selection_of_bodies(QDUI_selection_s* selection, int gesture);
QDUTILSINT_EXPORT int UI_MODL_ask_model_preview_color();  // the site's

// Callbacks of the menu bar: the data point to the function, a void (*)(), that the button runs. It runs inside the
// studio analysis, which is entered for it and left again; where that is missing, in another application.
QDUTILSINT_EXPORT void branch_to_studio_analyze(int button, void* client_data, MB_callback_info_t* info);
QDUTILSINT_EXPORT void branch_to_studio_analyze_companion(int button, void* client_data, MB_callback_info_t* info);
