// The confirmation for a feature with very many dependants, up to the report on the screen: it must be linear.
#include <benchmark/benchmark.h>

#include "application/edit/delete_command.h"
#include "bench/steps.h"
#include "featureops/modl.h"

namespace {

void confirm(benchmark::State& state, bool chained) {  // each on the one before, or all on the first
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    MODL_feature* const first = MODL_create_feature(part, "Point", "Point");
    MODL_feature* last = first;
    for (long i = 0; i < state.range(0); ++i) {
        last = MODL_create_feature(part, "Point", "Point", {chained ? last : first});
        const std::string used = i ? "p" + std::to_string(chained ? i - 1 : 0) : "1";
        last->AddParameter("x", EXP_create(part, "p" + std::to_string(i), used));
    }
    UPDATE_do_update();

    const Steps reader({"press Information", "press OK"});
    for (auto _ : state)
        if (!confirm_delete({first->tag()}) || std::ranges::count(UI_take_answers(), '\n') < state.range(0))
            state.SkipWithError("The dependants weren't listed.");
    PART_close(part);
    OM_sweep();
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(confirm, chain, true)->Apply(sizes);
BENCHMARK_CAPTURE(confirm, fan, false)->Apply(sizes);

}  // namespace
