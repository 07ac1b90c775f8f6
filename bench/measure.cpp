// What a distance costs that is measured and shown, beside the call of the geometric kernel below it.
#include <benchmark/benchmark.h>

#include "application/sample_part.h"
#include "modelstore/solid.h"
#include "qdutilsint/measure/dlog_measure_dist.h"
#include "qdutilsint/measure/dlog_measure_graphics.h"

namespace {
// Sets the bare kernel distance beside the full measurement that also updates its display, for the
// same two pairs of named objects. Both benchmarks take the index of the pair as their argument
// and look the objects up before timing starts.
struct Pair {
    const char *first, *second;
};
}  // namespace
static const Pair pairs[] = {{"Extrude(3) top", "Extrude(3) bottom"}, {"Hole(4) wall", "Hole(5) wall"}};

static const QDS::RM_entity* find(const char* name) {
    // Made by the first call and kept, so that both benchmarks measure the same part.
    static const tag_t part = create_sample_part();
    CONTEXT_set_root_part(part);
    for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
        if (entity->GetUserObjectName() == name) return entity;
    // A name that isn't in the part ends the program rather than yielding null, which callers
    // don't check for.
    std::abort();
}

static void Kernel(benchmark::State& state) {
    const auto [first, second] = pairs[state.range(0)];
    const QDS::Zelt::Shape a = find(first)->GetShape(), b = find(second)->GetShape();
    const QDS::Zelt::Ruler help;
    for (auto _ : state) benchmark::DoNotOptimize(QDS::Zelt::distance(a, b, QDS::Zelt::nearest, &help));
}
BENCHMARK(Kernel)->DenseRange(0, 1);

static void Measurement(benchmark::State& state) {
    const auto [first, second] = pairs[state.range(0)];
    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
    // The record and its display objects are set up once; the loop times only the recalculation.
    DLOG__initialize_measurement_data(DLOG_MEASURE_DISTANCE, 0, &caller, &record);
    record.inputs[0] = find(first)->tag();
    record.inputs[1] = find(second)->tag();
    record.input_kind[0] = record.input_kind[1] = JA_OBJECT_INPUT;
    DLOG__create_dyn_gwif(&record);
    DLOG__create_root_disp_obj(&record);
    for (auto _ : state) DLOG__update_math_and_geometry(true, true, &record);
    DLOG__clear_graphics_objects(&record);
    MT_gwif_delete(record.value_box);
}
BENCHMARK(Measurement)->DenseRange(0, 1);
