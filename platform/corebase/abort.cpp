#include "corebase/abort.h"

#include <atomic>

static std::atomic<bool> requested = false;

bool ABORT_ask_flag_status() { return requested; }
void ABORT_request() { requested = true; }
void ABORT_clear_abort() { requested = false; }
