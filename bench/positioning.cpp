// A plate with many holes that dimensions position: the value of one changes, or the plate under all of them.
#include <benchmark/benchmark.h>

#include "featureops/hole.h"
#include "featureops/position.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

using namespace QDS;

// Builds a plate with a grid of holes, each held by two dimensions from two edges of the plate,
// and times an edit of one expression with the update that follows. Faces and edges are looked up
// by name, with null for a name that isn't there, so the plate has to be updated before its parts
// are asked for. The fixture keeps the part and the last dimension's expression for the
// benchmarks.
static RM_entity* find(tag_t part, const std::string& name) {
    for (RM_entity* entity : RM_ask_entities_of_part(part))
        if (entity->GetUserObjectName() == name) return entity;
    return nullptr;
}

namespace {

class PositionedHoles : public benchmark::Fixture {
public:
    void SetUp(const benchmark::State& state) override {
        part = PART_create("plate", "", PART_metric);
        MODL_feature* plate = MODL_create_feature(part, "Block", "Plate");
        for (const char* role : {"width", "depth"}) plate->AddParameter(role, EXP_create(part, role, "1000"));
        plate->AddParameter("height", EXP_create(part, "height", "10"));
        // The plate's top and edges can be found by name only once it is built.
        UPDATE_do_update();
        const RM_entity* top = find(part, "Plate top");
        RM_entity* const edges[] = {find(part, "Plate side 4 / top"), find(part, "Plate side 1 / top")};
        for (int i = 0; i < state.range(0); ++i) {
            // Rows of 98 holes at a pitch of 10: hole 97 is at (980, 10), hole 98 at (10, 20) and
            // hole 99 at (20, 20).
            const double places[] = {10.0 + 10 * (i % 98), 10.0 + 10 * (i / 98)};
            const auto made = MODL_create_hole({top, {places[0], places[1], 10}, "5", "5"});
            if (!made) return;
            MODL_feature* hole = *made;
            for (int side = 0; side < 2; ++side) {
                // Hole 0 gets d0 and d1, hole 1 gets d2 and d3. Each value is the place the hole
                // already has, so the dimensions don't move it at first.
                value = EXP_create(part, "d" + std::to_string(2 * i + side), std::to_string(places[side]));
                // Its rim isn't there yet, and any piece stands for the hole.
                RPO_dimension::Create(hole, RPO_perpendicular, {edges[side]}, {find(part, "Plate top"), RPO_centre})
                    ->Drive(value);
            }
        }
        UPDATE_do_update();
    }
    void TearDown(const benchmark::State&) override { PART_close(part); }

    void change(benchmark::State& state, EXP_generic* expression, const char* formula) const {
        for (auto _ : state) {
            // Puts the old formula back after each iteration, so the next edit changes something
            // again.
            UNDO_change change("Change");  // undone at its end
            EXP_edit(expression, formula);
            if (UPDATE_do_update()) state.SkipWithError("The holes can't be cut.");
        }
    }

    tag_t part = NULL_TAG;
    EXP_generic* value = nullptr;  // of the last dimension
};

}  // namespace

// The last value is the second coordinate of the last hole. Even with 1000 holes the rows end at
// 110, so at 985 it meets no other hole and is still on the plate.
BENCHMARK_DEFINE_F(PositionedHoles, MoveOne)(benchmark::State& state) { change(state, value, "985"); }
BENCHMARK_DEFINE_F(PositionedHoles, WidenThePlate)(benchmark::State& state) {
    change(state, EXP_generic_ask_exp_of_var(part, "width"), "1010");
}
BENCHMARK_REGISTER_F(PositionedHoles, MoveOne)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK_REGISTER_F(PositionedHoles, WidenThePlate)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
