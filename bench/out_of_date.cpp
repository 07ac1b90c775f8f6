// A change to something else, and whether that is out of date, while much is: a tree of features and formulas of which
// the first or one other waits, one part that an assembly uses so many times, or links whose source is closed.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "featureops/modl.h"
#include "modelstore/behind.h"
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/part_file.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "shapeops/extract.h"
#include "undoledger/undo.h"

using benchmark::State;
using QDS::EXP_generic;

namespace {

// Times an edit of one unrelated expression, the update after it and the question whether it is
// out of date. The functions below each build a model of the asked size and hand
// change_something_else the expression that shall wait, or null. They must set the root part
// first, since that is where the unrelated expression is made. That function also closes all parts
// at its end, so each run starts by building anew.
EXP_generic* add_sphere(tag_t part, long number, const std::string& diameter) {
    const std::string name = "d" + std::to_string(number);
    EXP_generic* expression = EXP_create(part, name, diameter);
    MODL_create_feature(part, "Sphere", name.c_str())->AddParameter("diameter", expression);
    return expression;
}

// Nothing waits where none is given.
void change_something_else(State& state, EXP_generic* waiting) {
    // Made and updated before anything is delayed, so it is up to date when the loop starts.
    EXP_generic* other = EXP_create(CONTEXT_ask_root_part(), "other", "1");
    UPDATE_do_update();
    if (waiting) {
        const tag_t part = waiting->GetPart()->tag();
        // The delay has to come before the edit. The update then leaves the part behind, and the
        // check after it stops a run that would measure the wrong state.
        DUC_delay_model(part, true);
        EXP_edit(waiting, "5");
        UPDATE_do_update();
        if (!DUC_is_behind(part)) state.SkipWithError("nothing is out of date");
    }
    for (auto _ : state) {
        // Undone at the end of each iteration, so the formula is "1" again and the next edit to
        // "2" is a real change.
        const UNDO_change undone("Edit");
        EXP_edit(other, "2");
        UPDATE_do_update();
        if (DUC_ask_state(other->tag())) state.SkipWithError("this isn't");
    }
    for (const tag_t open : PART_ask_parts()) PART_close(open);
    UPDATE_do_update();
    OM_sweep();
}

// Each sphere from the second on takes its diameter from an earlier one, ten to a parent: d1 to
// d10 refer to d0, d11 to d1. So all others depend on the front of the result, and nothing depends
// on the back.
std::vector<EXP_generic*> make_tree(long size) {
    const tag_t part = PART_create("part", "", PART_metric);
    CONTEXT_set_root_part(part);
    std::vector tree{add_sphere(part, 0, "1")};
    for (long i = 1; i < size; ++i) tree.push_back(add_sphere(part, i, "d" + std::to_string((i - 1) / 10)));
    return tree;
}
void features_wait(State& state) { change_something_else(state, make_tree(state.range(0)).front()); }
void one_feature_waits(State& state) { change_something_else(state, make_tree(state.range(0)).back()); }
void nothing_waits(State& state) {
    make_tree(state.range(0));
    change_something_else(state, nullptr);
}

void a_part_waits_in_its_assembly(State& state) {
    const tag_t part = PART_create("part", "", PART_metric), assembly = PART_create("assembly", "", PART_metric);
    EXP_generic* first = add_sphere(part, 0, "1");
    tag_t instance = NULL_TAG;
    for (long i = 0; i < state.range(0); ++i)
        if (OCC_add_instance(assembly, part, {}, "", &instance)) std::abort();
    // The unrelated expression goes into the assembly, while the part with the sphere is the one
    // that is delayed.
    CONTEXT_set_root_part(assembly);
    change_something_else(state, first);
}

void sources_are_closed(State& state) {
    const std::string file = std::filesystem::temp_directory_path() / "bench-source.prt";
    // A file left by a run that broke off would otherwise be in the way of the new part.
    std::filesystem::remove(file);
    const tag_t source = PART_create("source", file.c_str(), PART_metric), part = PART_create("part", "", PART_metric);
    for (long i = 0; i < state.range(0); ++i) {
        const auto* point = RM_create_entity(source, *QDS::Zelt::point({static_cast<double>(i)}));
        if (EXTRACT_create({part, {point->tag()}}, nullptr)) std::abort();
    }
    UPDATE_do_update();
    // Saved with its points before it is closed, so the links refer to a source that exists as a
    // file but isn't open.
    if (PART_save(source)) std::abort();
    PART_close(source);
    CONTEXT_set_root_part(part);
    change_something_else(state, nullptr);
    std::filesystem::remove(file);
}

BENCHMARK(nothing_waits)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(one_feature_waits)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(features_wait)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(a_part_waits_in_its_assembly)->RangeMultiplier(10)->Range(100, 10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(sources_are_closed)->RangeMultiplier(10)->Range(10, 1'000)->Unit(benchmark::kMillisecond);

}  // namespace
