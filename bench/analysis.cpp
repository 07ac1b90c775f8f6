// Sections through a plate with holes while they are dragged, coloured faces, and the cost of analyses to whoever edits
// something else.
#include <benchmark/benchmark.h>

#include <cmath>

#include "featureops/modl.h"
#include "modelstore/update.h"
#include "shapeops/ao.h"
#include "shapeops/deviation.h"
#include "undoledger/undo.h"

using namespace QDS;

// Times the figures of face analyses while one parameter moves, and separately an edit that
// concerns no analysis. make_plate builds the test body as a bare shape, turns it into one
// feature, updates the model and only then collects the face tags that the analyses are created
// on. The figure benchmarks share one pattern: change a field of the parameters, hand them over
// with SetParms, then ask for the figure inside the timed loop. EditAmongAnalyses times the edit
// and its update instead. Each benchmark has a part of its own and closes it after the loop.
static std::vector<tag_t> make_plate(tag_t part, int holes, Zelt::Vec3 corner = {}) {
    // Y and Z are both reversed, so Z points down into the plate and the frame stays right-handed.
    const Zelt::Frame down{{}, {1, 0, 0}, {0, -1, 0}, {0, 0, -1}};
    auto plate = Zelt::block(1, {corner}, {200, 100, 20});
    for (int i = 0; i < holes; ++i) {
        Zelt::Frame at = down;
        // Ten holes to a row, 20 apart, with rows 8 apart: hole 13 stands at 70,18 and hole 99 at
        // 190,82, still within the 200 by 100 plate.
        at.origin = corner + Zelt::Vec3{10. + 20 * (i % 10), 10. + 8 * (i / 10), 20};
        plate = Zelt::hole(i + 2, *plate, at, 3, 30);
    }
    const FEATURE_RECORD* feature = MODL_create_body(part, "Plate", plate->shape);
    UPDATE_do_update();
    std::vector<tag_t> faces;
    // One part can hold two plates, as in CompareBodies, so faces are taken by feature and not
    // simply from the whole part.
    for (const RM_entity* entity : RM_ask_entities_of_part(part))
        if (entity->GetFeature() == feature && entity->GetSubtype() == RM_face) faces.push_back(entity->tag());
    return faces;
}

static void DragSections(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const std::vector<tag_t> faces = make_plate(part, static_cast<int>(state.range(0)));
    MSAO_PARM_s parms{.shows_combs = true, .is_scale_automatic = true};
    // The plane is worked out once from the faces; in the loop only the anchor moves.
    MSAO_calc_plane_n_size(true, faces, &parms.plane);
    parms.by_number[0] = true;
    parms.counts[0] = 11;
    AO* analysis = AO::Create(faces, parms);
    for (auto _ : state) {
        // The anchor climbs by 0.1 until it is past 5 and then jumps to -5, so it differs from the
        // pass before and the sections have to move.
        parms.anchor.u = parms.anchor.u > 5 ? -5 : parms.anchor.u + 0.1;
        analysis->SetParms(parms);
        // Asking for the figure belongs to the timed step: work that SetParms may put off until
        // then is counted too.
        benchmark::DoNotOptimize(analysis->GetFigure().lines.size());
    }
    PART_close(part);
}
BENCHMARK(DragSections)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond);

// What the first picture after a change costs.
template <class Parms>
static void Color(benchmark::State& state, const QDS::Zelt::Result<Zelt::Shape>& shape, Parms parms,
                  double Parms::*changes) {
    const tag_t part = PART_create("colors", "", PART_metric);
    MODL_create_body(part, "Body", *shape);
    UPDATE_do_update();
    AO* analysis = AO::Create({RM_ask_entities_of_part(part).at(0)->tag()}, parms);
    for (auto _ : state) {
        // The caller's member pointer picks the field: centre for curvature, low for reflection.
        // The step is tiny, so the parameters differ in each pass while the picture stays
        // practically the same.
        parms.*changes += 1e-6;
        analysis->SetParms(parms);
        benchmark::DoNotOptimize(analysis->GetFigure().areas.size());
    }
    PART_close(part);
}
static Zelt::Result<Zelt::Shape> make_wave() {  // 21 by 21 points
    std::vector<std::vector<Zelt::Vec3>> points(21);
    // Points lie 10 apart over 200 by 200, with heights within 8 of zero; at i = 3, j = 0 it is 8
    // sin 1, about 6.7. The bend varies in both directions, which gives the colours something to
    // show.
    for (int i = 0; i < 21; ++i)
        for (int j = 0; j < 21; ++j) points[i].push_back({10. * i, 10. * j, 8 * std::sin(i / 3.) * std::cos(j / 4.)});
    return Zelt::spline_face(points);
}
static void ColorByCurvature(benchmark::State& state) {
    Color(state, make_wave(), FCAO_PARM_s{.shows_contours = true}, &FCAO_PARM_s::centre);
}
static void ColorByReflection(benchmark::State& state) {
    Color(state, make_wave(), FAAO_PARM_s{.measure = FAAO_PARM_s::reflection}, &FAAO_PARM_s::low);
}
BENCHMARK(ColorByCurvature)->Unit(benchmark::kMillisecond);
BENCHMARK(ColorByReflection)->Unit(benchmark::kMillisecond);

// All faces of a plate with 30 holes against those of another one, a little off.
static void CompareBodies(benchmark::State& state) {
    const tag_t part = PART_create("plates", "", PART_metric);
    const std::vector<tag_t> faces = make_plate(part, 30), guides = make_plate(part, 30, {0.1, 0.2, 0.3});
    DDAO_PARM_s parms{.samples = static_cast<int>(state.range(0))};
    AO* analysis = AO::Create(faces, parms);
    analysis->SetGuides(guides);
    for (auto _ : state) {
        parms.farthest += 1e-6;
        analysis->SetParms(parms);
        benchmark::DoNotOptimize(analysis->GetFigure().lines.size());
    }
    PART_close(part);
}
BENCHMARK(CompareBodies)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

static void EditAmongAnalyses(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const std::vector<tag_t> faces = make_plate(part, 1);
    for (int i = 0; i < state.range(0); ++i) AO::Create({faces[0]}, CSAO_PARM_s());
    // The plate was made from a finished shape, so nothing in it uses this expression and its edit
    // changes none of the analysed faces.
    EXP_generic* length = EXP_create(part, "length", "1");
    UPDATE_do_update();
    for (auto _ : state) {
        UNDO_change change("Edit");
        EXP_edit(length, "2");
        UPDATE_do_update();
    }
    PART_close(part);
}
// The run with 0 analyses is the base; what the run with 1000 takes beyond it is the price of
// having them around.
BENCHMARK(EditAmongAnalyses)->Arg(0)->Arg(1000)->Unit(benchmark::kMicrosecond);
