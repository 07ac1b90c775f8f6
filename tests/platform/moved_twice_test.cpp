// A hole whose formula counts on what has moved its body already.
#include "featureops/moved_twice.h"
#include "modelstore/duc.h"
#include "tests/platform/placed_by_formula.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// In a part of before.
class MovedTwice : public PlacedByFormula {
protected:
    // In one update: does it say that the hole has moved twice?
    bool tells(const Formulas& formulas) {
        std::vector<tag_t> told;
        const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
        write(formulas);
        // Nobody else may be told of, and the hole not twice in one update.
        EXPECT_THAT(told, testing::AnyOf(IsEmpty(), ElementsAre(hole->tag())));
        forget("by_formula", std::vector<std::string>());
        forget("says_place", false);
        return !told.empty();
    }

    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
};

// Its distance from the neighbour is right, though the body got its formula later.
TEST_F(MovedTwice, NotBesideAHoleThatGoesAlong) {
    EXP_generic* const x = add("Body top", {30, 10, 20}, "3", "2", false)->GetExpression("x");
    name(hole, "x", "place");
    write({{x, "place + width / 4"}});
    // Gives 5 at a width of 60, so the body doesn't move yet. At 70 it goes to 15, while the
    // neighbour's distance grows from 15 to 17.5.
    write({{offset, "width - 55"}});
    EXPECT_FALSE(tells({{width, "70"}}));
    EXPECT_NEAR(stands(), stands(hole->GetUserObjectName()) + 17.5, 1e-6);
}

TEST_F(MovedTwice, OnlyWhereBodyAndFormulaCountOnTheSameChange) {
    EXP_generic *const x = hole->GetExpression("x"), *const pitch = EXP_create(part, "pitch", "4");
    // At first x counts on the width and the body on its offset: both may change in one update
    // without sharing a cause. Typing a plain number along with a new offset isn't told either.
    EXPECT_FALSE(tells({{x, "width / 2"}}));
    EXPECT_FALSE(tells({{offset, "9"}, {width, "70"}}));
    EXPECT_FALSE(tells({{offset, "2"}, {x, "31"}}));
    EXPECT_FALSE(tells({{x, "offset + 20"}}));
    // From 2 to 12 the body goes by 10, and the formula adds the same 10 again.
    EXPECT_TRUE(tells({{offset, "12"}}));

    EXP_create(part, "step", "2 * pitch");
    EXPECT_FALSE(tells({{x, "step + width / 2"}, {offset, "pitch + 1"}}));
    EXPECT_FALSE(tells({{offset, "pitch + 2"}, {width, "60"}}));  // the pitch is the same
    // The body counts on pitch directly and the formula by way of step, so the common cause has to
    // be looked for through other expressions.
    EXPECT_TRUE(tells({{pitch, "5"}}));
    // Turns the body by something on which x doesn't count.
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "40"}}));
}

// The body is led to its place by the same size only later.
TEST_F(PlacedByFormula, NotMovedTwiceWhereItKeepsItsPlaceInTheBody) {
    EXP_generic* const pitch = EXP_create(part, "pitch", "10");
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    struct Case {
        const char *began, *formula, *body;
        Formulas change;
        double wanted;
        bool is_told;
    };
    double y = 0;
    // In the first three cases the formula is a place in the body, though the same width moves
    // that: at 80 the first gives -80 + 40 = -40, the third 40 + 20 = 60. In the fourth, width / 2
    // + 20 was written with the body at 20; body and formula then add 10 each to 50. In the last,
    // pitch is no size of the body, and 12 + 32 = 44 is told.
    for (const auto& [began, formula, body, change, wanted, is_told] :
         {Case{"0", "width / 2", "-width", {{width, "80"}}, -40, false},
          {"0", "width - 10", "-width", {{width, "80"}}, -10, false},
          {"0", "width / 4", "width / 2", {{width, "80"}}, 60, false},
          {"20", "width / 2 + 20", "width / 2 - 10", {{width, "80"}}, 70, true},  // a place in the part, 60
          {"0", "pitch + 20", "pitch", {{pitch, "12"}}, 44, true}}) {
        write({{offset, began}, {width, "60"}});
        const MODL_feature* hole = add("Body top", {30, y += 8, 20}, "3", "2", false);
        write({{hole->GetExpression("x"), formula}});
        // The body gets its formula after the hole has its own. In the first case this alone takes
        // it from 0 to -60, hence the list is emptied before the change that counts.
        write({{offset, body}});
        told.clear();
        write(change);
        // Holes of earlier cases are still in the body and may be told of as well, so this one is
        // counted by itself: once or not at all.
        EXPECT_EQ(std::ranges::count(told, hole->tag()), is_told) << formula << ", " << body;
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula << ", " << body;
    }
}

