#include "application/start.h"
#include "qdutilsint/part_files/part_security.h"

static const SessionStep step{{.name = "part security", .start = UI_SECURITY_init_module}};
