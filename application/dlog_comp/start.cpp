#include "application/start.h"

#include "qdutilsint/dlog_comp/dlog_comp.h"

static const SessionStep step{{.name = "expression fields", .start = [] { DLOG_register_ui_component(); }}};
