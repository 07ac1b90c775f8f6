// The "Section Analysis" dialog.
#pragma once
#include "qdutilsint/analysis/section_dialog.h"

// Answers MT_OK also where an analysis was applied before the user cancelled. An embedded one runs inside a command
// that sees to the state around it, and keeps its analysis at Apply. One that reuses the last goes on with what the
// former run of that kind has made.
QDUTILSINT_EXPORT int msao_ui__dialog_loop(bool embedded, bool reuse_last);
