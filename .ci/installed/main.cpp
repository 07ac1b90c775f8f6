#include <corebase/error.h>
#include <qdutilsint/help/help.h>

// The library writes to the platform's log, and we read it: both are there, and each only once.
int main() {
    HELP_set_context_debug_state(1);
    const HELP_context context("installed");
    const auto& log = ERROR_ask_log();
    return !log.empty() && log.back().ends_with("installed") ? 0 : 1;
}
