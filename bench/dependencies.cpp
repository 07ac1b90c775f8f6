// The dependency graph of a point on which so many others hang, directly or in a chain.
#include <benchmark/benchmark.h>

#include "modelstore/update.h"
#include "qdutilsint/information/dependency_graph.h"
#include "spacework/point_methods.h"
#include "toolshelf/listwin.h"

namespace {

// Builds a head point with many offset points behind it and times the listing of its dependency
// graph. Both benchmarks go through graph, which hangs the points either all on the head or each
// on the one before. An error while building goes to SO_fail.
void check(int error) {
    if (error) SO_fail(error);
}

void graph(benchmark::State& state, bool chain) {
    const tag_t part = PART_create("bench", "", PART_metric);
    tag_t step = NULL_TAG, head = NULL_TAG;
    check(SO_create_fixed(part, QDS::Math::Vector3{1, 0, 0}, &step));
    check(SO_create_fixed(part, QDS::Math::Point3(), &head));
    SO_set_internal(head, false);
    tag_t last = head;
    for (long i = 0; i < state.range(0); ++i) {
        // The parameters are put together before the call writes the new tag to last, so a chain's
        // third point refers to the second. Otherwise each refers to the head.
        check(SO_create(part, POINT_offset_parms{step, chain ? last : head}, SO_after_modeling, &last));
        SO_set_internal(last, false);
    }
    check(UPDATE_do_update());
    for (auto _ : state) {
        // The window is emptied in each pass, or the text of earlier graphs would pile up.
        LISTWIN_clear();
        MODL_ui_info_dependency_graph_of_tag(head);
    }
    // Checked once, on the listing that the last pass left.
    if (LISTWIN_ask_lines().back() != "     None") state.SkipWithError("The graph is not complete.");
    PART_close(part);
    OM_sweep();
}
void on_one(benchmark::State& state) { graph(state, false); }
void in_a_chain(benchmark::State& state) { graph(state, true); }

#define SIZES RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)
BENCHMARK(on_one)->SIZES;
BENCHMARK(in_a_chain)->SIZES;

}  // namespace
