// An open palette costs the user's steps nothing, however long it is.
#include "widgetry/palettes/thumbnail.h"

#include <benchmark/benchmark.h>

#include "userwords/user.h"

// Registers a palette of so many bolts, opens it by the user's words and times one step beside it,
// in it or on its filter. The pointer here ties the parts together: with_palette sets it, fill
// needs it to make the list when the palette's contents are created, and list_filtered reaches the
// list through it. It therefore has to be set before "palette Bolts" is said. Opening and
// unregistering are outside the timed loop.
static TNL_tab_s* tab = nullptr;
// The argument is the client pointer given at registration, here the address of a long.
static void fill(void* count) {
    auto* list = MT_create_thumbnail_list(tab, {.activate = [](auto*, auto) {}});
    const int group = MT_insert_group(list, {"my_group"});
    for (long i = 0; i < *static_cast<long*>(count); ++i)
        MT_insert_item(list, {.type = "Part", .label = "Bolt " + std::to_string(i)}, group);
}

template <class Step> static void with_palette(benchmark::State& state, const Step& step) {
    // Its address is handed out as the client, so it has to live until the tab is unregistered at
    // the end of this function.
    long count = state.range(0);
    tab =
        MT_register_thumbnail_list({.url = "/bolts.pax", .title = "Bolts", .client = &count, .create_contents = fill});
    UI_do("palette Bolts");
    for (auto _ : state) step();
    MT_unregister_thumbnail_list(tab);
}

static void step_beside_open_palette(benchmark::State& state) {
    with_palette(state, [] {
        UI_do("toolbar");
        benchmark::DoNotOptimize(UI_show());
    });
}
BENCHMARK(step_beside_open_palette)->Unit(benchmark::kMicrosecond)->Arg(10)->Arg(10000);

static void entry_opened_by_name(benchmark::State& state) {
    // Bolt 7 exists at both sizes, as the smaller list ends with Bolt 9.
    with_palette(state, [] { UI_do("open Bolt 7"); });
}
BENCHMARK(entry_opened_by_name)->Unit(benchmark::kMicrosecond)->Arg(10)->Arg(10000);

static void list_filtered(benchmark::State& state) {
    const TNL_filter_s filter{.start = [](auto*) { return std::vector<UICOM_thumbnail_group_s>{{"Custom Filter"}}; },
                              .classify =
                                  [](auto*, const auto& item) {
                                      // Labels with a 7 go to group 0, the "Custom Filter"; the
                                      // others get no group. Of 10 bolts that leaves one, Bolt 7,
                                      // and of 10000 it leaves 3439.
                                      return item.label.find('7') == std::string::npos ? std::nullopt
                                                                                       : std::optional(0);
                                  }};
    with_palette(state, [&] {
        MT_thumbnail_apply_filter(tab->list, filter);
        benchmark::DoNotOptimize(UI_show());
    });
}
BENCHMARK(list_filtered)->Unit(benchmark::kMicrosecond)->Arg(10)->Arg(10000);