TEST_F(MovedTwice, WithItsBodyBeforeItGetsAFormula) {
    EXP_create(part, "place", "30");
    EXP_generic* const x = hole->GetExpression("x");
    EXPECT_FALSE(tells({{x, "place - 1"}}));
    EXPECT_FALSE(tells({{x, "31"}}));
    EXPECT_FALSE(tells({{offset, "9"}}));
    EXPECT_FALSE(tells({{x, "32"}}));
    // The body went from 5 to 9 while x was a plain number. The formula comes after that and is
    // told at once, though nothing moves the body in this update.
    EXPECT_TRUE(tells({{x, "place"}}));
}

TEST_F(MovedTwice, ByAnotherPartThatHasChangedBefore) {
    const tag_t frame = PART_create("frame", "", PART_metric);
    EXP_generic* const length = EXP_create(frame, "length", "40");
    EXP_create(frame, "half", "length / 2");
    EXP_create(frame, "third", "length / 3");
    EXPECT_FALSE(tells({{offset, "frame::half"}}));
    // The body counts on half throughout. The second formula shares only length with it, one step
    // further back: from 50 to 60, half goes from 25 to 30 and third from 16.67 to 20.
    for (const auto& [place, changed] : {std::pair("frame::half + 20", "50"), {"frame::third + 20", "60"}}) {
        EXPECT_FALSE(tells({{hole->GetExpression("x"), place}}));
        // While the delay lasts, the new length reaches neither body nor hole, so nothing is told
        // yet.
        DUC_set_interpart_delay(true);
        EXPECT_FALSE(tells({{length, changed}}));
        DUC_set_interpart_delay(false);
        // An update without changes of its own brings what was held back, and tells of it. The
        // next one has nothing left to tell.
        EXPECT_TRUE(tells({})) << place;
        EXPECT_FALSE(tells({})) << place;
    }
}

TEST_F(MovedTwice, ABodyOnAnother) {
    MODL_feature* upper = put_upper_on("Body top", 90, 5, 3);
    EXP_generic *const height = name(body, "height", "height"), *const aside = name(upper, "x", "aside");
    // The member is replaced, so tells now asks about the hole in the upper body.
    hole = add("Upper side 1", middle("Upper side 1"), "3", "2", false);
    EXP_generic *const x = hole->GetExpression("x"), *const y = hole->GetExpression("y");
    EXPECT_FALSE(tells({{x, "width / 2 + 10"}, {y, "height + 10"}}));
    EXPECT_FALSE(tells({{aside, "9"}, {width, "70"}}));  // of the lower one, which doesn't move this one aside
    // The lower body's height lifts the upper one by 5, and y counts on the same 5.
    EXPECT_TRUE(tells({{height, "25"}}));
}

TEST_F(MovedTwice, WithABodyThatIsHeldByItsFarSide) {
    MODL_feature* panel = put_panel();
    // Held by its side 2, the panel grows towards the other side: a new width moves the corner
    // from which its places count.
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    hole = add("Panel top", middle("Panel top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "65 - wide + 8"}}));
    // The formula follows that corner by 65 - wide, and the corner has moved by the same width
    // already.
    EXPECT_TRUE(tells({{wide, "30"}}));
}

TEST_F(MovedTwice, OnABoss) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    hole = add(boss + " top", middle(boss + " top"), "3", "2", false);
    // Without a formula the hole just goes along with boss and body. Once it counts on offset, the
    // body below the boss is enough to move it twice.
    EXPECT_FALSE(tells({{offset, "7"}}));
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "offset + 30"}}));
    EXPECT_TRUE(tells({{offset, "9"}}));
}

