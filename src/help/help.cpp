#include "qdutilsint/help/help.h"

#include <stack>
#include <string>

#include "corebase/error.h"
#include "corebase/rdebug.h"

static std::stack<std::string> contexts;
static bool traced = false;

static void trace(const std::string& step) {
    if (traced || RDEBUG_ask_flag("help_context")) ERROR_lprintf("%s\n", step.c_str());
}
void HELP_set_context_debug_state(int on) { traced = on; }

int HELP_kq_push_context(const char* name) {
    contexts.emplace(name);
    trace("HELP_push_context: push = " + contexts.top());
    return 1;
}
int HELP_kq_pop_context() {
    trace(contexts.empty() ? "HELP_pop_context: EMPTY STACK" : "HELP_pop_context: pop = " + contexts.top());
    if (contexts.empty()) return 0;
    contexts.pop();
    return 1;
}
int HELP_kq_clear_context() {
    trace("HELP_clear_context");
    contexts = {};
    return 1;
}
const char* HELP_kq_ask_current_context() { return contexts.empty() ? nullptr : contexts.top().c_str(); }

void HELP_push_context(const char* name) { HELP_kq_push_context(name); }
void HELP_pop_context() { HELP_kq_pop_context(); }
void HELP_push_primary_context(const char* name) {
    const std::string kept = name;  // it may be the one on the stack
    HELP_kq_clear_context();
    HELP_kq_push_context(kept.c_str());
}
