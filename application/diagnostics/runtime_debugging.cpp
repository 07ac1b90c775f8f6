#include "application/command.h"
#include "qdutilsint/diagnostics/rdebug_menu.h"

static const Command command{{.name = "Runtime Debugging",
                              .menu = "Tools > Developer",
                              .help = "Switches traces on and off, by category or one by one.",
                              .run = [] { RDEBUG_runtime_debugging(); }}};
