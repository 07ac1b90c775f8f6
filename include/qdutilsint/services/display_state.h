// Two questions that other libraries ask of the user interface: whether a bookmark can be saved now, and whether
// classification data may be shown and plotted.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT bool UI_BOOKMARK_is_save_bookmark_button_active();

QDUTILSINT_EXPORT bool UI_CLSF_allow_display_clsf();
QDUTILSINT_EXPORT void UI_CLSF_set_display_clsf(bool allow);
QDUTILSINT_EXPORT bool UI_CLSF_allow_plotting_clsf_data();
QDUTILSINT_EXPORT void UI_CLSF_set_plotting_clsf_data(bool allow);
