// One step of a drag in "Manipulator Test", from the user's words to the line moved and the handles drawn anew, as the
// model grows.
#include <benchmark/benchmark.h>

#include "bench/dragger.h"
#include "modelstore/solid.h"
#include "qdutilsint/manipulator/manip.h"

static void ManipulatorStep(benchmark::State& state, const char* handle) {
    const tag_t part = create_crowded_part(state.range(0));
    const tag_t line = RM_create_entity(part, *QDS::Zelt::line({0, 0, 0}, {30, 0, 0}))->tag();
    Dragger user(state, {"pick " + OM_ask_user_name(line), std::string("hold ") + handle});
    MANIP_test(0);
    PART_close(part);
}

static void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->RangeMultiplier(10)->Range(1000, 100000)->Iterations(10000)->Unit(benchmark::kMicrosecond);
}
BENCHMARK_CAPTURE(ManipulatorStep, arrow, "arrow 3")->Apply(sizes);
BENCHMARK_CAPTURE(ManipulatorStep, ball, "ball 1")->Apply(sizes);
BENCHMARK_CAPTURE(ManipulatorStep, origin, "origin 1")->Apply(sizes);
