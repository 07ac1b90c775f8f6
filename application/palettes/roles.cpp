// The palette of roles, which say what the menus offer.
#include "qdutilsint/palettes/roles.h"

#include "application/start.h"

static const SessionStep step{{.name = "palettes: roles", .start = ROLE_PAL_init_module}};
