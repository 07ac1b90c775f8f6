#include "qdutilsint/palettes/machine_samples.h"

#include "application/start.h"

static const SessionStep step{{.name = "palettes: machine samples", .start = CAM_MACHINE_samples_pal_init_module}};
