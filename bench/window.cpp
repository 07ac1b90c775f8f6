// What pointing, picking and pictures cost as the model grows. Each goes the user's road, words and names included.
#include <benchmark/benchmark.h>

#include "application/sample_part.h"
#include "modelstore/solid.h"
#include "occtree/occ.h"
#include "userwords/user.h"
#include "viewkit/cgp.h"
#include "viewkit/dss_dvc.h"
#include "zelt/mesh.h"

namespace {

// Says one line as the user would and throws the answers away, so they don't pile up. The cases
// below use it to hover over, pick and unpick points of a part with as many of them as the
// benchmark asks for. Picture instead draws an assembly of brackets and counts the meshes made for
// it. Each case leaves the selection as its next round needs it.
void say(const std::string& line) {
    UI_do(line);
    UI_take_answers();
}

// A displayed part with points P0, P1... in rows of 1,000.
class Points {
public:
    explicit Points(const benchmark::State& state) : m_part(PART_create("points", "", PART_metric)) {
        // P500 is at (500, 0) and P1000 at (0, 1). The row comes from a whole-number division; the
        // factor 1.0 then makes it a double, as the braces allow no int there.
        for (int i = 0; i < state.range(0); ++i)
            RM_create_entity(m_part, *QDS::Zelt::point({i % 1000 * 1.0, i / 1000 * 1.0, 0}))
                ->SetName("P" + std::to_string(i));
        CONTEXT_set_root_part(m_part);
        say("hover P0");  // the first name after a change of the model walks it
    }
    ~Points() {
        // Before the part is closed, so that nothing of it stays picked.
        say("unpick");
        PART_close(m_part);
    }

private:
    const tag_t m_part;
};
// Encloses the points at all sizes: the last of 100,000 is at (999, 99).
const char* const pick_all = "pick box -1,-1,0 1000,1000,0";

void Hover(benchmark::State& state) {
    const Points points(state);
    for (auto _ : state) say("hover P500");
}
void UnpickAndPickAmongAllPicked(benchmark::State& state) {
    const Points points(state);
    // Ahead of the loop. Each round then takes P500 out and puts it back, so the next one again
    // starts with all of them picked.
    say(pick_all);
    for (auto _ : state) {
        say("unpick P500");
        say("pick P500");
    }
}
void PickByBox(benchmark::State& state) {
    const Points points(state);
    for (auto _ : state) {
        say(pick_all);
        say("unpick");
    }
}
void UnpickNewestFirst(benchmark::State& state) {
    const Points points(state);
    std::string line = "unpick";
    // Counts down to 0: for 1000 points the line is "unpick P999 P998", and so on to P0. It is put
    // together once, so that is not timed.
    for (auto i = state.range(0); i-- > 0;) line += " P" + std::to_string(i);
    for (auto _ : state) {
        // Picking them all again prepares the round and is left out of the time.
        state.PauseTiming();
        say(pick_all);
        state.ResumeTiming();
        say(line);
    }
}

// Of so many brackets. "meshes" is how many all the pictures have made together.
void Picture(benchmark::State& state) {
    const tag_t bracket = create_sample_part(), assembly = PART_create("field", "", PART_metric);
    // 25 to a row, 100 apart, with rows 60 apart: B26 is at (100, 60).
    for (int i = 0; i < state.range(0); ++i)
        if (OCC_add_instance(assembly, bracket, {{i % 25 * 100.0, i / 25 * 60.0, 0}}, "B" + std::to_string(i)))
            std::abort();
    CONTEXT_set_root_part(assembly);
    // Taken before the view is set, so meshes made for that are counted as well. The difference
    // leaves out those of earlier runs.
    const std::size_t before = QDS::Zelt::count_meshes();
    say("view isometric");
    QDS::Pixelio::Image image;
    for (auto _ : state)
        if (CGP_create_raster_image(DSS_DVC_main_window, {}, &image)) std::abort();
    state.counters["meshes"] = static_cast<double>(QDS::Zelt::count_meshes() - before);
    // The assembly goes before the bracket that its components refer to.
    PART_close(assembly);
    PART_close(bracket);
}

}  // namespace

BENCHMARK(Hover)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(UnpickAndPickAmongAllPicked)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMicrosecond);
BENCHMARK(PickByBox)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
BENCHMARK(UnpickNewestFirst)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond);
BENCHMARK(Picture)->RangeMultiplier(10)->Range(1, 1000)->Unit(benchmark::kMillisecond);
