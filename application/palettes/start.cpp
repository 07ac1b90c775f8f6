// The palettes of the last session are there again.
#include "application/start.h"
#include "handoff/interop.h"
#include "qdutilsint/palettes/interop.h"
#include "qdutilsint/palettes/palette_module.h"

static void start_palettes() {
    static QDS::INTEROP interop;
    PAL_init_module();
    PAL_init_interop(&interop);
}
static const SessionStep start{{.name = "palettes", .start = start_palettes}};
// After whatever registers palettes of its own, since these get back how they were shown.
static const SessionStep tabs{
    {.name = "palettes", .phase = Phase::panels, .start = PAL_load_registry, .stop = PAL_save_registry}};
