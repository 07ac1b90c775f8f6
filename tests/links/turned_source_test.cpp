// What stands on a linked body goes with that when its source turns.
#include <numbers>

#include "featureops/datum.h"
#include "featureops/feature_types.h"
#include "featureops/hole.h"
#include "numerix/to_zelt.h"
#include "shapeops/extract_utils.h"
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
    void expect_all_to_stay(double tolerance);

    const EXTRACT_link* made = nullptr;
};

Zelt::Vec3 TurnedSource::middle(const std::string& face) const {
    const auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
    return mass(copy->GetShape())->axes.origin;
}

MODL_feature* TurnedSource::put_boss_on(const std::string& face) const {
    auto* copy = TAG_ask<RM_entity>(made->GetOutput(find(face)->tag()));
    EXPECT_EQ(MODL_create_hole({copy, Math::to_point(middle(face)), "0.2", "0.1", true}), "");
    EXPECT_EQ(UPDATE_do_update(), 0);
    return static_cast<MODL_feature*>(FREC_ask_features_of_part(target).back());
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

// They count from the part's origin, which lies far away.
void TurnedSource::expect_all_to_stay(double tolerance) {
    EXTRACT_link* body = link("Turned body");
    made = body;
    const std::string face = "Turned side 1";
    MODL_feature* boss = put_boss_on(face);
    EXP_create(target, "far", boss->GetExpression("x")->GetFormula());
    ASSERT_TRUE(EXP_edit(boss->GetExpression("x"), "far"));
    std::string reason;
    MODL_feature* datum =
        DATUM_offset_plane::Create(TAG_ask<RM_entity>(made->GetOutput(find(face)->tag())), "0", &reason);
    ASSERT_EQ(UPDATE_do_update(), 0);
    const Zelt::Vec3 before = MODL_ask_own_start(boss)->origin, on_datum = before - MODL_ask_own_start(datum)->origin;
    const double x = dot(on_datum, MODL_ask_own_start(datum)->x), y = dot(on_datum, MODL_ask_own_start(datum)->y);

    const double angle = std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    const Zelt::Frame tilted{{200, 0, 0}, {c, s, 0}, {-s, c, 0}, {0, 0, 1}};
    MODL_feature* supplied =
        MODL_create_body(source, "Supplied", *Zelt::moved(Zelt::block(1, {}, {40, 20, 10})->shape, tilted));
    ASSERT_EQ(UPDATE_do_update(), 0);
    for (const tag_t other : {supplied->GetBody()->tag(), find("Turned body")->tag()}) {
        ASSERT_EQ(body->Redefine({.sources = {picked(other)}}), 0);
        ASSERT_EQ(UPDATE_do_update(), 0);
        EXPECT_LT(length(MODL_ask_own_start(boss)->origin - before), tolerance);
        EXPECT_LT(length((*MODL_ask_own_start(datum))({x, y}) - before), tolerance);
        EXPECT_EQ(boss->GetExpression("x")->GetFormula(), "far");
    }
    EXPECT_LT(length(MODL_ask_own_start(boss)->origin - before), tolerance / 100);  // back again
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

TEST_F(TurnedSource, LeavesAllWhereItIsWhenAnotherSourceHasItsFaceTilted) { expect_all_to_stay(0.4); }
TEST_F(TurnedSourceOfInches, LeavesAllWhereItIsWhenAnotherSourceHasItsFaceTilted) { expect_all_to_stay(0.4 / 25.4); }

// A rafter of 100 x 10, seen from its side: its corners, and then turned about a point beside it.
struct Rafter {
    std::array<std::array<double, 2>, 4> corners;
    double degrees = 0;
};
MODL_given_s copy_of(const Rafter& rafter, const std::string& source) {
    const double angle = rafter.degrees * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
    const Zelt::Frame place{{30, -20, 0}, {c, s, 0}, {-s, c, 0}, {0, 0, 1}};
    const auto corner = [&](std::size_t i) { return place({rafter.corners[i % 4][0], rafter.corners[i % 4][1], 0}); };
    Zelt::Profile outline;
    for (std::size_t i = 0; i < 4; ++i)
        outline.push_back({source + std::to_string(i), *Zelt::line(corner(i), corner(i + 1))});
    const Zelt::Body body = *Zelt::extrude(1, outline, {0, 0, 6});
    MODL_given_s copy{.body = body.shape};
    for (const auto& face : body.faces) copy.pieces.push_back({face.id, face.shape});
    return copy;
}

TEST(AnotherSource, IsTurnedWhereOneTurnLeadsMostOfItThere) {
    const Rafter before{{{{0, 0}, {100, 0}, {100, 10}, {0, 10}}}};
    const struct {
        const char* what;
        Rafter now;
        bool turned;
    } cases[] = {
        {"as it was", before, false},
        {"longer and higher", {{{{0, 0}, {130, 0}, {130, 14}, {0, 14}}}}, false},
        {"one end leans", {{{{0, 0}, {100, 0}, {95, 10}, {0, 10}}}}, false},
        {"both ends lean", {{{{5, 0}, {105, 0}, {100, 10}, {0, 10}}}}, false},
        {"tapered", {{{{0, 0}, {100, 2}, {100, 8}, {0, 10}}}}, false},
        {"turned a little", {before.corners, 2}, true},
        {"turned much", {before.corners, 140}, true},
        {"upright", {{{{0, 0}, {10, 0}, {10, 100}, {0, 100}}}}, true},
        {"turned and longer", {{{{0, 0}, {130, 0}, {130, 10}, {0, 10}}}, 5}, true},
        {"turned, with its ends upright", {{{{0, 0}, {100, 0}, {101, 10}, {1, 10}}}, 5.710593137499643}, true},
    };
    for (const auto& [what, now, turned] : cases)
        EXPECT_EQ(EXTRACT_has_turned(copy_of(before, "first "), copy_of(now, "next ")), turned) << what;

    // Half a turn would lead all of it there, too; but only its ends look another way.
    const Rafter leaning{{{{0, 0}, {100, 0}, {105, 10}, {5, 10}}}}, back{{{{7, 0}, {137, 0}, {130, 14}, {0, 14}}}};
    EXPECT_FALSE(EXTRACT_has_turned(copy_of(leaning, "first "), copy_of(back, "next ")));

    const Rafter half_turned{before.corners, 180};  // which only shows where its faces are known
    EXPECT_TRUE(EXTRACT_has_turned(copy_of(before, "first "), copy_of(half_turned, "first ")));
}

TEST(AnotherSource, HasOnlyGotOtherSizesWhereItsBoresAreInPlace) {
    using Bores = std::vector<std::array<double, 2>>;
    const auto copy_of = [](double width, double depth, const Bores& bores) {
        MODL_given_s copy{.body = Zelt::block(1, {}, {width, depth, 10})->shape};
        for (const auto& [x, y] : bores) {
            const Zelt::Body bore = *Zelt::cylinder(2, {{x, y, 4}}, 3, 6);
            copy.pieces.push_back({"face" + std::to_string(copy.pieces.size()), Zelt::shape_of(bore, "2:side")});
        }
        return copy;
    };
    const struct {
        const char* what;
        Bores before, now;
        bool turned;
    } cases[] = {
        {"in place", {{10, 10}, {30, 20}}, {{10, 10}, {30, 20}}, false},
        {"in place, and one is new", {{10, 10}, {30, 20}}, {{10, 10}, {30, 20}, {10, 50}}, false},
        {"turned to the left", {{10, 10}, {30, 20}}, {{30, 10}, {20, 30}}, true},
        {"turned to the right", {{10, 10}, {30, 20}}, {{10, 50}, {20, 30}}, true},
        {"in all corners", {{5, 5}, {55, 5}, {5, 35}, {55, 35}}, {{5, 5}, {35, 5}, {5, 55}, {35, 55}}, true},
        {"none", {}, {}, true},
    };
    for (const auto& [what, before, now, turned] : cases)
        EXPECT_EQ(EXTRACT_has_turned(copy_of(60, 40, before), copy_of(40, 60, now)), turned) << what;
}

}  // namespace
