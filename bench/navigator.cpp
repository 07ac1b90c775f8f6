// The Part Navigator, through the real update cycle. Whatever takes all rows is linear in their number, sorting
// n log n; whatever concerns one feature costs the same at every size.
#include <benchmark/benchmark.h>

#include "application/edit/delete_command.h"
#include "application/nav/part_navigator.h"
#include "corebase/heap.h"
#include "featurecore/frec.h"
#include "modelstore/update.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "undoledger/undo.h"

using namespace QDS;

namespace {

// A work part with that many features, of which a quarter are datums.
struct Model {
    // Times the Part Navigator on parts of 1,000 to 100,000 features. Model fills the part and
    // makes it the root part; Panel adds an open navigator and its tree to it. The first
    // benchmarks handle all rows: opening, closing, toggling, selecting and sorting. The later
    // ones change, create or delete one feature, undo that in the same round, and report through
    // BytesLeft what stays on the heap.
    explicit Model(long count) {
        const char* const types[] = {"Hole", "Extrude", "Sketch", "Datum Plane"};
        constexpr long scatter = 7919;  // a prime, so that the names come in no order
        for (long i = 0; i < count; ++i) {
            const std::string type = types[i % std::size(types)];
            // For 1,000 features the second is Extrude(919), from 7919 % 1000, and the third
            // Sketch(838). The numbers don't repeat, as the sizes used share no factor with the
            // prime.
            features.push_back(
                FREC_create(part, type.c_str(), (type + "(" + std::to_string(i * scatter % count) + ")").c_str()));
        }
        CONTEXT_set_root_part(part);
        UPDATE_do_update();
    }
    // Closes the navigator before the part it shows. That also happens where a benchmark has
    // closed it already.
    ~Model() {
        close_part_navigator();
        PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    const tag_t part = PART_create("Plate", "", PART_metric);
    std::vector<FEATURE_RECORD*> features;
};

// The base is built first, so the navigator opens on a complete part. The tree is taken from the
// navigator and must be declared after it.
struct Panel : Model {
    using Model::Model;
    // The name must belong to an existing command, since the result is used unchecked.
    void choose(const char* command) {
        navigator->OnCommand(navigator->FindCommandByName(command)->GetCommandID(), {}, nullptr);
    }
    Nav::Navigator* navigator = open_part_navigator();
    TL_tree_list* tree = navigator->GetActiveView()->GetTreeList();
};

// Drops the mark without going back to it, so the change stays and each round starts from the
// state the last one left.
void forget_latest_change() {
    UNDO_QD_delete_mark(UNDO_QD_ask_latest_mark());
    OM_sweep();
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Unit(benchmark::kMicrosecond)->RangeMultiplier(10)->Range(1000, 100000);
}

// ---- All rows ----
void close_and_sweep() {
    close_part_navigator();
    OM_sweep();
}

void fill(benchmark::State& state) {
    const Model model(state.range(0));
    const long before = heap_in_use();
    open_part_navigator();  // once beforehand, since fresh memory may cost more than all else
    // Read while the panel is open, so it counts what an open panel holds. The factor 1.0 keeps
    // the division from being a whole-number one.
    state.counters["bytes_per_row"] = 1.0 * (heap_in_use() - before) / state.range(0);
    close_and_sweep();
    for (auto _ : state) {
        open_part_navigator();
        state.PauseTiming();
        close_and_sweep();
        state.ResumeTiming();
    }
}
BENCHMARK(fill)->Apply(sizes);

void close_panel(benchmark::State& state) {
    const Model model(state.range(0));
    for (auto _ : state) {
        // The reverse of fill: here opening goes untimed and closing counts.
        state.PauseTiming();
        open_part_navigator();
        state.ResumeTiming();
        close_and_sweep();
    }
}
BENCHMARK(close_panel)->Apply(sizes);

void toggle(benchmark::State& state, const char* command) {
    Panel panel(state.range(0));
    for (auto _ : state) {
        panel.choose(command);
        forget_latest_change();
    }
}
BENCHMARK_CAPTURE(toggle, filter, "Hide Datums")->Apply(sizes);
BENCHMARK_CAPTURE(toggle, group, "Group by Type")->Apply(sizes);

void select_all_and_none(benchmark::State& state) {
    const Panel panel(state.range(0));
    const auto select = [&] {
        panel.tree->UserSelects(panel.tree->GetShownItems(), true, false);
        panel.tree->UserSelects({}, false, false);
    };
    select();  // once beforehand, as above
    for (auto _ : state) select();
}
BENCHMARK(select_all_and_none)->Apply(sizes);

void sort(benchmark::State& state) {
    const Panel panel(state.range(0));
    long clicks = 0;
    for (auto _ : state) {
        // Each click takes the other column, so no round sorts by the order that is already there.
        panel.tree->UserSorts(clicks++ % 2 ? 2 : 0);  // by name and by timestamp
        benchmark::DoNotOptimize(panel.tree->GetShownItems());
    }
}
BENCHMARK(sort)->Apply(sizes);

// ---- One feature, and its undo ----
// Reports what each round has left on the heap.
struct BytesLeft {
    // Runs before the panel is destroyed, because it is declared after it, so the model itself
    // cancels out. The counter is divided by the rounds: 1,000 bytes after 10 rounds are reported
    // as 100.
    ~BytesLeft() {
        state.counters["bytes_left"] = {1.0 * (heap_in_use() - before), benchmark::Counter::kAvgIterations};
    }
    benchmark::State& state;
    const long before = heap_in_use();
};

void change_one(benchmark::State& state) {
    const Panel panel(state.range(0));
    const BytesLeft left{state};
    for (auto _ : state) {
        const UNDO_change undone("Rename");
        // The middle feature is a hole at every size, as in 500 % 4 = 0, and so never one of the
        // datums.
        panel.features[panel.features.size() / 2]->SetName("Bolt hole");
        UPDATE_do_update();
        OM_sweep();
    }
}
BENCHMARK(change_one)->Apply(sizes);

void create_one(benchmark::State& state) {
    const Panel panel(state.range(0));
    const BytesLeft left{state};
    for (auto _ : state) {
        UNDO_QD_set_mark(UNDO_visible, "Hole");
        FREC_create(panel.part, "Hole", "Bolt hole");
        UPDATE_do_update();
        // Takes the new feature away again, so that the part has the same size in every round.
        UNDO_undo_latest();
        OM_sweep();
    }
}
BENCHMARK(create_one)->Apply(sizes);

void delete_one(benchmark::State& state) {
    const Panel panel(state.range(0));
    const BytesLeft left{state};
    for (auto _ : state) {
        if (delete_objects({panel.features[panel.features.size() / 2]->tag()})) state.SkipWithError("not deleted");
        // The next round uses the same record again, so the deletion has to be undone before it.
        UNDO_undo_latest();
        OM_sweep();
    }
}
BENCHMARK(delete_one)->Apply(sizes);

}  // namespace
