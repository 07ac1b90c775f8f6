// One step of a drag in "Edit Parameters", from the user's words to the handle drawn anew, as the model grows.
#include "application/dlog_comp/edit_parameters.h"
#include "bench/dragger.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"

static void DragStep(benchmark::State& state) {
    if (!DLOG_EXPRESSION) DLOG_register_ui_component();
    const tag_t part = create_crowded_part(state.range(0));
    Dragger user(state, {"hold arrow 1"});
    for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->GetType() == "Extrude") edit_parameters(feature);
    PART_close(part);
}

BENCHMARK(DragStep)->RangeMultiplier(10)->Range(1000, 100000)->Iterations(100)->Unit(benchmark::kMicrosecond);
