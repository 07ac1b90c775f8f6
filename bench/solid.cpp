// A plate with many holes: one of them changes, or the change is undone; it gets another; the plate changes under them;
// half of them go; or all edges are listed.
#include <benchmark/benchmark.h>

#include "featureops/hole.h"
#include "featureops/simplify.h"
#include "modelstore/update.h"
#include "qdutilsint/information/solid_listings.h"
#include "toolshelf/listwin.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "zelt/drill.h"

using QDS::EXP_generic;

// Times work on a plate whose holes stand in a grid, the number of holes being the benchmark's
// argument. The plate is built ahead of the timed loop. Where a round changes the part, it does so
// inside an UNDO_change that is never kept, so the next round finds the same model and the undo is
// part of the time. ListItsEdges changes no geometry, and CutThemAtOnce goes straight to the
// kernel, without a part. Faces are looked up by name, which needs an UPDATE_do_update() after the
// features are made.
static MODL_feature* make(tag_t part, const char* type, const std::vector<MODL_feature*>& parents,
                          const std::vector<std::pair<const char*, double>>& parameters) {
    // The count runs on over all calls and parts, so no two expressions share a name: a first
    // plate gets width1, depth2 and height3, and its first hole starts with diameter4. The role
    // stays without a number, which is why GetExpression("height") works whatever the number is.
    static int last_name = 0;
    MODL_feature* feature = MODL_create_feature(part, type, type, parents);
    for (const auto& [role, value] : parameters) {
        const std::string name = role + std::to_string(++last_name);
        feature->AddParameter(role, EXP_create(part, name, std::to_string(value)));
    }
    return feature;
}

// With 0 holes the answer is null. The features are all made first and updated together, so one
// update builds the whole plate.
static MODL_feature* make_plate(tag_t part, int holes, double every_other = 5) {  // answers the last hole
    MODL_feature* sketch = make(part, "Sketch", {}, {{"width", 1000}, {"depth", 1000}});
    MODL_feature* plate = make(part, "Extrude", {sketch}, {{"height", 10}});
    MODL_feature* hole = nullptr;
    // 98 holes to a row, 10 apart, starting at 10: hole 97 is at (980, 10), hole 98 at (10, 20),
    // hole 999 at (200, 110). The strip beyond 980 stays free for another hole. Odd numbers get
    // the diameter every_other, so with the default 5 all holes are alike.
    for (int i = 0; i < holes; ++i)
        hole = make(part, "Hole", {plate},
                    {{"diameter", i % 2 ? every_other : 5},
                     {"depth", 5},
                     {"x", 10 + 10 * (i % 98)},
                     {"y", 10 + 10 * (i / 98)}});
    UPDATE_do_update();
    return hole;
}

// The name has to exist in the part, as the result of the search is dereferenced untested. If
// several entities have the name, the first one listed is taken.
static QDS::RM_entity* find(tag_t part, const std::string& name) {
    const auto entities = RM_ask_entities_of_part(part);
    return *std::ranges::find(entities, name, &QDS::RM_entity::GetUserObjectName);
}

static void ChangeAHole(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const MODL_feature* hole = make_plate(part, static_cast<int>(state.range(0)));
    // Relies on make_plate giving the diameter as the first parameter of a hole.
    auto* diameter = static_cast<EXP_generic*>(hole->GetExpressions()[0]);
    for (auto _ : state) {
        UNDO_change change("Change");  // undone at its end
        // From 5 to 6. As the end of the round brings the 5 back, this is a real change in each
        // round.
        EXP_edit(diameter, "6");
        if (UPDATE_do_update()) state.SkipWithError("The hole can't be cut.");
    }
    PART_close(part);
}
BENCHMARK(ChangeAHole)->Arg(1)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

