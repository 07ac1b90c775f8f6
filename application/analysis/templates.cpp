// Palettes can hold analysis templates.
#include "qdutilsint/analysis/templates.h"
#include "application/start.h"

static const SessionStep step{{.name = "analysis templates", .start = AO_PAL_register_palette}};
