// What stands on a linked body goes with that when its source turns, and to where another one begins.
#include "featureops/feature_types.h"
#include "featureops/hole.h"
#include "numerix/to_zelt.h"
#include "shapeops/extract_match.h"
#include "tests/support/two_parts.h"

using namespace QDS;

namespace {

class TurnedSource : public TwoParts {
protected:
    MODL_feature* turned =
        make("Block", {}, {{"angle", 0}, {"depth", 20}, {"height", 10}, {"width", 40}, {"x", 200}}, "Turned");

    explicit TurnedSource(PART_units_t target_units = PART_metric) : TwoParts(target_units) { UPDATE_do_update(); }
    void turn(double angle) { EXPECT_EQ(set(turned, 0, std::to_string(angle)), 0); }
    Zelt::Vec3 middle(const std::string& face) const;  // of its copy
    MODL_feature* put_boss_on(const std::string& face) const;
    void expect_in_middle(MODL_feature* boss, const std::string& face) const;
    void expect_bosses_to_go_along();

    const EXTRACT_link* made = nullptr;
};

Zelt::Vec3 TurnedSource::middle(const std::string& face) const {
    const auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
    return mass(copy->GetShape())->axes.origin;
}

MODL_feature* TurnedSource::put_boss_on(const std::string& face) const {
    auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
    const auto made = MODL_create_hole({copy, Math::to_point(middle(face)), "0.2", "0.1", true});
    EXPECT_TRUE(made);
    EXPECT_EQ(UPDATE_do_update(), 0);
    return *made;
}

void TurnedSource::expect_in_middle(MODL_feature* boss, const std::string& face) const {
    EXPECT_NEAR(length(MODL_ask_own_start(boss)->origin - middle(face)), 0, 1e-6) << face;
}

void TurnedSource::expect_bosses_to_go_along() {
    turn(20);
    made = link("Turned body");
    std::map<std::string, MODL_feature*> bosses;
    for (const std::string face : {"Turned side 1", "Turned side 2", "Turned top"}) bosses[face] = put_boss_on(face);
    for (const double angle : {20, 65, 170, -80, 20}) {
        SCOPED_TRACE(angle);
        turn(angle);
        for (const auto& [face, boss] : bosses) expect_in_middle(boss, face);
    }
}

struct TurnedSourceOfInches : TurnedSource {
    TurnedSourceOfInches() : TurnedSource(PART_english) {}
};

TEST_F(TurnedSource, TakesAlongTheBossesOnItsLink) { expect_bosses_to_go_along(); }
TEST_F(TurnedSourceOfInches, TakesAlongTheBossesOnItsLink) { expect_bosses_to_go_along(); }

// Its values say where it will be, and nothing that was built in this session where it is.
TEST_F(TurnedSource, TakesAlongWhatWasPutOnItsLinkWhileItsUpdateWaited) {
    turn(20);
    DUC_delay_model(source, true);
    turn(80);
    save_and_close_all();
    part = source = open("source");
    target = open("target");
    made = link({.sources = {find("Turned body")->tag()}});
    const Zelt::Vec3 before = middle("Turned side 2");
    MODL_feature* boss = put_boss_on("Turned side 2");
    DUC_delay_model(source, false);
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_GT(length(middle("Turned side 2") - before), 1);
    expect_in_middle(boss, "Turned side 2");
}

TEST_F(TurnedSource, TakesThemToWhereAnotherOneBegins) {
    make("Block", {}, {{"angle", 70}, {"depth", 20}, {"height", 5}, {"width", 40}, {"x", -50}}, "Other");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXTRACT_link* body = link("Turned body");
    made = body;
    MODL_feature* boss = put_boss_on("Turned top");
    ASSERT_EQ(body->Redefine({.sources = {picked("Other body")}}), 0);
    ASSERT_EQ(UPDATE_do_update(), 0);
    expect_in_middle(boss, "Other top");
}

// A supplied body says nothing about where it begins.
TEST_F(TurnedSource, LeavesThemWhereTheyAreForABodyWithoutFeaturesAndBack) {
    EXTRACT_link* body = link("Turned body");
    made = body;
    MODL_feature* boss = put_boss_on("Turned top");
    const Zelt::Vec3 before = middle("Turned top");
    MODL_feature* supplied = MODL_create_body(source, "Supplied", Zelt::block(1, {{190, -5, 0}}, {60, 30, 10})->shape);
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const tag_t other : {supplied->GetBody()->tag(), find("Turned body")->tag()}) {
        ASSERT_EQ(body->Redefine({.sources = {picked(other)}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_LT(length(MODL_ask_own_start(boss)->origin - before), 1e-6);
    }
}

TEST(AnotherSource, LiesTurnedWhereItsBoresSayThat) {
    struct Bore {
        double x, y, radius = 3;
    };
    using Bores = std::vector<Bore>;
    const auto copy_of = [](double width, double depth, const Bores& bores) {
        const Zelt::Body block = *Zelt::block(1, {}, {width, depth, 10});
        Zelt::Copy copy{block.shape, {block.faces.front().shape}};
        for (const auto& [x, y, radius] : bores)
            copy.pieces.push_back(Zelt::shape_of(*Zelt::cylinder(2, {{x, y, 4}}, radius, 6), "2:side"));
        return copy;
    };
    struct Case {
        const char* what;
        Bores before, now;
        bool turned;
    };
    const Case upright[] = {
        {"in place", {{10, 10}, {30, 20}}, {{10, 10}, {30, 20}}, false},
        {"in place, and one is new", {{10, 10}, {30, 20}}, {{10, 10}, {30, 20}, {10, 50}}, false},
        {"turned to the left", {{10, 10}, {30, 20}}, {{30, 10}, {20, 30}}, true},
        {"turned to the right", {{10, 10}, {30, 20}}, {{10, 50}, {20, 30}}, true},
        {"in all corners", {{5, 5}, {55, 5}, {5, 35}, {55, 35}}, {{5, 5}, {35, 5}, {5, 55}, {35, 55}}, true},
        {"none", {}, {}, true},
    };
    const Case of_same_sizes[] = {
        {"in place", {{10, 10}, {30, 20}}, {{10, 10}, {30, 20}}, false},
        {"one has moved", {{10, 10}, {30, 20}}, {{15, 10}, {30, 20}}, false},
        {"by half a turn", {{10, 10}, {30, 20}}, {{50, 30}, {30, 20}}, true},
        {"whose sizes and places disagree",
         {{23, 30, 2}, {52, 28, 2}, {27, 10, 1}, {17, 31}},
         {{37, 10, 2}, {8, 12, 2}, {33, 30, 1}, {43, 9}},
         true},
        {"mirrored", {{10, 10}, {30, 20}}, {{50, 10}, {30, 20}}, true},
        {"in all corners", {{5, 5}, {55, 5}, {5, 35}, {55, 35}}, {{5, 5}, {55, 5}, {5, 35}, {55, 35}}, false},
        {"none", {}, {}, false},
    };
    for (const auto& [what, before, now, turned] : upright)
        EXPECT_EQ(EXTRACT_match_places(copy_of(40, 60, now), copy_of(60, 40, before), 0).turns, turned) << what;
    for (const auto& [what, before, now, turned] : of_same_sizes)
        EXPECT_EQ(EXTRACT_match_places(copy_of(60, 40, now), copy_of(60, 40, before), 0).turns, turned) << what;
}

TEST(AnotherSource, HasABoreInPlaceThatAnotherHasPassedWhileAllGotDeeper) {
    const auto copy_of = [](double height, double passing) {
        Zelt::Copy copy{Zelt::block(1, {}, {60, 40, height})->shape, {}};
        for (const double x : {30.0, passing})
            copy.pieces.push_back(Zelt::shape_of(*Zelt::cylinder(2, {{x, 20, 0}}, 3, height), "2:side"));
        return copy;
    };
    EXPECT_EQ(EXTRACT_match_places(copy_of(8, 40), copy_of(5, 20), 0).formers.at(0).number, 0);
}

TEST(AnotherSource, HasMovedUnlessMoreOfItIsInPlace) {
    const auto copy_of = [](double from, double bore) {
        Zelt::Copy copy{Zelt::block(1, {{from, 0, 0}}, {60, 40, 10})->shape, {}};
        for (const double x : {bore, bore + 20})
            copy.pieces.push_back(Zelt::shape_of(*Zelt::cylinder(2, {{x, 20, 0}}, 3, 10), "2:side"));
        return copy;
    };
    EXPECT_EQ(EXTRACT_match_places(copy_of(10, 30), copy_of(0, 20), 0).way.x, 10);
    // Longer at one end, shorter at the other.
    EXPECT_EQ(EXTRACT_match_places(copy_of(10, 20), copy_of(0, 20), 0).way.x, 0);
}

}  // namespace
