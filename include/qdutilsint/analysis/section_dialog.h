// Sections through faces. The dialog edits the analysis that is being edited or was selected before, else it makes one
// of the faces that are picked.
#pragma once
#include "corebase/om.h"
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void msao_ui_main_dialog();  // the dialog itself

// ---- By the commands, as a step of the user's ----
QDUTILSINT_EXPORT void msao_ui_main_dialog_orvane6();
QDUTILSINT_EXPORT int msao_ui_dlg();  // how the user left it
// What both start, for the application to register.
struct UIFW_start_s;
QDUTILSINT_EXPORT int msao_ui_run_command(const UIFW_start_s& start);

// What the dialog is to edit. Null: nothing.
QDUTILSINT_EXPORT void msao_ui_begin_dlg(tag_t object);
QDUTILSINT_EXPORT void msao_ui_end_dlg();
