// The user's role decides what the menus offer, from the start on.
#include "application/start.h"
#include "widgetry/menus/amx.h"

static const SessionStep step{{.name = "role", .phase = Phase::panels, .start = AMX_load_last_workspace}};
