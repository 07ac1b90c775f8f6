// One step of a drag in "Edit Parameters", from the user's words to the handle drawn anew, as the model grows.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include "application/dlog_comp/edit_parameters.h"
#include "application/sample_part.h"
#include "modelstore/solid.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "viewkit/disp_obj.h"
#include "widgetry/mt_input.h"
#include "widgetry/user.h"

namespace {

void say(const std::string& line) {
    UI_do(line);
    DISP_OBJ_make_display_current();
    UI_take_answers();
}

// "bytes" is what the heap has grown by over all the steps.
class Dragger final : public UI_source {
public:
    explicit Dragger(benchmark::State& state) : m_state(state) { UI_user = this; }
    ~Dragger() override { UI_user = nullptr; }

    bool step() override {
        say("hold arrow 1");
        say("move to 40,20,500");
        const auto before = static_cast<double>(mallinfo2().uordblks);
        int steps = 0;
        for (auto _ : m_state) say("move to 40,20," + std::to_string(100 + ++steps % 10 * 100));
        m_state.counters["bytes"] = static_cast<double>(mallinfo2().uordblks) - before;
        say("release");
        say("press Cancel");
        return true;
    }

private:
    benchmark::State& m_state;
};

void DragStep(benchmark::State& state) {
    if (!DLOG_EXPRESSION) DLOG_register_ui_component();
    const tag_t part = create_sample_part();
    for (int i = 0; i < state.range(0); ++i)
        RM_create_entity(part, *QDS::Zelt::point({i % 1000 * 0.1, i / 1000 * 0.1, 0}));
    CONTEXT_set_root_part(part);
    say("view isometric");
    Dragger user(state);
    for (FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
        if (feature->GetType() == "Extrude") edit_parameters(feature);
    PART_close(part);
}

}  // namespace

BENCHMARK(DragStep)->RangeMultiplier(10)->Range(1000, 100000)->Iterations(10000)->Unit(benchmark::kMicrosecond);
