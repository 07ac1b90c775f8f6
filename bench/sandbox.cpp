// The sandbox selects all that is visible, one by one, and draws the box around it after each.
#include <benchmark/benchmark.h>

#include "modelstore/solid.h"
#include "qdutilsint/sandbox/git_sam.h"
#include "userwords/user.h"

namespace {

// Fills a part with points in a row and times one button of the sandbox dialog that selects them
// all. The dialog is run by a user whose step holds the whole benchmark loop, so the loop runs
// while the dialog is open, and Cancel ends it.
void select_visible(benchmark::State& state) {
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    for (int i = 0; i < state.range(0); ++i) RM_create_entity(part, *QDS::Zelt::point({static_cast<double>(i), 0, 0}));
    struct User final : UI_source {
        explicit User(benchmark::State& state) : state(state) {}
        bool step() override {
            UI_do("press GIT_GCB_CLASS_LIKE_SELECTION");
            UI_do("press Enable 3D Box Selection");
            for (auto _ : state) {
                UI_do("press Cycle WkVw and Select Visible Objects");
                // Emptied off the clock, so each iteration selects from nothing.
                state.PauseTiming();
                UI_do("unpick");
                UI_take_answers();
                state.ResumeTiming();
            }
            UI_do("press Enable 3D Box Selection");
            UI_do("press Cancel");
            return true;
        }
        benchmark::State& state;
    } user(state);
    // The earlier user is kept and put back once the dialog has returned.
    UI_source* const before = std::exchange(UI_user, &user);
    GIT_SAM__create_dialog();
    UI_user = before;
    PART_close(part);
}

}  // namespace

BENCHMARK(select_visible)->RangeMultiplier(10)->Range(1'000, 10'000)->Unit(benchmark::kMillisecond);
