// Move to Layer with many objects picked, through its dialog, and undoing it: linear.
#include <benchmark/benchmark.h>

#include "bench/steps.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "qdutilsint/layers/bui_layer.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

namespace {

// Times one move of all picked points to layer 61 together with its undo. The points are made once
// for each size, and the undo puts them back, so that every round has the same move to make.
void move_and_undo(benchmark::State& state) {
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    const auto shape = QDS::Zelt::point({0, 0, 0});
    std::vector<tag_t> points;
    for (long i = 0; i < state.range(0); ++i) points.push_back(RM_create_entity(part, *shape)->tag());
    UPDATE_do_update();
    const Steps user({"set Destination Layer or Category 61", "press OK"});
    for (auto _ : state) {
        state.PauseTiming();
        // Every round picks the points afresh, while the clock stands still.
        for (const tag_t point : points) PSCM_tag_selected(point);
        state.ResumeTiming();
        const int method = BUI_LAYER_MOVE;
        bui_Layer_Edit(&method);
        // Looks at the last point only, and must do so before the undo.
        if (ES_ask_entity_layer(points.back()) != 61) state.SkipWithError("Nothing was moved.");
        UNDO_undo_latest();
        UI_take_answers();
    }
    state.SetComplexityN(state.range(0));
    PART_close(part);
    OM_sweep();
}

}  // namespace

BENCHMARK(move_and_undo)->RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond)->Complexity();
