// The choosers must fill, and follow a choice, in time linear in the number of components.
#include <benchmark/benchmark.h>

#include "bench/steps.h"
#include "occtree/occ.h"

// Fills an assembly with components, ten of each part, and times a menu command that opens a
// chooser, makes one choice and cancels. The two benchmarks below differ only in the command and
// the lines they pass in. Afterwards all open parts are closed, so the next size starts afresh.
static void run(benchmark::State& state, const char* command, std::vector<std::string> lines) {
    constexpr long uses_of_a_part = 10;
    const tag_t assembly = PART_create("assembly", "/bench/assembly.prt", PART_metric);
    tag_t part = NULL_TAG;
    for (long i = 0; i < state.range(0); ++i) {
        // Integer division gives ten components the same name: 990 to 999 belong to p99. The
        // smallest size, 1000, thus just has the p99 that the part chooser selects.
        const std::string name = "p" + std::to_string(i / uses_of_a_part);
        if (i % uses_of_a_part == 0) part = PART_create(name.c_str(), ("/bench/" + name + ".prt").c_str(), PART_metric);
        if (OCC_add_instance(assembly, part, {})) return state.SkipWithError("no component");
    }
    CONTEXT_set_root_part(assembly);
    const Steps user(std::move(lines));
    for (auto _ : state) {
        UI_do(command);
        UI_take_answers();
        OM_sweep();
    }
    // Reports components per second, a rate that stays about level as long as the time is linear.
    state.SetItemsProcessed(state.iterations() * state.range(0));
    for (const tag_t open : PART_ask_parts()) PART_close(open);
}

static void part_chooser(benchmark::State& state) { run(state, "menu Work Part", {"select p99", "press Cancel"}); }
BENCHMARK(part_chooser)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 10000);

static void component_chooser(benchmark::State& state) {
    run(state, "menu Select Components", {"set Component name P.*", "press Cancel"});
}
BENCHMARK(component_chooser)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 10000);
