#include "qdutilsint/help/help.h"

#include "src/pending/pending.h"

void HELP_display_current_context() { pending(); }
