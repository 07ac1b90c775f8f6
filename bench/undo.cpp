// Undo and the update cycle: one change must cost the same however large the part is.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "featurecore/frec.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

static std::vector<FEATURE_RECORD*> make_features(tag_t part, long count) {
    std::vector<FEATURE_RECORD*> features;
    for (long i = 0; i < count; ++i) {
        features.push_back(FREC_create(part, "Hole", "Hole"));
        if (i) features.back()->AddParent(features[i / 10]);
    }
    UPDATE_do_update();
    return features;
}

static void change_update_undo(benchmark::State& state) {
    const tag_t part = PART_create("bench", "", PART_metric);
    FEATURE_RECORD* feature = make_features(part, state.range(0)).back();
    for (auto _ : state) {
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Rename");
        feature->SetName("Slot");
        UPDATE_do_update(mark);
        UNDO_QD_undo_to_mark(mark);
        UNDO_QD_delete_mark(mark);
        OM_sweep();
    }
    PART_close(part);
    OM_sweep();
}
BENCHMARK(change_update_undo)->RangeMultiplier(10)->Range(1000, 100000);

static void delete_one_undo(benchmark::State& state) {
    const tag_t part = PART_create("bench", "", PART_metric);
    FEATURE_RECORD* feature = make_features(part, state.range(0)).back();
    for (auto _ : state) {
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
        UPDATE_log_entity_to_delete(feature->tag());
        UPDATE_do_update(mark);
        UNDO_QD_undo_to_mark(mark);
        UNDO_QD_delete_mark(mark);
    }
    PART_close(part);
    OM_sweep();
}
BENCHMARK(delete_one_undo)->RangeMultiplier(10)->Range(1000, 100000);

static void memory_per_object(benchmark::State& state) {
    const auto heap = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    for (auto _ : state) {
        const tag_t part = PART_create("bench", "", PART_metric);
        const auto before = heap();
        make_features(part, state.range(0));
        state.counters["bytes"] = static_cast<double>(heap() - before) / state.range(0);
        PART_close(part);
        OM_sweep();
    }
}
BENCHMARK(memory_per_object)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);
