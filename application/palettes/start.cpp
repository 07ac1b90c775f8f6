// The palettes of the last session are there again.
#include "application/start.h"
#include "qdutilsint/palettes/palette_module.h"

static const SessionStep start{{.name = "palettes", .start = [] { PAL_init_module(); }}};
// After whatever registers palettes of its own, since these get back how they were shown.
static const SessionStep tabs{
    {.name = "palettes", .phase = Phase::panels, .start = PAL_load_registry, .stop = PAL_save_registry}};
