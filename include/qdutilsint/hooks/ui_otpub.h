#pragma once
#include "qdutilsint/export.h"

// Hides the button that starts the external viewer where that isn't installed, and in managed mode.
QDUTILSINT_EXPORT void UI_OTPUB_hide_menu_if_no_viewer();
