// The list blocks take their entries in linear time.
#include "qdutilsint/blocks/lists.h"

#include <benchmark/benchmark.h>

#include <memory>

#include "userwords/user.h"
#include "widgetry/trees/tl.h"

using Dialog = std::unique_ptr<DLG_cb_data_s, decltype(&MT_delete_persistent_dialog)>;

// Times two list blocks, one filled in a single call and one through the user's words, entry by
// entry. show() builds a dialog around the block's item and returns it with its deleter. Callers
// declare the block before the dialog, so that the dialog is destroyed first.
static Dialog show(const BLK_any_block& block) {
    Dialog dialog(MT_create_persistent_dialog("", "List", {block.item()}), MT_delete_persistent_dialog);
    MT_manage_persistent_dialog(dialog.get());
    return dialog;
}

static void list_box_shown_and_chosen_in(benchmark::State& state) {
    BLK_register_components();
    BLK_texts texts;
    for (long i = 1; i <= state.range(0); ++i) texts.push_back("Part " + std::to_string(i));
    for (auto _ : state) {
        BLK_block<BLK_ListBox> list;
        list.set(BLK_ListBox::list_items, texts);
        const Dialog dialog = show(list);
        // Chooses the last entry, such as "Part 100" of 100, which a search from the front reaches
        // last.
        UI_do("set List " + texts.back());
        benchmark::DoNotOptimize(UI_show());
    }
}
BENCHMARK(list_box_shown_and_chosen_in)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(100, 10000);

static void set_list_filled_and_emptied(benchmark::State& state) {
    BLK_register_components();
    for (auto _ : state) {
        {
            const BLK_block<BLK_SetList> list;
            const Dialog dialog = show(list);
            // Each set is added by a press of its own, so this part grows with the size asked for.
            for (long i = 0; i < state.range(0); ++i) UI_do("press Add New Set");
            UI_do("press List");
            UI_do("select all");
            UI_do("press Delete Set");
        }
        // Stands outside the inner braces, so that the dialog and the block are already gone when
        // it sweeps.
        OM_sweep();
    }
}
BENCHMARK(set_list_filled_and_emptied)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(100, 10000);
