// Holes by formula in a board that leans.
#include <cmath>

#include "featureops/moved_twice.h"
#include "modelstore/duc.h"
#include "numerix/angles.h"
#include "tests/platform/placed_by_formula.h"

using namespace QDS;

namespace {
// A board of 400 x 40 whose corner stays at 100, 60.
struct LeaningBoard : PlacedByFormula {
    // Exists before the constructor's body gives the base's angle the formula lean, so the board
    // stands at 30 degrees when a test begins.
    EXP_generic* const lean = EXP_create(part, "lean", "30");
    LeaningBoard() {
        MODL_feature* base =
            make("Sketch", {}, {{"depth", 40}, {"width", 400}, {"x", 100}, {"y", 60}, {"angle", 0}}, "Board base");
        make("Extrude", {base}, {{"height", 50}}, "Board");
        write({{base->GetExpression("angle"), "lean"}});
    }
    // Reads lean anew at each call. At 30 degrees, 90 along and 10 across give x = 100 + 77.94 - 5
    // = 172.94 and y = 60 + 45 + 8.66 = 113.66. Once lean is written, the same arguments give
    // another point, so whoever needs the old one has to keep it.
    Math::Point3 at(double along, double across, double z) const {
        const double turn = std::get<Formula::Number>(lean->GetValue()).value * Math::degree;
        return {100 + along * std::cos(turn) - across * std::sin(turn),
                60 + along * std::sin(turn) + across * std::cos(turn), z};
    }
};
}  // namespace

// The bolt in a sawhorse's leg: its height has nothing to do with how that leans, but how far out it stands has.
TEST_F(LeaningBoard, HoldsAHoleAtItsHeightByTwoFormulas) {
    EXP_generic* const height = EXP_create(part, "height", "60");
    // The lean at which the hole is drilled, and the one at which it gets its formulas. In the
    // last pair the board turns from 0 to 30 degrees in between.
    for (const auto& [drilled, first] : {std::pair{"30", "30"}, {"90", "90"}, {"0", "0"}, {"0", "30"}}) {
        write({{lean, drilled}, {height, "60"}});
        MODL_feature* const hole = add("Board top", at(90, 10, 50), "5", "8", false);
        write({{lean, first}});
        write({{hole->GetExpression("y"), "60 + height"}});
        write({{hole->GetExpression("x"), "100 + 1.5 * height * cos(lean) - 20 * sin(lean)"}});
        // The height changes alone, then the lean, then both go back in one update. At 70 and 35
        // degrees x comes to 100 + 105 * cos(35) - 20 * sin(35) = 174.54.
        for (const auto& [up, degrees] : {std::pair{60, first}, {70, first}, {70, "35"}, {60, first}}) {
            write({{height, std::to_string(up)}, {lean, degrees}});
            EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, at(1.5 * up, 20, 0).x, 1e-6) << drilled << ", " << degrees;
            // Not the y of at(1.5 * up, 20, 0), which at 60 and 30 degrees would be 122.32: the
            // second formula holds it at 120, whatever the lean.
            EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 60 + up, 1e-6) << drilled << ", " << degrees;
        }
    }
}

// Its numbers go on counting as the board lay for them, but who types one now thinks of the part. While the model is
// delayed, the hole isn't there yet.
TEST_F(LeaningBoard, ToldWhereATypedPlaceIsAnotherOnceItLiesFlat) {
    EXP_create(part, "place", "200");
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    struct Case {
        double drilled, along;
        const char* typed;
        double length;
        bool is_delayed;
    };
    for (const auto& [drilled, along, typed, length, is_delayed] :
         {Case{30, 90, "place", 200, false}, {30, 130, "240", 240, false}, {30, 170, "place", 200, true},
          {0, 90, "place", 200, false}, {0, 130, "240", 240, false}}) {
        write({{lean, std::to_string(drilled)}});
        // Kept before lean goes to 0, because the hole's x goes on counting from this place.
        const Math::Point3 first = at(along, 25, 50);
        MODL_feature* const hole = add("Board top", first, "5", "8", false);
        write({{lean, "0"}});
        EXPECT_THAT(told, testing::IsEmpty()) << typed << ", " << drilled;
        DUC_delay_model(part, is_delayed);
        write({{hole->GetExpression("x"), typed}});
        DUC_delay_model(part, false);
        // With the delay lifted, the empty write lets the typed place take effect before it is
        // checked.
        write({});
        // Drilled at 30 degrees and 90 along, the hole had x = 165.44 and lies at 190 once the
        // board is flat. Typing 200 adds 34.56 along the old x axis, of which cos(30) goes along
        // the board: 190 + 29.93 = 219.93.
        const double stands = 100 + along + (length - first.x) * std::cos(drilled * Math::degree);
        EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, stands, 1e-6) << typed << ", " << drilled;
        // Drilled flat, the same hole has x = 190, and 200 puts it at 200 as typed, so there is
        // nothing to tell. Otherwise the exchange empties the list for the next case.
        if (drilled == 0)
            EXPECT_THAT(told, testing::IsEmpty()) << typed;
        else
            EXPECT_THAT(std::exchange(told, {}), testing::ElementsAre(testing::DoubleNear(stands, 1e-6))) << typed;
    }
}

// Whatever its number comes to.
TEST_F(LeaningBoard, NotToldWhereAHoleIsPutHalfwayBetweenOthers) {
    int told = 0;
    const Connection left = MODL_when_left_body().connect([&](auto...) { ++told; }),
                     taken = MODL_when_taken_along().connect([&](auto...) { ++told; });
    MODL_feature *const first = add("Board top", at(40, 20, 50), "5", "8", false),
                        *const second = add("Board top", at(340, 20, 50), "5", "8", false);
    write({{second->GetExpression("x"), "100 + 340 * cos(lean) - 20 * sin(lean)"}});
    write({{second->GetExpression("y"), "60 + 340 * sin(lean) + 20 * cos(lean)"}});
    write({{lean, "40"}});
    MODL_feature* const middle = add("Board top", at(160, 25, 50), "5", "8", false);
    // Forgets what the steps before may have told; what counts is the formula for the middle hole.
    told = 0;
    const auto x_of = [](const MODL_feature* hole) { return hole->GetExpression("x")->GetUserObjectName(); };
    write({{middle->GetExpression("x"), "(" + x_of(first) + " + " + x_of(second) + ") / 2"}});
    // As at is linear in its lengths, the mean of 40 and 340 along is 190 along. With lean at 40
    // degrees that is x = 232.69.
    EXPECT_NEAR(MODL_ask_own_start(middle)->origin.x, at(190, 20, 0).x, 1e-6);
    EXPECT_EQ(told, 0);
}
