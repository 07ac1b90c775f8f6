// A change to something else, and whether that is out of date, while much is: a tree of features and formulas of which
// the first waits, or one part that an assembly uses so many times.
#include <benchmark/benchmark.h>

#include "featureops/modl.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

using benchmark::State;
using QDS::EXP_generic;

namespace {

EXP_generic* add_sphere(tag_t part, long number, const std::string& diameter) {
    const std::string name = "d" + std::to_string(number);
    EXP_generic* expression = EXP_create(part, name, diameter);
    MODL_create_feature(part, "Sphere", name.c_str())->AddParameter("diameter", expression);
    return expression;
}

void change_something_else(State& state, EXP_generic* first) {
    const tag_t part = first->GetPart()->tag();
    EXP_generic* other = EXP_create(CONTEXT_ask_root_part(), "other", "1");
    UPDATE_do_update();
    DUC_delay_model(part, true);
    EXP_edit(first, "5");
    UPDATE_do_update();
    if (!DUC_is_behind(part)) state.SkipWithError("nothing is out of date");
    for (auto _ : state) {
        const UNDO_change undone("Edit");
        EXP_edit(other, "2");
        UPDATE_do_update();
        if (DUC_is_behind(other->tag())) state.SkipWithError("this isn't");
    }
    for (const tag_t open : PART_ask_parts()) PART_close(open);
    UPDATE_do_update();
    OM_sweep();
}

void features_wait(State& state) {
    const tag_t part = PART_create("part", "", PART_metric);
    CONTEXT_set_root_part(part);
    EXP_generic* first = add_sphere(part, 0, "1");
    for (long i = 1; i < state.range(0); ++i) add_sphere(part, i, "d" + std::to_string((i - 1) / 10));
    change_something_else(state, first);
}

void a_part_waits_in_its_assembly(State& state) {
    const tag_t part = PART_create("part", "", PART_metric), assembly = PART_create("assembly", "", PART_metric);
    EXP_generic* first = add_sphere(part, 0, "1");
    tag_t instance = NULL_TAG;
    for (long i = 0; i < state.range(0); ++i)
        if (OCC_add_instance(assembly, part, {}, "", &instance)) std::abort();
    CONTEXT_set_root_part(assembly);
    change_something_else(state, first);
}

BENCHMARK(features_wait)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(a_part_waits_in_its_assembly)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);

}  // namespace
