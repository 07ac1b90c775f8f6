// Whoever quits while a macro is recorded has it all the same.
#include "userwords/macro.h"

#include "application/start.h"

static const SessionStep step{{.name = "macro", .stop = MACRO_finish}};
