// The help system. Dialogs say which page belongs to what the user is doing: they push the name of a context when they
// open and pop it when they close.
#pragma once
#include "qdutilsint/export.h"

QDUTILSINT_EXPORT void HELP_push_context(const char* name);
QDUTILSINT_EXPORT void HELP_pop_context();
QDUTILSINT_EXPORT void HELP_push_primary_context(const char* name);  // in place of all there are
QDUTILSINT_EXPORT void HELP_display_current_context();
QDUTILSINT_EXPORT void HELP_set_context_debug_state(int on);  // writes every step to the session log

// The same with an answer: 1, or 0 when there was nothing to pop.
QDUTILSINT_EXPORT int HELP_kq_push_context(const char* name);
QDUTILSINT_EXPORT int HELP_kq_pop_context();
QDUTILSINT_EXPORT int HELP_kq_clear_context();
QDUTILSINT_EXPORT const char* HELP_kq_ask_current_context();  // null when there is none

// For a dialog whose caller waits for it.
class HELP_context {
public:
    explicit HELP_context(const char* name) { HELP_push_context(name); }
    ~HELP_context() { HELP_pop_context(); }
    HELP_context(const HELP_context&) = delete;
};
