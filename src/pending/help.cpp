/*
 * The help and welcome calls only log their name, and millrush mode reads as off.
 */
#include "qdutilsint/help/help.h"

#include "qdutilsint/help/welcome.h"
#include "src/pending/pending.h"

void HELP_display_current_context() { pending(); }
bool QDUTILSINT_is_millrush_mode() { return pending(false); }
void QDUTILSINT_activate_welcome_screen() { pending(); }
