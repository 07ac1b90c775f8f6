// Tree lists: filling, sorting and walking must stay close to linear in the number of rows.
#include <benchmark/benchmark.h>

#include "widgetry/trees/qdtl.h"

using namespace QDS;

namespace {
// Fills tree lists with numbered nodes and times filling and clearing, sorting by text, and
// walking from row to row. A node writes its own text when it is inserted and deletes itself when
// it is removed, so whoever takes it out of the tree must not use it afterwards. Sorting and
// walking fill their tree once, ahead of the loop. Each case reports the rows it has handled, so
// the rates of different sizes can be compared: about the same rate means linear cost.
class Node : public QDTL_node {
public:
    OM::Value<int> m_number{10, "number"};
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override {
        tree->SetCellText(item, 0, "Hole(" + std::to_string(m_number) + ")");
    }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
};
}  // namespace
// A static object, so it is constructed before main and thus ahead of the first
// OM_create_object<Node>().
static const OM::Class<Node, QDTL_node> node_class{"QDS::Bench::Node", "QDS::Bench", 1};

static void fill(TL_tree_list& tree, long count) {
    for (long i = 0; i < count; ++i) {
        auto* node = OM_create_object<Node>();
        // Has to come before InsertItem, which turns the number into text. 7919 shares no factor
        // with the powers of ten used as sizes, so each number below count turns up once, out of
        // order: for 1000 rows 0, 919, 838, 757 and so on.
        node->m_number = static_cast<int>(i * 7919 % count);
        tree.InsertItem(node);
    }
}

static void fill_and_clear(benchmark::State& state) {
    for (auto _ : state) {
        TL_tree_list tree;
        fill(tree, state.range(0));
        tree.DeleteAllItems();
        // Inside the loop, so the sweep after the deletions counts as part of clearing.
        OM_sweep();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(fill_and_clear)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);

static void sort(benchmark::State& state) {
    TL_tree_list tree;
    fill(tree, state.range(0));
    // Compares as text, not by number: "Hole(10)" comes before "Hole(9)".
    const TL_compare_t by_text = [](TL_tree_list* list, long column, TL_item_s* first, TL_item_s* second) {
        return list->GetCellText(first, column).compare(list->GetCellText(second, column));
    };
    int direction = TL_ascending;
    const int column = tree.InsertColumn({.sort = direction, .compare = by_text});
    for (auto _ : state) {
        // Turned round before each sort, so no round asks for the order that the rows already
        // have. The first one goes from ascending to descending.
        direction = direction == TL_ascending ? TL_descending : TL_ascending;
        tree.SetColumnData(column, {.mask = TL_column_sort, .sort = direction});
        benchmark::DoNotOptimize(tree.GetRootItem());
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(sort)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);

static void walk(benchmark::State& state) {
    TL_tree_list tree;
    fill(tree, state.range(0));
    // GetNextItem answers null after the last row, which ends the round.
    for (auto _ : state)
        for (TL_item_s* item = tree.GetRootItem(); item; item = tree.GetNextItem(item)) benchmark::DoNotOptimize(item);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(walk)->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);
