// Sections through a plate with holes while they are dragged, and the cost of analyses to whoever edits something else.
#include <benchmark/benchmark.h>

#include "featureops/modl.h"
#include "modelstore/update.h"
#include "shapeops/ao.h"
#include "undoledger/undo.h"

using namespace QDS;

static std::vector<tag_t> make_plate(tag_t part, int holes) {
    const Zelt::Frame down{{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    auto plate = Zelt::block(1, {}, {200, 100, 20});
    for (int i = 0; i < holes; ++i) {
        Zelt::Frame at = down;
        at.origin = {10. + 20 * (i % 10), 10. + 8 * (i / 10), 20};
        plate = Zelt::hole(i + 2, *plate, at, 3, 30);
    }
    MODL_create_body(part, "Plate", plate->shape);
    UPDATE_do_update();
    std::vector<tag_t> faces;
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (entity->GetType() == RM_solid && entity->GetSubtype() == RM_face) faces.push_back(entity->tag());
    return faces;
}

static void DragSections(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const std::vector<tag_t> faces = make_plate(part, static_cast<int>(state.range(0)));
    MSAO_PARM_s parms{.shows_combs = true, .is_scale_automatic = true};
    MSAO_calc_plane_n_size(true, faces, &parms.plane);
    parms.by_number[0] = true;
    parms.counts[0] = 11;
    AO* analysis = AO::Create(faces, parms);
    for (auto _ : state) {
        parms.anchor.u = parms.anchor.u > 5 ? -5 : parms.anchor.u + 0.1;
        analysis->SetParms(parms);
        benchmark::DoNotOptimize(analysis->GetFigure().lines.size());
    }
    PART_close(part);
}
BENCHMARK(DragSections)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond);

static void EditAmongAnalyses(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const std::vector<tag_t> faces = make_plate(part, 1);
    for (int i = 0; i < state.range(0); ++i) AO::Create({faces[0]}, CSAO_PARM_s());
    EXP_generic* length = EXP_create(part, "length", "1");
    UPDATE_do_update();
    for (auto _ : state) {
        UNDO_change change("Edit");
        EXP_edit(length, "2");
        UPDATE_do_update();
    }
    PART_close(part);
}
BENCHMARK(EditAmongAnalyses)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);
