// One step of a drag in "WCS Dynamics", from the user's words to the handles drawn anew, as the model grows.
#include "bench/dragger.h"
#include "qdutilsint/wcs/ui_wcsdyn.h"
#include "undoledger/undo.h"

static void WcsDragStep(benchmark::State& state) {
    const tag_t part = create_crowded_part(state.range(0));
    {
        const UNDO_change trial("WCS Dynamics");
        Dragger user(state, {"hold arrow 3"});
        UI_WCSDYN_create_dialog();
    }
    PART_close(part);
}

BENCHMARK(WcsDragStep)->RangeMultiplier(10)->Range(1000, 100000)->Iterations(10000)->Unit(benchmark::kMicrosecond);
