// Picking objects one by one into a selection block, and going to another step and back, must stay linear.
#include <benchmark/benchmark.h>

#include "featurecore/frec.h"
#include "qdutilsint/blocks/selections.h"
#include "widgetry/gestures/git.h"

// Makes the features once, then in each iteration builds a dialog with two selection blocks, picks
// all features into the first, goes to the second and back, and deletes the dialog.
static void pick_into_block(benchmark::State& state) {
    BLK_register_components();
    const tag_t part = PART_create("part", "", PART_metric);
    CONTEXT_set_root_part(part);
    std::vector<SEL_selected_object_s> features;
    for (long i = 0; i < state.range(0); ++i)
        features.push_back(SEL_make_selected_object(FREC_create(part, "Hole", "Hole")->tag()));

    for (auto _ : state) {
        // New blocks each time, so the picks start from an empty selection.
        const BLK_block<BLK_SelectFeature> first, second;
        DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Picks", {first.item(), second.item()});
        MT_manage_persistent_dialog(dialog);
        BLK_activate_selection(first);
        for (const SEL_selected_object_s& feature : features)
            if (!SEL_deliver({.code = SEL_SELECTED, .object = feature}).empty()) state.SkipWithError("refused");
        BLK_activate_selection(second);
        BLK_activate_selection(first);
        MT_delete_persistent_dialog(dialog);
    }
    // Reports features per second, which stays about level across the sizes as long as the cost is
    // linear.
    state.SetItemsProcessed(state.iterations() * state.range(0));
    PART_close(part);
}
BENCHMARK(pick_into_block)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(100, 10000);