static void DrillAnotherAndPickBesideIt(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    CONTEXT_set_root_part(part);
    make_plate(part, static_cast<int>(state.range(0)));
    for (auto _ : state) {
        UNDO_change change("Drill");  // undone at its end
        // (990, 990) is clear of the grid, whose last column is at 980, so the new hole meets no
        // other at any size. The search for the face by its name is timed too.
        if (!MODL_create_hole({find(part, "Extrude top"), {990, 990, 10}, "5", "5"}) || UPDATE_do_update())
            state.SkipWithError("The hole can't be cut.");
        // About 14 from the centre of the new hole, whose radius is 2.5, so the point is on the
        // face that remains and not in the hole.
        UI_do("pick 980,980,10");
        if (UI_take_answers() != "Picked Extrude top.\n") state.SkipWithError("The plate can't be picked.");
        // Lets go of the face before the end of the round undoes the hole in it.
        UI_do("unpick");
    }
    PART_close(part);
}
BENCHMARK(DrillAnotherAndPickBesideIt)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

// Holes as the Hole dialog makes them, each of which looks for its face. It should take no more than twice as long as
// the kernel alone.
static void ThickenThePlate(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    const MODL_feature* plate = make(part, "Block", {}, {{"width", 1000}, {"depth", 1000}, {"height", 10}});
    // The block needs its faces before one can be found by name and drilled.
    UPDATE_do_update();
    QDS::RM_entity* top = find(part, "Block top");
    for (int i = 0; i < state.range(0); ++i)
        if (!MODL_create_hole({top, {10.0 + 10 * (i % 98), 10.0 + 10 * (i / 98), 10}, "5", "5"})) return;
    // Cuts the holes ahead of the loop, so that the loop times just the step from height 10 to 12
    // and back.
    UPDATE_do_update();
    for (auto _ : state) {
        UNDO_change change("Thicken");  // undone at its end
        EXP_edit(plate->GetExpression("height"), "12");
        if (UPDATE_do_update()) state.SkipWithError("The holes can't be cut.");
    }
    PART_close(part);
}
BENCHMARK(ThickenThePlate)->Arg(100)->Arg(400)->Arg(1000)->Unit(benchmark::kMillisecond);

static void CutThemAtOnce(benchmark::State& state) {
    using namespace QDS::Zelt;
    // Already 12 thick, as the plate above is after its change, and with the same grid, depth and
    // hole size: the radius 2.5 here is the diameter "5" there. The plate has the number 1, so the
    // drills count from 2.
    const Body plate = *block(1, {}, {1000, 1000, 12});
    for (auto _ : state) {
        std::vector<Body> drills;
        for (int i = 0; i < state.range(0); ++i)
            drills.push_back(*drill(2 + i, {{10.0 + 10 * (i % 98), 10.0 + 10 * (i / 98), 12}}, 2.5, 5));
        if (!combine(cut, plate, drills)) state.SkipWithError("The holes can't be cut.");
    }
}
BENCHMARK(CutThemAtOnce)->Arg(100)->Arg(400)->Arg(1000)->Unit(benchmark::kMillisecond);

static void TakeHalfOfThemOff(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    // Holes with odd numbers get 6, the others 5. The limit of 5.5 used below lies between the two
    // and so parts them into equal halves: of 10 holes, five on either side.
    make_plate(part, static_cast<int>(state.range(0)), 6);
    SIMPL_definition_s definition;
    definition.retained = {find(part, "Extrude top")->tag()};
    for (auto _ : state) {
        UNDO_change change("Simplify");  // undone at its end
        SIMPL_outcome_s outcome;
        // Made inside the change, so the undo takes it away and the name "least" is free again in
        // the next round. The definition has to be given the new expression each time.
        definition.hole_diameter = EXP_create(part, "least", "5.5");
        if (SIMPL_create_simplify_feature(definition, &outcome)) state.SkipWithError("The holes stay.");
    }
    PART_close(part);
}
BENCHMARK(TakeHalfOfThemOff)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

static void ListItsEdges(benchmark::State& state) {
    const tag_t part = PART_create("plate", "", PART_metric);
    CONTEXT_set_root_part(part);
    make_plate(part, static_cast<int>(state.range(0)));
    for (auto _ : state) {
        // Without this the listing would grow from round to round, and later rounds would write to
        // a longer one.
        LISTWIN_clear();
        for (const QDS::RM_entity* entity : RM_ask_entities_of_part(part))
            if (entity->GetSubtype() == RM_edge) MODL_ui_info_edge(entity->tag());
    }
    PART_close(part);
}
BENCHMARK(ListItsEdges)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
