// Holes by formula in a gate on hinges, whose wings fold.
#include <cmath>

#include "featureops/moved_twice.h"
#include "numerix/angles.h"
#include "tests/platform/placed_by_formula.h"

using namespace QDS;

namespace {
// A gate of 90, at first beside its post with a gap of 10.
struct HingedGate : PlacedByFormula {
    EXP_generic *lift = nullptr, *gap = nullptr, *wide = nullptr;

    void hang(const std::string& x, const std::string& y) {
        make("Block", {}, {{"depth", 20}, {"height", 5}, {"width", 20}}, "Post");
        MODL_feature* base = make("Sketch", {}, {{"depth", 20}, {"width", 90}, {"x", 10}, {"y", 0}}, "Gate base");
        make("Extrude", {base}, {{"height", 5}}, "Gate");
        ASSERT_EQ(UPDATE_do_update(), 0);
        lift = EXP_create(part, "lift", "0");
        gap = EXP_create(part, "gap", "10");
        wide = EXP_create(part, "wide", "90");
        RM_entity *post = find("Post bottom / side 1"), *edge = find("Gate base side 1");
        const RPO_dimension *turn = hold(base, RPO_angular, {post}, {edge}, 0),
                            *across = hold(base, RPO_horizontal, {post, RPO_end}, {edge, RPO_end}, 10),
                            *up = hold(base, RPO_vertical, {post, RPO_end}, {edge, RPO_end}, 0);
        write({{turn->GetExpression(), "lift"},
               {base->GetExpression("width"), "wide"},
               {across->GetExpression(), x},
               {up->GetExpression(), y}});
    }
    void hang_wings() {  // the second one by its far end
        hang("0", "gap");
        MODL_feature* base = make("Sketch", {}, {{"depth", 20}, {"width", 90}, {"x", 110}, {"y", 10}}, "Wing base");
        make("Extrude", {base}, {{"height", 5}}, "Wing");
        ASSERT_EQ(UPDATE_do_update(), 0);
        RM_entity *post = find("Post bottom / side 1"), *edge = find("Wing base side 1");
        const RPO_dimension *turn = hold(base, RPO_angular, {post}, {edge}, 0),
                            *across = hold(base, RPO_horizontal, {post, RPO_end}, {edge, RPO_end, true}, 200),
                            *up = hold(base, RPO_vertical, {post, RPO_end}, {edge, RPO_end, true}, 10);
        write({{turn->GetExpression(), "-lift"},
               {base->GetExpression("width"), "wide"},
               {across->GetExpression(), "200"},
               {up->GetExpression(), "gap"}});
    }
};
}  // namespace

