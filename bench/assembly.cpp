// A line of 300 components in three levels, of six different parts: what picking, weighing and checking it costs.
#include <benchmark/benchmark.h>

#include "application/sample_part.h"
#include "bench/steps.h"
#include "featureops/modl.h"
#include "gaugework/properties.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "qdutilsint/services/confirm_upon_apply.h"

using namespace QDS;

namespace {

// Builds an assembly from the bottom up and times console commands and mass calculations on it.
// The constructor fills a unit with 10 components, a module with 6 units and the top with 5
// modules, which makes 300, then updates and makes the top the root part. The benchmarks hold a
// Line for as long as they need the assembly. Its destructor closes every open part, not just its
// own, so two of them must not be alive at once.
struct Line {
    Line() {
        const Zelt::Body whole = *Zelt::block(1, {}, {200, 50, 10});
        // The holes are cut one after the other into the result so far, at x = 110, 130, 150 and
        // 170. The pins are placed at the same four spots below, with the same size of 4.
        Zelt::Body drilled = whole;
        for (int i = 0; i < 4; ++i)
            drilled = *Zelt::hole(2 + i, drilled, {{110 + 20. * i, 25, 10}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}}, 4, 10);
        const tag_t plate = make("plate", drilled), pin = make("pin", *Zelt::cylinder(1, {}, 4, 30)),
                    cap = make("cap", *Zelt::sphere(1, {}, 3)), rail = make("rail", *Zelt::block(1, {}, {200, 5, 5})),
                    bracket = create_sample_part(), spacer = create_inch_part();
        const tag_t unit = PART_create("unit", "", PART_metric), module = PART_create("module", "", PART_metric);
        add(unit, plate, {});
        for (int i = 0; i < 4; ++i) add(unit, pin, {{110 + 20. * i, 25, 0}});
        add(unit, bracket, {{10, 5, 10}});
        add(unit, spacer, {{30, 25, 22}});
        add(unit, spacer, {{70, 25, 40}});
        add(unit, rail, {{0, 50, 0}});
        // A sphere of 3 at height 33 rests on the end of the first pin, which reaches from 0 to
        // 30.
        add(unit, cap, {{110, 25, 33}});
        for (int i = 0; i < 6; ++i) add(module, unit, {{0, 60. * i, 0}});
        // Six units, 60 apart and 55 deep with their rail, make a module 355 long. The quarter
        // turn lays that length along the line, where modules follow at 250, so the extents of
        // neighbours overlap.
        for (int i = 0; i < 5; ++i) add(top, module, {{250. * i, 0, 0}, {{0, 1, 0}, {-1, 0, 0}, {0, 0, 1}}});
        UPDATE_do_update();
        CONTEXT_set_root_part(top);
    }
    ~Line() {
        for (const tag_t open : PART_ask_parts()) PART_close(open);
        UPDATE_do_update();
        OM_sweep();
    }
    tag_t make(const char* name, const Zelt::Body& body) {
        const tag_t part = PART_create(name, "", PART_metric);
        MODL_create_body(part, "Body", body.shape);
        UPDATE_do_update();
        return part;
    }
    static void add(tag_t parent, tag_t child, const Math::Transform& place) {
        // A missing component would quietly make the measured assembly smaller, so failure ends
        // the program.
        if (OCC_add_instance(parent, child, place)) std::abort();
    }
    // Being a member with an initializer, the top part exists before the constructor's body runs
    // and can be used there.
    const tag_t top = PART_create("line", "", PART_metric);
};

void weigh(benchmark::State& state, const std::vector<tag_t>& objects) {
    double values[MASS_value_count];
    if (MEASURE_calculate_mass_listing(objects, values)) state.SkipWithError("It can't be weighed.");
}

}  // namespace

static void Pick(benchmark::State& state) {  // a component of 60, at the console
    const Line line;
    int round = 0;
    for (auto _ : state) {
        // Two modules take turns, beginning with MODULE 3, so that no pick repeats the one before.
        // The unpick is timed as well.
        UI_do(round++ % 2 ? "pick MODULE 2" : "pick MODULE 3");
        if (!UI_take_answers().starts_with("Picked MODULE")) state.SkipWithError("It was not picked.");
        UI_do("unpick");
    }
}
BENCHMARK(Pick)->Unit(benchmark::kMillisecond);

static void WeighForTheFirstTime(benchmark::State& state) {  // all, or each different part once
    for (auto _ : state) {
        // Each pass needs a line that was never weighed. Building it is left out of the time, and
        // so is its destruction, because the inner block ends while the clock is stopped.
        state.PauseTiming();
        {
            const Line line;
            std::vector<tag_t> objects{OCC_ask_root_of_occ_part(line.top)};
            // With 6, one body is kept for each prototype: of the many pins only the first gets
            // into the set. Otherwise the root component stands for all 300.
            if (state.range(0) == 6) {
                std::set<tag_t> seen;
                std::vector<tag_t> bodies;
                for (const tag_t body : OCC_ask_bodies_of_part_occ(objects[0]))
                    if (seen.insert(OCC_ask_prototype_of_occ(body)).second) bodies.push_back(body);
                objects = bodies;
            }
            state.ResumeTiming();
            weigh(state, objects);
            state.PauseTiming();
        }
        state.ResumeTiming();
    }
}
// The number of passes is fixed because the library would otherwise go by the timed part alone,
// while most of the work may lie in the untimed building.
BENCHMARK(WeighForTheFirstTime)->Arg(6)->Arg(300)->Unit(benchmark::kMillisecond)->Iterations(5);

static void WeighAgain(benchmark::State& state) {
    // One line serves all passes, so results kept from an earlier weighing can be used again.
    const Line line;
    for (auto _ : state) weigh(state, {OCC_ask_root_of_occ_part(line.top)});
}
BENCHMARK(WeighAgain)->Unit(benchmark::kMillisecond);

static void Interference(benchmark::State& state) {
    const Line line;
    UI_APPLY_use_default_table();
    const Steps user({"press Interference", "press Back"});
    for (auto _ : state) {
        UI_do("menu Confirm Upon Apply");
        // A command that ended early would look fast, so the answer is searched for the result in
        // each pass.
        if (UI_take_answers().find("Common volumes") == std::string::npos) state.SkipWithError("Nothing was checked.");
    }
}
BENCHMARK(Interference)->Unit(benchmark::kMillisecond);
