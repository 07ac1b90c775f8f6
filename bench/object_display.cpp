// Recolouring the selected objects through Edit Object Display, and undoing it: both must be linear.
#include <benchmark/benchmark.h>

#include "bench/steps.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "qdutilsint/object_display/bui_object_modify.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

namespace {

// Times either the recolouring of all picked points or its undo, never both at once. Each round
// does the same work in both cases, and the Timed value only decides when the clock runs. A round
// must end with the clock running, since the next one begins by pausing it.
enum Timed { the_change, its_undo };

void recolor(benchmark::State& state, Timed timed) {
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    std::vector<tag_t> points;
    for (long i = 0; i < state.range(0); ++i)
        points.push_back(RM_create_entity(part, *QDS::Zelt::point({static_cast<double>(i), 0, 0}))->tag());
    UPDATE_do_update();
    const Steps user({"set Color red", "press OK"});
    for (auto _ : state) {
        state.PauseTiming();
        for (const tag_t point : points) PSCM_tag_selected(point);
        if (timed == the_change) state.ResumeTiming();
        BUI_modify_object(true);
        // The clock changes over here: it stops after the change, or starts just before the undo.
        timed == the_change ? state.PauseTiming() : state.ResumeTiming();
        // The undo has to run in either case, as it restores the colour for the next round.
        if (UNDO_undo_latest().empty()) state.SkipWithError("Nothing was changed.");
        if (timed == the_change) state.ResumeTiming();
    }
    PART_close(part);
    OM_sweep();
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)->Range(1000, 100000)->Iterations(3)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(recolor, change, the_change)->Apply(sizes);
BENCHMARK_CAPTURE(recolor, undo, its_undo)->Apply(sizes);

}  // namespace
