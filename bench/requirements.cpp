// Checking kept gaps: between pins and the bores of one rail, and between components that lie apart.
#include <benchmark/benchmark.h>

#include "application/start.h"
#include "featureops/modl.h"
#include "gaugework/measure.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "proofline/check.h"
#include "userwords/user.h"
#include "widgetry/session/answer.h"

using namespace QDS;

namespace {

// Builds a part with the asked number of required gaps and times the menu command that checks
// them, or a command given after such a check. One model has pins in the bores of a rail, the
// other a row of components. Gaps are made in the work part, so the new part has to be shown
// first, and an update must come before faces are looked up and again before the check.
tag_t show_new_part() {
    const tag_t part = PART_create("bench", "", PART_metric);
    CONTEXT_set_root_part(part);
    return part;
}

// The gap is a measured least distance, kept as a feature; the check then watches the first
// expression of that measure.
void require_gap(tag_t one, tag_t other) {
    SCALAR_definition_s gap;
    gap.method = JA_DISTANCE_OBJECTS;
    gap.result_kind = JA_MINIMUM;
    gap.inputs[0] = one;
    gap.inputs[1] = other;
    SCALAR_so* measure = SCALAR_create(CONTEXT_ask_work_part(), gap);
    if (MEASURE_create_feature(measure)) std::abort();
    MQC_create_check(measure->GetExpressions()[0], {.name = "Gap", .least = 0.1});
}

// Bores are 20 apart, so at most one cylinder has its origin within 1 of the given x. It aborts if
// there is none.
tag_t find_round_face(const FEATURE_RECORD* body, double x) {
    for (const RM_entity* face : RM_ask_entities_of_feature(body->tag()))
        if (const auto form = Zelt::form(face->GetShape());
            form && form->kind == Zelt::a_cylinder && std::abs(form->at.origin.x - x) < 1)
            return face->tag();
    std::abort();
}

void require_gaps_in_bores(int count) {
    const tag_t part = show_new_part();
    constexpr double step = 20;
    // Each bore gets 20 of the rail's length, with its middle at 10, 30, 50 and so on.
    Zelt::Body rail = *Zelt::block(1, {}, {count * step, 20, 10});
    const auto middle = [](int i) { return (i + 0.5) * step; };
    for (int i = 0; i < count; ++i)
        rail = *Zelt::hole(2 + i, rail, {{middle(i), 10, 10}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 5, 10);
    const auto* drilled = MODL_create_body(part, "Rail", rail.shape);
    std::vector<const FEATURE_RECORD*> pins;
    // Each pin runs from -5 to 15 and so stands out by 5 on both sides of the rail, which is 10
    // high.
    for (int i = 0; i < count; ++i)
        pins.push_back(MODL_create_body(part, ("Pin " + std::to_string(i)).c_str(),
                                        Zelt::cylinder(1, {{middle(i), 10, -5}}, 4.5, 20)->shape));
    UPDATE_do_update();
    for (int i = 0; i < count; ++i)
        require_gap(find_round_face(pins[i], middle(i)), find_round_face(drilled, middle(i)));
    UPDATE_do_update();
}

void require_gaps_of_components(int count) {
    const tag_t pin = PART_create("pin", "", PART_metric);
    MODL_create_body(pin, "Body", Zelt::cylinder(1, {}, 4, 30)->shape);
    UPDATE_do_update();
    const tag_t assembly = show_new_part();
    std::vector<tag_t> components;
    // The assembly has 3000 components whatever the count, so the runs differ only in their gaps.
    // For 10 gaps between neighbours the first 11 are kept, so the count must stay below 3000.
    for (int i = 0; i < 3000; ++i) {
        tag_t instance;
        if (OCC_add_instance(assembly, pin, {{10. * i, 0, 0}}, "", &instance)) std::abort();
        if (i <= count) components.push_back(OCC_find_occurrence(OCC_ask_whole_part(assembly), instance));
    }
    UPDATE_do_update();
    for (int i = 0; i < count; ++i) require_gap(components[i], components[i + 1]);
    UPDATE_do_update();
}

void run(benchmark::State& state, void (*require)(int count), const char* command) {
    // Made in the first run, shared by the later ones and never deleted.
    [[maybe_unused]] static auto& session = *new Session;
    require(state.range(0));
    // Without a command the check itself is timed. With one, the check is made beforehand and only
    // the command counts.
    const bool is_first = !command;
    if (!is_first) UI_do("menu Check Requirements");
    // Drops what was said so far, so the first answer in the loop is that of the timed command.
    UI_take_answers();
    for (auto _ : state) {
        UI_do(is_first ? "menu Check Requirements" : command);
        const std::string answer = UI_take_answers();
        if (is_first && answer.find("passed") == std::string::npos) state.SkipWithError(answer.c_str());
    }
}

void sizes(benchmark::internal::Benchmark* benchmark) {
    // Just one iteration, as a second check in the same model would no longer be the first.
    benchmark->Arg(10)->Arg(30)->Arg(100)->Iterations(1)->Unit(benchmark::kMillisecond);
}
BENCHMARK_CAPTURE(run, in_bores, require_gaps_in_bores, nullptr)->Apply(sizes);
BENCHMARK_CAPTURE(run, in_bores_zoom, require_gaps_in_bores, "zoom 1.01")->Apply(sizes);
BENCHMARK_CAPTURE(run, of_components, require_gaps_of_components, nullptr)->Apply(sizes);

}  // namespace