// Upright, the gap moves it along y alone, but along the gate it is still the same number.
TEST_F(HingedGate, CarriesABoreThatCountsOnItsGapAndWasPutThereWhileItStoodUpright) {
    hang("gap * cos(lift)", "gap * sin(lift)");
    add("Gate top", {30, 10, 5}, "3", "2", false);
    write({{lift, "90"}});
    MODL_feature* const next = add("Gate top", {-10, 55, 5}, "3", "2", false);  // 55 from the corner
    write({{next->GetExpression("x"), "gap + 50"}});
    for (const auto& [width, angle] : {std::pair{10, 90}, {20, 90}, {20, 0}, {15, 30}, {10, -90}}) {
        write({{gap, std::to_string(width)}, {lift, std::to_string(angle)}});
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree), along = width + 50;
        const Zelt::Vec3 at = MODL_ask_own_start(next)->origin;
        EXPECT_NEAR(at.x, along * c - 10 * s, 1e-6) << width << ", " << angle;
        EXPECT_NEAR(at.y, along * s + 10 * c, 1e-6) << width << ", " << angle;
    }
}
// Both wings of a puppet theatre fold flat onto its front. The second one's bore is as far from its hinge as the first's.
TEST_F(HingedGate, CarriesABoreByTheNumberOfOneInTheOtherWing) {
    hang_wings();
    write({{lift, "90"}});
    MODL_feature *const first = add("Gate top", {-10, 60, 5}, "3", "2", false),
                        *const second = add("Wing top", {210, 60, 5}, "3", "2", false);
    write({{name(first, "y", "first_y"), "gap + 50"}});
    write({{second->GetExpression("y"), "first_y"}});
    write({{lift, "0"}});
    for (const auto& [length, width] : {std::pair{110, 10}, {110, 15}, {80, 15}}) {
        write({{wide, std::to_string(length)}, {gap, std::to_string(width)}});
        const Zelt::Vec3 at = MODL_ask_own_start(second)->origin;
        EXPECT_NEAR(at.x, 200 - 50, 1e-6) << length << ", " << width;
        EXPECT_NEAR(at.y, width + 10, 1e-6) << length << ", " << width;
    }
}
TEST_F(HingedGate, ToldWhereAFoldedWingThatGrowsTakesABoreAwayFromItsHinge) {
    hang_wings();
    EXP_create(part, "rail", "60");
    write({{lift, "90"}});
    write({{add("Wing top", {210, 60, 5}, "3", "2", false)->GetExpression("y"), "rail"}});
    write({{lift, "0"}});
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    write({{wide, "110"}});
    EXPECT_THAT(told, testing::ElementsAre(testing::DoubleNear(60 + 20, 1e-6)));
}
// Its numbers count as the gate lay then, and so the gap moves nothing along x.
TEST_F(HingedGate, TakesItsFirstBoreAlongThatWasPutThereWhileItStoodUpright) {
    EXP_generic* const rim = EXP_create(part, "rim", "6");
    hang("gap * cos(lift) - rim * sin(lift)", "gap * sin(lift) + rim * cos(lift)");
    write({{lift, "90"}});
    MODL_feature* const bore = add("Gate top", {-16, 65, 5}, "3", "2", false);
    write({{bore->GetExpression("x"), "gap - 26"}});
    write({{rim, "9"}});
    EXPECT_NEAR(MODL_ask_own_start(bore)->origin.x, -16 - 3, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(bore)->origin.y, 65, 1e-6);
}
// It turns about its far end, so its width moves it once it is open.
TEST_F(HingedGate, TakesABoreAlongThatCountsOnItsWidthAloneAndWasPutThereWhileItWasShut) {
    hang("gap + wide - wide * cos(lift)", "0 - wide * sin(lift)");
    add("Gate top", {30, 10, 5}, "3", "2", false);
    MODL_feature* const next = add("Gate top", {60, 10, 5}, "3", "2", false);
    write({{next->GetExpression("x"), "wide - 45"}});
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.x, 45, 1e-6);
    write({{gap, "20"}});
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.x, 45 + 10, 1e-6);
}
// What its formula leaves out takes the bore along, and that goes round the post's corner.
TEST_F(HingedGate, TakesABoreInItsFlapAlongThatCountsOnItsWidthAlone) {
    hang("gap * cos(lift)", "gap * sin(lift)");
    MODL_feature* base = make("Sketch", {}, {{"depth", 20}, {"width", 60}, {"x", 100}, {"y", 0}}, "Flap base");
    make("Extrude", {base}, {{"height", 5}}, "Flap");
    ASSERT_EQ(UPDATE_do_update(), 0);
    RM_entity *gate = find("Gate base side 1"), *edge = find("Flap base side 1");
    hold(base, RPO_angular, {gate}, {edge}, 0);
    for (const RPO_method_e method : {RPO_horizontal, RPO_vertical})
        hold(base, method, {gate, RPO_end, true}, {edge, RPO_end}, 0);
    MODL_feature* const bore = add("Flap top", {140, 10, 5}, "3", "2", false);
    write({{bore->GetExpression("x"), "wide + 60"}});
    for (const int angle : {45, 90, 0}) {
        write({{lift, std::to_string(angle)}});
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree);
        const Zelt::Vec3 at = MODL_ask_own_start(bore)->origin;
        EXPECT_NEAR(at.x, 150 * c - 10 * s, 1e-6) << angle;
        EXPECT_NEAR(at.y, 150 * s + 10 * c, 1e-6) << angle;
    }
}
