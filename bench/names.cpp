// Picking every feature of a part by its name, in one line, must stay close to linear in their number.
#include <benchmark/benchmark.h>

#include "featurecore/frec.h"
#include "userwords/user.h"

static void pick_by_name(benchmark::State& state) {
    const tag_t part = PART_create("part", "", PART_metric);
    CONTEXT_set_root_part(part);
    std::string line = "pick";
    for (long i = 0; i < state.range(0); ++i) {
        const std::string name = "Datum Plane(" + std::to_string(i) + ")";
        FREC_create(part, "Datum Plane", name.c_str());
        line += " " + name;
    }
    for (auto _ : state) {
        UI_do(line);
        UI_do("unpick");
        UI_take_answers();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
    PART_close(part);
}
BENCHMARK(pick_by_name)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);
