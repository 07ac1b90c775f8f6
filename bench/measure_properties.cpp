// What areas and mass properties cost beside the calls of the geometric kernel below them, and what a change costs
// among many kept measures.
#include <benchmark/benchmark.h>

#include "application/sample_part.h"
#include "featureops/modl.h"
#include "qdutilsint/measure/dlog_measure_props.h"

using namespace QDS;

// Compares the property calculations with the kernel calls below them, then times how one edit
// fares among many kept measures. The comparison runs on the first solid body of the sample part,
// which is made once and shared, and on that body's faces. The last benchmark builds a part of its
// own.
static tag_t bracket() {
    static const tag_t part = create_sample_part();
    CONTEXT_set_root_part(part);
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (ES_solid_is_a_solid_body(entity->tag())) return entity->tag();
    std::abort();
}

// Asks for two kinds of matter for each object, so a round makes twice as many kernel calls as
// there are objects.
static void ask_kernel(benchmark::State& state, const std::vector<tag_t>& objects, Zelt::Matter first,
                       Zelt::Matter second) {
    for (auto _ : state)
        for (const tag_t object : objects)
            for (const Zelt::Matter matter : {first, second})
                benchmark::DoNotOptimize(Zelt::mass(TAG_ask<RM_entity>(object)->GetShape(), matter));
}
static void measure(benchmark::State& state, const std::vector<tag_t>& objects, DLOG_measurement_types type) {
    DLOG_measurement_data_t caller;
    DLOG__measurement_data_s record;
    DLOG__initialize_measurement_data(type, 0, &caller, &record);
    for (const tag_t object : objects) SEL_add_tag_to_list(&record.selection, object);
    // Any type other than mass properties is calculated as face properties.
    const auto calculate = type == DLOG_MEASURE_MASS_PROPS ? DLOG__calculate_mass_props : DLOG__calculate_face_props;
    for (auto _ : state) calculate(&record, &record.selection, true);
}
// The macro places its arguments inside a function, so bracket() is called when the benchmark runs
// and not when it is registered.
BENCHMARK_CAPTURE(ask_kernel, body, {bracket()}, Zelt::itself, Zelt::its_faces);
BENCHMARK_CAPTURE(measure, body, {bracket()}, DLOG_MEASURE_MASS_PROPS);
BENCHMARK_CAPTURE(ask_kernel, faces, ES_solid_ask_faces(bracket()), Zelt::its_faces, Zelt::its_edges);
BENCHMARK_CAPTURE(measure, faces, ES_solid_ask_faces(bracket()), DLOG_MEASURE_FACE_PROPS);

// Each sphere has its measure; one sphere changes.
static void ChangeAmongMeasures(benchmark::State& state) {
    const tag_t part = PART_create("spheres", "", PART_metric);
    CONTEXT_set_root_part(part);
    std::vector<MODL_feature*> spheres;
    for (int i = 0; i < state.range(0); ++i) {
        const std::string name = "sphere" + std::to_string(i);
        spheres.push_back(MODL_create_feature(part, "Sphere", name.c_str()));
        // The expression bears the name of its sphere, which is how "sphere0" is found for the
        // edit below.
        spheres.back()->AddParameter("diameter", EXP_create(part, name, "10"));
    }
    // Calculates the spheres first, since each measure is given the body of its sphere.
    UPDATE_do_update();
    for (MODL_feature* sphere : spheres) {
        DLOG_measurement_data_t caller;
        DLOG__measurement_data_s record;
        DLOG__initialize_measurement_data(DLOG_MEASURE_MASS_PROPS, 0, &caller, &record);
        SEL_add_tag_to_list(&record.selection, sphere->GetBody()->tag());
        if (!DLOG__commit_body_measure_feature(&record)) return state.SkipWithError("The measure was not kept.");
    }
    UPDATE_do_update();
    EXP_generic* diameter = EXP_generic_ask_exp_of_var(part, "sphere0");
    int round = 0;
    for (auto _ : state) {
        // Goes 11, 10, 11 and so on. The spheres start at 10 and the counter is raised before the
        // test, so that even the first round makes a real change.
        EXP_edit(diameter, ++round % 2 ? "11" : "10");
        UPDATE_do_update();
    }
    PART_close(part);
}
// With the number of rounds fixed, the costly model isn't built again just to find out how many
// rounds to run.
BENCHMARK(ChangeAmongMeasures)->RangeMultiplier(10)->Range(10, 1000)->Iterations(200);
