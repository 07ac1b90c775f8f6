// Find Objects among many: the search by an attribute, opening its dialog with all of them found, and the next step.
#include <benchmark/benchmark.h>

#include "bench/steps.h"
#include "qdutilsint/diagnostics/find_objects.h"

namespace {

// Times the Find Objects dialog over a growing crowd of Crate objects. The benchmarks share the
// crates and the search, which both outlast a single benchmark, so whatever one sets in the search
// has to be put back for the next. run() opens the dialog once with a list of steps and returns
// what was found.
struct Crate final : QDS::OM::TaggedObject {
    QDS::OM::Value<int> m_count{1, "count"};
    std::string GetUserObjectName() const override { return ""; }
};
const QDS::OM::Class<Crate, QDS::OM::TaggedObject> crate_class{"Bench::Crate", "Bench", 1};

UI_DEBUG_find_object_data_s* search = nullptr;
QDS::OM::Object* run(std::vector<std::string> steps) {
    // Needs a name to live until the dialog has returned; a temporary would be gone before it
    // opens.
    const Steps user(std::move(steps));
    QDS::OM::Object* const found = UI_DEBUG_find_object(&search);
    UI_take_answers();
    return found;
}

void make_objects(long count) {
    static long made = 0;
    // Only adds what is lacking: after 10,000 crates, a call for 100,000 makes 90,000 more,
    // counted from 10,000. So no two crates share a count, and 77 fits just one.
    for (; made < count; ++made) OM_create_object<Crate>()->m_count = static_cast<int>(made);
    if (!search) run({"set Class name filter: Bench::Crate", "press Cancel"});
}

void search_by_integer(benchmark::State& state) {
    make_objects(state.range(0));
    run({"set Location: row 1", "press Cancel"});
    for (auto _ : state)
        if (!run({"set Attribute value: count=77", "set Objects row 1", "press OK"}))
            state.SkipWithError("Nothing was found.");
    // Empties the attribute again, since the next benchmark is to open with all found.
    run({"set Attribute value: count=", "press Cancel"});
}
void open_with_all_found(benchmark::State& state) {
    make_objects(state.range(0));
    for (auto _ : state) run({"press Cancel"});
}
void take_a_step(benchmark::State& state) {
    make_objects(state.range(0));
    struct Stepping final : UI_source {
        explicit Stepping(benchmark::State& state) : state(state) {}
        bool step() override {
            // The timing loop runs inside the open dialog, in a single step, which leaves opening
            // and closing out of the figures.
            for (auto _ : state) {
                UI_do("set Objects row 5");
                UI_take_answers();
            }
            UI_do("press Cancel");
            return true;
        }
        benchmark::State& state;
    } stepping(state);
    UI_source* const before = std::exchange(UI_user, &stepping);
    UI_DEBUG_find_object(&search);
    UI_user = before;
}

}  // namespace

BENCHMARK(search_by_integer)->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK(open_with_all_found)->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK(take_a_step)->RangeMultiplier(10)->Range(10'000, 1'000'000)->Unit(benchmark::kMillisecond);