// Its body turns in the same update. Also where two angles can have turned it, the hole stays at its point of that.
TEST_F(MovedTwice, AlsoWhereTheFormulaSaysWhereItStands) {
    write({{hole->GetExpression("x"), "offset + 20"}});
    EXPECT_FALSE(tells({{offset, "12"}, {sketch->GetExpression("angle"), "30"}}));

    std::string reason;
    MODL_feature* plane = DATUM_offset_plane::Create(find("Body top"), "1", &reason);
    ASSERT_TRUE(plane) << reason;
    MODL_feature* upper =
        make("Sketch", {plane}, {{"angle", 10}, {"depth", 40}, {"width", 90}, {"x", 5}}, "Upper base");
    make("Extrude", {upper}, {{"height", 20}}, "Upper");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const aside = name(upper, "x", "aside");
    hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "aside + 20"}});
    // The hole's origin in the axes of the upper body. Shift and turn of the body drop out, so
    // what remains is a slide along it.
    const auto ask_place_in_body = [&] { return upper->GetStart().inverse()(hole->GetStart().origin); };
    const Math::Point3 before = ask_place_in_body();
    // The body shifts by 4 and turns from 10 to 30 degrees at once, and the formula counts on the
    // shift.
    EXPECT_FALSE(tells({{aside, "9"}, {upper->GetExpression("angle"), "30"}}));
    EXPECT_LT(VEC3_mag(ask_place_in_body() - before), 1e-6);
}

// A ramp in two sections still lies flat: whatever its slope counts on moves nothing yet.
TEST_F(MovedTwice, NotWhileTheBodyStaysInTwoSections) {
    EXP_create(part, "high", "0");
    EXP_generic* const run = EXP_create(part, "run", "60");
    // With high at 0 the angle is asin(0) = 0 for a run of 60 as of 65. The formula names run, yet
    // its change turns nothing.
    write({{sketch->GetExpression("angle"), "asin(high / run)"}});
    make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Ground");
    MODL_feature* const upper = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Upper base");
    make("Extrude", {upper}, {{"height", 3}}, "Upper");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity* const edge = find("Upper base side 1");
    EXP_generic* const turn = hold(upper, RPO_angular, {find("Ground side 1")}, {edge}, 0)->GetExpression();
    hold(upper, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {edge, RPO_end}, 0);
    write({{turn, "asin(high / run)"}});
    hole = add("Upper side 3", middle("Upper side 3"), "1", "2", false);
    write({{hole->GetExpression("x"), "run + 30"}});
    const double before = MODL_ask_own_start(hole)->origin.x;
    EXPECT_FALSE(tells({{run, "65"}}));
    // The formula's own 5 and nothing from the body.
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, before + 5, 1e-6);
}

// The neighbour stays at its point of the body. Beside it, only what turns with the body does so, too.
TEST_F(PlacedByFormula, MovedTwiceBesideOneThatStandsByTheAngleOfItsBody) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature *const neighbour = add("Body top", middle("Body top"), "3", "2", false),
                        *const hole = add("Body top", middle("Body top") + Math::Vector3{10, 0, 0}, "3", "2", false);
    name(neighbour, "x", "across");
    // Both formulas together follow the point 30 along and 20 across as the body turns about its
    // corner: at 30 degrees x = 5 + 25.98 - 10 = 20.98.
    write({{neighbour->GetExpression("x"), "offset + 30 * cos(slope) - 20 * sin(slope)"},
           {neighbour->GetExpression("y"), "rise + 30 * sin(slope) + 20 * cos(slope)"}});
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    // Moves with the body's own point 40 along: 20.98 + 8.66 = 29.64 at 30 degrees.
    write({{hole->GetExpression("x"), "across + 10 * cos(slope)"}});
    write({{slope, "30"}});
    // Goes back to 0, where both formulas for the hole give 45, before the other one is tried.
    write({{slope, "0"}});
    EXPECT_THAT(told, IsEmpty());
    // Without the cosine it stays 10 beside the neighbour along the part's axis, 30.98 at 30
    // degrees, which isn't the body's point at 29.64.
    write({{hole->GetExpression("x"), "across + 10"}});
    write({{slope, "30"}});
    EXPECT_THAT(told, ElementsAre(hole->tag()));
}

// Whoever drills a tilted rail and counts on its slope thinks of the part's axes. Along an untilted one he doesn't.
TEST_F(MovedTwice, ByTheAngleThatTheFormulaCountsOn) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "slope"}, {hole->GetExpression("x"), "slope + 30"}}));
    EXPECT_FALSE(tells({{slope, "5"}}));
    write({{hole->GetExpression("x"), "30"}});
    // Drilled while the body is tilted by 5 degrees; the first hole was drilled at 0. That is what
    // makes the difference when slope changes next.
    hole = add("Body top", middle("Body top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "slope + 25"}}));
    EXPECT_TRUE(tells({{slope, "7"}}));
    // A plain number no longer counts on slope, so the turn back is not told.
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "32"}, {slope, "5"}}));
}

}  // namespace
