// The "Expressions" dialog, as the user works it. Opening it, changing its filter and the refill after a change are at
// most n log n in the number of expressions, flat or in groups. So are selecting all rows, dragging them, and making as
// many groups.
#include <benchmark/benchmark.h>

#include <cstdlib>
#include <filesystem>

#include "application/expressions/expressions_dialog.h"
#include "modelstore/exp_group.h"
#include "modelstore/update.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/expressions/exp_tree.h"
#include "userwords/gestures.h"
#include "widgetry/dialogs/mt_input.h"

using namespace QDS;

namespace {

// The dialog stores its settings, which must not be the user's.
const int own_settings =
    setenv("XDG_CONFIG_HOME", (std::filesystem::temp_directory_path() / "orvane-bench").c_str(), 1);

// A work part with that many expressions; where they are grouped, by hundreds.
struct Model {
    Model(long count, bool grouped) {
        constexpr long scatter = 7919, group_size = 100;  // a prime, so that the names come in no order
        ExpJq::ExpGroup* group = nullptr;
        for (long i = 0; i < count; ++i) {
            const std::string number = std::to_string(i * scatter % count);
            EXP_generic* made = EXP_create(part, "size" + number, number);
            if (grouped && i % group_size == 0 && ExpJq::ExpGroupCollection(part).Create("Group " + number, &group))
                std::abort();
            if (group) group->AddExpression(made);
        }
        CONTEXT_set_root_part(part);
        UPDATE_do_update();
        DLOG_register_ui_component();
        register_expressions_dialog();
        EXP__set_dialog_toggles(true, false, grouped, false, false);
    }
    ~Model() {
        PART_close(part);
        UPDATE_do_update();
        OM_sweep();
    }
    const tag_t part = PART_create("Plate", "", PART_metric);
};

void look() { benchmark::DoNotOptimize(EXP__ask_dialog_app()->AskTree()->GetAllItems()); }  // which sorts the rows

// Opens the dialog, acts in it, and cancels it.
void in_dialog(const std::function<void(DLG_cb_data_s*)>& act) {
    struct User final : UI_source {
        std::function<void(DLG_cb_data_s*)> act;
        bool step() override {
            act(EXP__ask_dialog_data()->dialog);
            return false;
        }
    } user;
    user.act = act;
    UI_user = &user;
    EXP_cre_dl_exp();
    UI_user = nullptr;
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    benchmark->Unit(benchmark::kMillisecond)->RangeMultiplier(10)->Range(1000, 100000);
}

void open_and_close(benchmark::State& state, bool grouped) {
    const Model model(state.range(0), grouped);
    for (auto _ : state) {
        in_dialog([](DLG_cb_data_s*) { look(); });
        OM_sweep();
    }
}
BENCHMARK_CAPTURE(open_and_close, flat, false)->Apply(sizes);
BENCHMARK_CAPTURE(open_and_close, grouped, true)->Apply(sizes);

void filter(benchmark::State& state, bool grouped) {
    const Model model(state.range(0), grouped);
    in_dialog([&](DLG_cb_data_s* dialog) {
        MT_enter(dialog, EXP_item_list_kind, std::to_string(EXP_list_by_name));
        long round = 0;
        for (auto _ : state) {
            MT_enter(dialog, EXP_item_filter, round++ % 2 ? "size*" : "*1*");
            look();
        }
        MT_enter(dialog, EXP_item_list_kind, std::to_string(EXP_list_all));
    });
}
BENCHMARK_CAPTURE(filter, flat, false)->Apply(sizes);
BENCHMARK_CAPTURE(filter, grouped, true)->Apply(sizes);

// A new expression is accepted, and all rows are made anew, in the order of their values.
void accept(benchmark::State& state, bool grouped) {
    const Model model(state.range(0), grouped);
    in_dialog([&](DLG_cb_data_s* dialog) {
        EXP__ask_dialog_app()->AskTree()->UserSorts(EXP_column_value);
        long round = 0;
        for (auto _ : state) {
            EXP__set_fields(EXP__ask_dialog_data(), "extra" + std::to_string(round++), "size1 + 1");
            MT_press(dialog, EXP_item_accept);
            look();
        }
    });
}
BENCHMARK_CAPTURE(accept, flat, false)->Apply(sizes);
BENCHMARK_CAPTURE(accept, grouped, true)->Apply(sizes);

void select_all(benchmark::State& state) {  // and none again
    const Model model(state.range(0), false);
    in_dialog([&](DLG_cb_data_s*) {
        TL_tree_list* tree = EXP__ask_dialog_app()->AskTree();
        for (auto _ : state) {
            tree->UserSelects(tree->GetShownItems(), true, false);
            tree->UserSelects({}, false, false);
        }
    });
}
BENCHMARK(select_all)->Apply(sizes);

void drag_all_into_a_group(benchmark::State& state) {
    const Model model(state.range(0), true);
    in_dialog([&](DLG_cb_data_s*) {
        TL_tree_list* tree = EXP__ask_dialog_app()->AskTree();
        for (auto _ : state) {
            std::vector<TL_item_s*> rows = tree->GetAllItems();
            TL_item_s* last_group = tree->GetParentItem(rows.back());
            std::erase_if(rows, std::not_fn(EXP__ask_exp_of_item));
            tree->UserSelects(rows, true, false);
            UI_perform({.verb = "drop", .tree = tree, .rows = {rows.front(), last_group}, .text = "on"});
            look();
        }
    });
}
BENCHMARK(drag_all_into_a_group)->Apply(sizes);

void create_groups(benchmark::State& state) {  // as an import does
    for (auto _ : state) {
        const Model model(0, true);
        ExpJq::ExpGroup* group = nullptr;
        for (long i = 0; i < state.range(0); ++i)
            if (ExpJq::ExpGroupCollection(model.part).Create("Group " + std::to_string(i), &group)) std::abort();
        in_dialog([](DLG_cb_data_s*) { look(); });
    }
}
BENCHMARK(create_groups)->Apply(sizes);

}  // namespace
