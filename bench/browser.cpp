// The dependency browser with a feature that many others are built on.
#include <benchmark/benchmark.h>

#include <map>

#include "application/dbw/dependency_browser.h"
#include "featurecore/frec.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "scriptrec/expression.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

using namespace QDS;

namespace {

// Times how the browser's tree follows the selection and how little it should mind changes it
// doesn't show. The dialog is created once and the parts with their features are kept, so all
// benchmarks and repeated runs share them. Selecting the root feature gives the tree its contents;
// clear takes the selection away again. Each benchmark must leave nothing selected, or the next
// would start with a tree already in use.
QDTL_tree_list_manager panel;

TL_tree_list* open_browser() {
    // The lambda runs on the first call only, so the clients are registered once and later calls
    // return the same tree.
    static TL_tree_list* tree = [] {
        register_browser_clients();
        return MT_ask_tree_control(DBW_create_dbw_dialog(&panel), DBW_dbw::Tree);
    }();
    return tree;
}

tag_t feature_with_children(long count) {
    // The library may call a benchmark several times to find its number of passes. Keeping the
    // features by count avoids making up to 100000 of them again; a new entry starts as a zero
    // tag, which means not made yet.
    static std::map<long, tag_t> made;
    tag_t& tag = made[count];
    if (tag) return tag;
    const tag_t part = PART_create("part", "", PART_metric);
    FEATURE_RECORD* root = FREC_create(part, "Block", "Block");
    for (long i = 0; i < count; ++i)
        FREC_create(part, "Hole", ("Hole(" + std::to_string(i) + ")").c_str())->AddParent(root);
    return tag = root->tag();
}

void clear() {
    PSCM_remove_all_objects(-1);
    // The event is finished after the deselection, so that what waits for its end runs before the
    // sweep.
    EVT_finish_event();
    OM_sweep();
}

void Show(benchmark::State& state) {
    TL_tree_list* tree = open_browser();
    const tag_t root = feature_with_children(state.range(0));
    for (auto _ : state) {
        PSCM_tag_selected(root);
        benchmark::DoNotOptimize(tree->GetShownItems());
        state.PauseTiming(), clear(), state.ResumeTiming();
    }
    state.SetComplexityN(state.range(0));
}

void Clear(benchmark::State& state) {
    open_browser();
    const tag_t root = feature_with_children(state.range(0));
    for (auto _ : state) {
        // The reverse of Show: here the selection is untimed and the clearing is measured.
        state.PauseTiming(), PSCM_tag_selected(root), state.ResumeTiming();
        clear();
    }
    state.SetComplexityN(state.range(0));
}

// One row after the other, as the user clicks on them.
void Select(benchmark::State& state) {
    TL_tree_list* tree = open_browser();
    PSCM_tag_selected(feature_with_children(state.range(0)));
    // These pointers are used through the whole loop, so a click must not make the rows anew.
    // After the last row the modulo starts again at the first.
    const std::vector<TL_item_s*> rows = tree->GetShownItems();
    std::size_t next = 0;
    for (auto _ : state) tree->SelectItem(rows[next++ % rows.size()], true, false, true);
    clear();
    state.SetComplexityN(state.range(0));
}

// An expression that the trees don't show is edited as the user does it: under a mark, with an update, and undone.
void UnrelatedEdit(benchmark::State& state) {
    open_browser();
    const tag_t root = feature_with_children(state.range(0));
    // The part is shared between runs, so a lasting counter keeps the names apart: size1, size2
    // and so on.
    static int made = 0;
    EXP_generic* size = EXP_create(PART_ask_part_of_object(root), "size" + std::to_string(++made), "1");
    UPDATE_do_update();
    PSCM_tag_selected(root);
    // Settles what the creation and the selection left to do, so that the first pass has only its
    // own edit to update.
    UPDATE_do_update();
    for (auto _ : state) {
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Edit");
        std::string reason;
        if (OrvaneOpen::Expression.EditWithUnits.journalled(size->tag(), NULL_TAG, "2", &reason) ||
            OrvaneOpen::Update.DoUpdate.journalled(mark))
            state.SkipWithError("the edit failed");
        EVT_finish_event();
        // The undo brings the value back to 1, so the next pass again makes a real change to 2.
        // Finishing the event before and after it lets the browser react to the edit and the undo
        // separately.
        UNDO_undo_latest();
        EVT_finish_event();
    }
    clear();
    state.SetComplexityN(state.range(0));
}

// The undo of a change that the trees don't show.
void Undo(benchmark::State& state) {
    open_browser();
    const tag_t root = feature_with_children(state.range(0));
    PSCM_tag_selected(root);
    for (auto _ : state) {
        // The mark must come before the rename, since it is what the undo goes back to. Both are
        // timed along with the undo.
        UNDO_QD_set_mark(UNDO_visible, "Rename");
        TAG_ask<FEATURE_RECORD>(root)->SetName("Body");
        UNDO_undo_latest();
        EVT_finish_event();
    }
    clear();
    state.SetComplexityN(state.range(0));
}

// Sizes are 1000, 10000 and 100000. Complexity fits a growth curve to the times, using the N that
// each benchmark sets at its end.
#define SIZES RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)->Complexity()
BENCHMARK(Show)->SIZES;
BENCHMARK(Clear)->SIZES;
BENCHMARK(Select)->SIZES;
BENCHMARK(UnrelatedEdit)->SIZES;
BENCHMARK(Undo)->SIZES;

}  // namespace
