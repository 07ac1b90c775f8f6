// A hole whose place has a formula, on a body that turns, moves and grows.
#include <cmath>

#include "featureops/datum.h"
#include "featureops/moved_twice.h"
#include "modelstore/duc.h"
#include "numerix/angles.h"
#include "tests/platform/carried.h"
#include "undoledger/undo.h"

using namespace QDS;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Who writes a formula for the place where the hole is thinks of the part's axes. Where it counts on what moves the
// body, too, it says where the hole stands.
class PlacedByFormula : public Carried {
protected:
    using Formulas = std::vector<std::pair<EXP_generic*, std::string>>;
    void write(const Formulas& formulas) {
        for (const auto& [expression, formula] : formulas) EXPECT_TRUE(EXP_edit(expression, formula)) << formula;
        EXPECT_EQ(UPDATE_do_update(), 0);
    }
    EXP_generic* name(MODL_feature* feature, const char* role, const std::string& name) {
        EXP_generic* expression = feature->GetExpression(role);
        EXPECT_TRUE(EXP_rename(expression, name));
        return expression;
    }
    // The body "Upper", on a datum plane over a face; answers its sketch.
    MODL_feature* put_upper_on(const std::string& face, double width, double x, double y) {
        std::string reason;
        MODL_feature* plane = DATUM_offset_plane::Create(find(face), "1", &reason);
        EXPECT_TRUE(plane) << reason;
        MODL_feature* base =
            make("Sketch", {plane}, {{"depth", 40}, {"width", width}, {"x", x}, {"y", y}}, "Upper base");
        make("Extrude", {base}, {{"height", 20}}, "Upper");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    MODL_feature* put_panel() {  // to be held by dimensions; answers its sketch
        MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Panel base");
        make("Extrude", {base}, {{"height", 3}}, "Panel");
        EXPECT_EQ(UPDATE_do_update(), 0);
        return base;
    }
    double stands(const std::string& hole = "") const {  // along the part's x
        return MODL_ask_own_start(hole.empty() ? last() : named(hole))->origin.x;
    }

    EXP_generic *const offset = name(sketch, "x", "offset"), *const width = name(sketch, "width", "width");
};

TEST_F(PlacedByFormula, OnlyWhereItCountsOnWhatMovesTheBody) {
    EXP_create(part, "edge", "offset");
    EXP_create(part, "other", "10");
    write({{sketch->GetExpression("y"), "other"}});  // which moves it at right angles to the formula
    struct Case {
        const char* formula;
        double wanted;  // with an offset of 12 for 5, and a width of 80 for 60
    };
    for (const auto& [formula, wanted] :
         {Case{"30", 37}, {"width / 2", 47}, {"other + 20", 37}, {"offset + 20", 32}, {"edge + width / 2 - 1", 51}}) {
        write({{add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x"), formula}});
        write({{offset, "12"}, {width, "80"}});
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        write({{offset, "5"}, {width, "60"}});
    }
}

// The width has to do with the drawer's way, but moves nothing while that is shut.
TEST_F(PlacedByFormula, InADrawerThatWasShut) {
    EXP_generic* const open = EXP_create(part, "open", "0");
    write({{offset, "open * width"}});
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    std::vector<tag_t> told;
    const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
    struct Case {
        const char* formula;
        double wanted;  // half open, with a width of 80 for 60
    };
    for (const auto& [formula, wanted] : {Case{"width / 2", 80},
                                          {"open * width + 20", 60},
                                          {"offset + width / 2", 80},
                                          {"if (open > 0) (70) else (20)", 70}}) {
        write({{x, "offset + 20"}});  // says where it stands, unlike some of those that come in its place
        write({{x, formula}});
        write({{open, "0.5"}});
        write({{width, "80"}});
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        write({{open, "0"}, {width, "60"}});
    }
    EXPECT_THAT(told, IsEmpty());
}

// What counts on such a bore or boss, whichever was written first, keeps its distance from it.
TEST_F(PlacedByFormula, BesideABossInADrawerThatWasShut) {
    EXP_generic* const open = EXP_create(part, "open", "0");
    write({{offset, "open * width"}});
    const std::string boss = add("Body top", {30, 33, 20}, "12", "5", true)->GetUserObjectName();
    EXP_generic* const place = name(named(boss), "x", "place");
    const std::string beside = add("Body top", {40, 13, 20}, "3", "2", false)->GetUserObjectName();
    const std::string on_it = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetUserObjectName();
    write({{named(beside)->GetExpression("x"), "width - place + 10"}});
    write({{place, "width / 2"}});
    write({{named(on_it)->GetExpression("x"), "place + 1"}});
    for (const auto& [opened, wide, middle] : {std::array{0.5, 60., 60.}, {0.5, 80., 80.}, {0.25, 80., 60.}}) {
        write({{open, std::to_string(opened)}, {width, std::to_string(wide)}});
        EXPECT_NEAR(stands(boss), middle, 1e-6);
        EXPECT_NEAR(stands(beside), middle + 10, 1e-6);
        EXPECT_NEAR(stands(on_it), middle + 1, 1e-6);
    }
}

// "width / 2" may mean either. Whoever thinks of the other hears of it where it shows.
TEST_F(PlacedByFormula, ToldWhereItLeavesItsBody) {
    EXP_generic* const open = EXP_create(part, "open", "0");
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    std::vector<bool> stays;
    const Connection heard = MODL_when_left_body().connect([&](tag_t feature, const EXP_generic* place, bool is_there) {
        EXPECT_EQ(std::pair(feature, place), std::pair(last()->tag(), static_cast<const EXP_generic*>(x)));
        stays.push_back(is_there);
    });
    struct Case {
        const char *body, *written_at, *formula;
        Formulas changes;
        std::vector<bool> told;
        double wanted;  // of a width of 60
    };
    for (const auto& [body, written_at, formula, changes, told, wanted] :
         {Case{"open * width", "0.2", "width / 2", {{open, "0"}}, {true}, 30},
          {"open * width", "0", "width / 2", {{open, "0.5"}}, {}, 60},
          {"open * width", "0", "width / 2", {{open, "0.5"}, {x, "width / 2 + 5"}}, {false}, 35},
          {"open * width", "0.5", "offset + 20", {{open, "0.2"}}, {}, 32},
          {"open * width", "0.5", "50", {{open, "0.2"}}, {}, 32},
          {"80 - width", "0", "offset + width - 10", {{width, "50"}, {width, "60"}}, {}, 70}}) {  // its far end stays
        write({{x, "offset + 20"}});
        write({{offset, body}, {open, written_at}});
        write({{x, formula}});
        stays.clear();
        for (const auto& change : changes) write({change});
        EXPECT_EQ(stays, told) << body << ", " << formula;
        EXPECT_NEAR(stands(), wanted, 1e-6) << body << ", " << formula;
    }
}

TEST_F(PlacedByFormula, UndoneSavedAndWrittenAnew) {
    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    const std::string called = hole->GetUserObjectName();
    write({{hole->GetExpression("x"), "offset + 20"}});
    UNDO_QD_set_mark(UNDO_visible, "Offset");
    write({{offset, "12"}});
    EXPECT_NEAR(stands(called), 32, 1e-6);
    UNDO_undo_latest();
    write({});
    EXPECT_NEAR(stands(called), 25, 1e-6);
    write({{offset, "9"}});
    save_and_open(&part);
    EXP_generic *const at = EXP_generic_ask_exp_of_var(part, "offset"), *const x = named(called)->GetExpression("x");
    write({{at, "10"}});
    EXPECT_NEAR(stands(called), 30, 1e-6);
    write({{x, "30"}});  // a number goes along from here on
    EXPECT_NEAR(stands(called), 30, 1e-6);
    write({{at, "12"}});
    EXPECT_NEAR(stands(called), 32, 1e-6);
}

// As in a copy that follows another size than its original.
TEST_F(PlacedByFormula, WhereBodyAndHoleChangeToAnotherSize) {
    EXP_create(part, "low", "5");
    EXP_generic* const high = EXP_create(part, "high", "11");
    for (const bool is_hole_first : {false, true}) {
        write({{offset, "low"}});
        EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
        write({{x, "low + 20"}});
        if (is_hole_first) write({{x, "high + 20"}});
        write({{offset, "high"}});
        if (!is_hole_first) write({{x, "high + 20"}});
        EXPECT_NEAR(stands(), 31, 1e-6) << is_hole_first;
        write({{high, "13"}});
        EXPECT_NEAR(stands(), 33, 1e-6) << is_hole_first;
        write({{high, "11"}});
    }
}

// The body has carried the hole while the two counted on different sizes.
TEST_F(PlacedByFormula, OnceItSharesASizeWithTheBodyAgain) {
    EXP_create(part, "low", "5");
    EXP_generic* const high = EXP_create(part, "high", "11");
    write({{offset, "low"}});
    EXP_generic* const x = add("Body top", middle("Body top"), "3", "2", false)->GetExpression("x");
    write({{x, "low + 20"}});
    write({{x, "high + 20"}});
    write({{offset, "7"}});
    EXPECT_NEAR(stands(), 33, 1e-6);
    write({{offset, "high"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    write({{offset, "7"}});
    write({{high, "7"}});
    write({{offset, "high"}});  // which moves nothing
    EXPECT_NEAR(stands(), 23, 1e-6);
    write({{x, "20 + high"}});
    EXPECT_NEAR(stands(), 27, 1e-6);
}

// One number goes along and is written anew, the other has a formula.
TEST_F(PlacedByFormula, AnEditThatMovesItsBodyAwayAndBackLeavesItsPlace) {
    EXP_generic* const aside = name(sketch, "y", "aside");
    write({{aside, "3"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "30"}, {hole->GetExpression("y"), "aside + 20"}});
    {
        const MODL_way_back way_back;
        write({{offset, "9"}, {aside, "8"}});
        write({{offset, "5"}, {aside, "3"}});
    }
    EXPECT_NEAR(stands(), 30, 1e-6);
    write({{offset, "6"}});
    EXPECT_NEAR(stands(), 31, 1e-6);
    EXPECT_NEAR(*hole->GetParameter("x"), 31, 1e-9);
}

// It was put on a tilted body, so its numbers are places in the part.
TEST_F(PlacedByFormula, WhereBothNumbersCountOnTheAngleOfItsBody) {
    EXP_generic* const slope = EXP_create(part, "slope", "10");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{slope, "15"}});
    write({{hole->GetExpression("x"), "slope + 15"}, {hole->GetExpression("y"), "slope + 10"}});
    const auto expect_at = [&](double x, double y) {
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, x, 1e-6);
        EXPECT_NEAR(at.y, y, 1e-6);
    };
    expect_at(30, 25);
    for (const int angle : {20, 0, 30}) {
        write({{slope, std::to_string(angle)}});
        expect_at(angle + 15, angle + 10);
    }
    write({{offset, "9"}});  // on which they don't count
    expect_at(49, 40);
    write({{offset, "7"}, {slope, "20"}});
    expect_at(37, 30);
    write({{hole->GetExpression("x"), "slope + 16"}});
    expect_at(36, 30);
    write({{hole->GetExpression("x"), "slope + 17"}, {offset, "11"}, {slope, "25"}});
    expect_at(42, 35);
}

TEST_F(PlacedByFormula, WhereOneNumberCountsOnTheAngleOfABodyThatLayStraight) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20 + slope/10"}, {hole->GetExpression("y"), "rise + 15"}});
    for (const int angle : {20, -20, 0}) {
        write({{slope, std::to_string(angle)}});
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, 25 + angle / 10., 1e-6) << angle;
        EXPECT_NEAR(at.y, 18, 1e-6) << angle;
    }
}

// The other one is a mere number, which goes along. A third bore counts on that, and a fourth stands 10 further along
// the body than the first two, whose numbers count as if the body weren't turned.
TEST_F(PlacedByFormula, WhereOneNumberCountsOnTheAngleAndTheOtherGoesAlong) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature *const mere = add("Body top", middle("Body top"), "3", "2", false),
                        *const hole = add("Body top", middle("Body top"), "4", "2", false),
                        *const beside = add("Body top", middle("Body top"), "5", "2", false);
    name(mere, "x", "mere_x");
    name(mere, "y", "mere_y");
    write({{hole->GetExpression("x"), "offset + 30*cos(slope) - 20*sin(slope)"}});
    write({{beside->GetExpression("x"), "mere_x + 10*cos(slope)"},
           {beside->GetExpression("y"), "mere_y + 10*sin(slope)"}});
    for (const auto& [at, angle] : {std::pair{5, 20}, {5, -20}, {9, 60}, {9, 90}, {9, 200}, {5, 0}}) {
        SCOPED_TRACE(angle);
        write({{offset, std::to_string(at)}, {slope, std::to_string(angle)}});
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree), x = at + 30 * c - 20 * s,
                     y = 3 + 30 * s + 20 * c;
        for (const auto& [one, further] : {std::pair{mere, 0}, {hole, 0}, {beside, 10}}) {
            EXPECT_NEAR(MODL_ask_own_start(one)->origin.x, x + further * c, 1e-6) << one->GetUserObjectName();
            EXPECT_NEAR(MODL_ask_own_start(one)->origin.y, y + further * s, 1e-6) << one->GetUserObjectName();
        }
        EXPECT_NEAR(*hole->GetParameter("y"), y, 1e-6);
    }
}

// Its bolts have mere numbers. They turn about it with the body, also where the boss gets its formulas only then.
TEST_F(PlacedByFormula, BoltsOfABossThatCountsOnTheAngle) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    for (const auto& [first, along] : {std::pair{0, 30}, {30, 12}}) {
        SCOPED_TRACE(first);
        const Math::Point3 at = middle("Body top") + Math::Vector3{along - 30.0, 0, 0};
        MODL_feature* const boss = add("Body top", at, "16", "5", true);
        const std::string top = boss->GetUserObjectName() + " top", bolt_x = "bolt_x" + std::to_string(first),
                          bolt_y = "bolt_y" + std::to_string(first), u = std::to_string(along);
        MODL_feature *const bolt = add(top, middle(top) + Math::Vector3{4, 0, 0}, "1", "2", false), *const beside =
                                                                                                        add(top,
                                                                                                            middle(top),
                                                                                                            "1", "2",
                                                                                                            false);
        name(bolt, "x", bolt_x);
        name(bolt, "y", bolt_y);
        write({{slope, std::to_string(first)}});
        write({{boss->GetExpression("x"), "offset + " + u + "*cos(slope) - 20*sin(slope)"},
               {boss->GetExpression("y"), "3 + " + u + "*sin(slope) + 20*cos(slope)"},
               {beside->GetExpression("x"), bolt_x + " - 2*cos(slope)"},
               {beside->GetExpression("y"), bolt_y + " - 2*sin(slope)"}});
        for (const auto& [x, angle] : {std::pair{5, first}, {5, 40}, {9, 40}, {7, 100}, {5, 0}}) {
            SCOPED_TRACE(angle);
            write({{offset, std::to_string(x)}, {slope, std::to_string(angle)}});
            const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree);
            for (const auto& [one, further] : {std::pair{boss, 0}, {bolt, 4}, {beside, 2}}) {
                const Zelt::Vec3 stands = MODL_ask_own_start(one)->origin;
                EXPECT_NEAR(stands.x, x + (along + further) * c - 20 * s, 1e-6) << one->GetUserObjectName();
                EXPECT_NEAR(stands.y, 3 + (along + further) * s + 20 * c, 1e-6) << one->GetUserObjectName();
            }
        }
    }
}

// A boss with its bolt, whose face is gone meanwhile and which has mere numbers, and a bore; also together with the
// body.
TEST_F(PlacedByFormula, WhereItWasSuppressedWhileItsBodyTurnedAndThenMoved) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const boss = add("Body top", middle("Body top"), "16", "5", true);
    const std::string top = boss->GetUserObjectName() + " top";
    MODL_feature* const bolt = add(top, middle(top) + Math::Vector3{4, 0, 0}, "1", "2", false);
    MODL_feature* const bore = add("Body top", {50, 23, 20}, "3", "2", false);
    write({{boss->GetExpression("x"), "offset + 30"},  // and a mere number for "y"
           {bore->GetExpression("x"), "offset + 45*cos(slope) - 20*sin(slope)"},
           {bore->GetExpression("y"), "3 + 45*sin(slope) + 20*cos(slope)"}});
    for (const std::vector<MODL_feature*>& left_out : {std::vector{boss, bolt, bore}, {body}}) {
        SCOPED_TRACE(left_out.size());
        for (MODL_feature* one : left_out) one->SetSuppressed(true);
        write({{slope, "30"}});
        write({{offset, "50"}});
        for (MODL_feature* one : left_out) one->SetSuppressed(false);
        EXPECT_EQ(UPDATE_do_update(), 0);
        for (const auto& [one, along] : {std::pair{boss, 30}, {bolt, 34}, {bore, 45}}) {
            const Zelt::Vec3 at = MODL_ask_own_start(one)->origin;
            EXPECT_NEAR(at.x, 50 + along * std::cos(30 * Math::degree) - 10, 1e-6) << one->GetUserObjectName();
            EXPECT_NEAR(at.y, 3 + along / 2. + 20 * std::cos(30 * Math::degree), 1e-6) << one->GetUserObjectName();
        }
        write({{slope, "0"}, {offset, "5"}});
    }
}

// A forearm that turns at the end of an arm, which turns, too.
TEST_F(PlacedByFormula, WhereTwoAnglesTurnTheBody) {
    EXP_generic *const slope = EXP_create(part, "slope", "0"), *const bend = EXP_create(part, "bend", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const forearm = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Forearm base");
    make("Extrude", {forearm}, {{"height", 3}}, "Forearm");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const RPO_reference_s elbow{find("Base side 1"), RPO_end, true}, end{find("Forearm base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(forearm, RPO_angular, {find("Base side 1")}, {find("Forearm base side 1")}, 0)->GetExpression();
    hold(forearm, RPO_point_onto_point, elbow, end, 0);
    write({{turn, "bend"}});
    MODL_feature *const hole = add("Forearm top", middle("Forearm top"), "3", "2", false), *const other = add(
                                                                                               "Forearm top",
                                                                                               middle("Forearm top"),
                                                                                               "4", "2", false);
    const std::string x = "offset + width*cos(slope) + 25*cos(slope + bend) - 5*sin(slope + bend)",
                      y = "rise + width*sin(slope) + 25*sin(slope + bend) + 5*cos(slope + bend)";
    write({{hole->GetExpression("x"), x}, {hole->GetExpression("y"), y}, {other->GetExpression("y"), y}});
    for (const auto& [arm, first, second] :
         {std::tuple{60, 10, 0}, {60, 10, 30}, {80, -40, 75}, {80, 30, -30}, {60, 0, 0}}) {
        write({{width, std::to_string(arm)}, {slope, std::to_string(first)}, {bend, std::to_string(second)}});
        const double turned = first * Math::degree, both = (first + second) * Math::degree;
        for (MODL_feature* one : {hole, other}) {
            const Zelt::Vec3 at = MODL_ask_own_start(one)->origin;
            EXPECT_NEAR(at.x, 5 + arm * std::cos(turned) + 25 * std::cos(both) - 5 * std::sin(both), 1e-6) << second;
            EXPECT_NEAR(at.y, 3 + arm * std::sin(turned) + 25 * std::sin(both) + 5 * std::cos(both), 1e-6) << second;
        }
    }
}

TEST_F(PlacedByFormula, InTheMiddleOfAStrutWhoseLengthFollowsFromItsAngle) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}, {width, "60 / cos(slope)"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + width / 2"}, {hole->GetExpression("y"), "rise + 10"}});
    for (const int angle : {20, -20, 0}) {
        write({{slope, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, 35 - 10 * std::sin(turned), 1e-6) << angle;
        EXPECT_NEAR(at.y, 3 + 30 * std::tan(turned) + 10 * std::cos(turned), 1e-6) << angle;
    }
}

// The upper body moves by numbers of its own, and with the lower one.
TEST_F(PlacedByFormula, WhatLiesBelowTakesTheHoleAlong) {
    MODL_feature* upper = put_upper_on("Body top", 90, 5, 3);
    EXP_generic* const aside = name(upper, "x", "aside");
    MODL_feature* hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "aside + 20"}});
    write({{aside, "9"}});
    EXPECT_NEAR(stands(), 29, 1e-6);
    write({{offset, "8"}});
    EXPECT_NEAR(stands(), 32, 1e-6);
    hole->SetSuppressed(true);
    write({{aside, "10"}});
    write({{offset, "5"}});
    hole->SetSuppressed(false);
    write({{aside, "11"}, {offset, "6"}});
    EXPECT_NEAR(stands(), 32, 1e-6);
}

// By sizes that its former formula left out, or that change in the same step.
TEST_F(PlacedByFormula, WhateverHasCarriedItBeforeTheFormulaWasWritten) {
    EXP_generic* const aside = name(put_upper_on("Body top", 90, 5, 3), "x", "aside");
    EXP_generic* const x = add("Upper top", middle("Upper top"), "3", "2", false)->GetExpression("x");
    struct Step {
        Formulas written;
        double wanted;
    };
    for (const auto& [written, wanted] : {Step{{{x, "aside + 20"}}, 25},
                                          {{{offset, "8"}}, 28},
                                          {{{x, "aside + 20"}}, 28},  // the same again
                                          {{{x, "20 + aside"}}, 25},
                                          {{{offset, "5"}}, 22},
                                          {{{x, "aside + 21"}, {offset, "9"}, {aside, "6"}}, 27},
                                          {{{offset, "10"}, {aside, "7"}}, 29}}) {
        write(written);
        EXPECT_NEAR(stands(), wanted, 1e-6) << wanted;
    }
}

// Its formula says nothing of how the body moves.
TEST_F(PlacedByFormula, APlaceInTheBodyStaysOneWhenItIsWrittenAnew) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    for (const std::string& face : {std::string("Body side 1"), boss + " top"}) {
        EXP_generic* const x = add(face, middle(face), "3", "2", false)->GetExpression("x");
        write({{x, "width / 2 + 5"}});
        write({{offset, "105"}});
        EXPECT_NEAR(stands(), 135, 1e-6) << face;
        write({{x, "width / 2 + 6"}});
        EXPECT_NEAR(stands(), 136, 1e-6) << face;
        write({{offset, "5"}});
    }
}

// The upper body follows its face a round later than that has moved.
TEST_F(PlacedByFormula, WhatLiesBelowAFaceTakesTheHoleAlong) {
    put_upper_on("Body side 2", 40, 0, 0);
    write({{add("Upper side 1", middle("Upper side 1"), "3", "2", false)->GetExpression("y"), "width + 15"}});
    const double before = stands();
    write({{offset, "12"}});
    EXPECT_NEAR(stands(), before + 7, 1e-6);
    write({{width, "80"}});
    EXPECT_NEAR(stands(), before + 27, 1e-6);
}

// A panel ends where the width of something else does.
TEST_F(PlacedByFormula, WhatItsBodyIsMeasuredFromMovesIt) {
    MODL_feature* panel = put_panel();
    EXP_generic* const apart =
        hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 4")}, 0)->GetExpression();
    hold(panel, RPO_perpendicular, {find("Base side 1")}, {find("Panel base side 1"), RPO_end}, 8);
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "width + 15"}, {hole->GetExpression("y"), "width / 3"}});
    write({{width, "90"}});
    EXPECT_NEAR(stands(), 105, 1e-6);
    write({{offset, "7"}});  // of what it is measured from
    EXPECT_NEAR(stands(), 107, 1e-6);
    write({{EXP_create(part, "gap", "0"), "0"}, {hole->GetExpression("x"), "gap + 105"}, {apart, "gap"}});
    write({{width, "95"}});
    write({{EXP_generic_ask_exp_of_var(part, "gap"), "4"}});
    EXPECT_NEAR(stands(), 114, 1e-6);
    write({{sketch->GetExpression("y"), "5"}});  // it goes along at right angles, which no width moves
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 95 / 3. + 2, 1e-6);
}

TEST_F(PlacedByFormula, OnceItCountsOnAllThatMovesItsBody) {
    MODL_feature* arm = make("Sketch", {}, {{"depth", 30}, {"width", 70}}, "Arm");
    MODL_feature* panel = put_panel();
    const std::string gap = hold(panel, RPO_parallel_at_distance, {find("Arm side 2")}, {find("Panel base side 4")}, 0)
                                ->GetExpression()
                                ->GetVarName();
    EXP_generic* const reach = name(arm, "width", "reach");
    EXP_generic* const x = add("Panel top", middle("Panel top"), "3", "2", false)->GetExpression("x");
    write({{x, gap + " + 80"}});
    write({{reach, "75"}});
    EXPECT_NEAR(stands(), 85, 1e-6);
    write({{x, "reach + " + gap + " + 12"}});
    EXPECT_NEAR(stands(), 87, 1e-6);
}

// A head at the end of an arm, which tilts and grows.
TEST_F(PlacedByFormula, WhatItsBodyHangsOnTurns) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* head = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Head base");
    make("Extrude", {head}, {{"height", 3}}, "Head");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(head, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Head base side 1"), RPO_end}, 0);
    EXP_generic* const x = add("Head top", middle("Head top"), "3", "2", false)->GetExpression("x");
    struct Case {
        const char* formula;
        double wanted;  // with a width of 90 for 60 and a slope of 60 for 0
    };
    for (const auto& [formula, wanted] : {Case{"offset + width*cos(slope) + 8", 58},
                                          {"13 + 60*cos(slope)", 58},
                                          {"offset + width + 8", 103},
                                          {"73", 58}}) {
        write({{x, formula}});
        for (const Formulas& change : {Formulas{{slope, "60"}}, {{width, "90"}}}) write(change);
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        for (const Formulas& change : {Formulas{{width, "60"}}, {{slope, "0"}}}) write(change);
        EXPECT_NEAR(stands(), 73, 1e-6) << formula;
    }
}

TEST_F(PlacedByFormula, WhereItsBodyIsHeldByTheFarSide) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    MODL_feature* hole = add("Panel top", middle("Panel top"), "3", "2", false);
    write({{hole->GetExpression("x"), "65 - wide + 8"}});
    write({{wide, "30"}});
    EXPECT_NEAR(stands(), 43, 1e-6);
}

TEST_F(PlacedByFormula, InABodyThatHasTurned) {
    MODL_feature* hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20"}});
    write({{sketch->GetExpression("angle"), "90"}});
    const Zelt::Vec3 before = MODL_ask_own_start(hole)->origin;
    write({{offset, "12"}});
    const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - before;
    EXPECT_NEAR(way.x, 7, 1e-6);  // as its body
    EXPECT_NEAR(way.y, 0, 1e-6);
}

// Its numbers went along until then, and the body has turned about another point than it began at.
TEST_F(PlacedByFormula, WrittenOrChangedWhileTheBodyIsTurned) {
    MODL_feature* boom = make("Sketch", {}, {{"depth", 10}, {"width", 100}}, "Boom base");
    make("Extrude", {boom}, {{"height", 5}}, "Boom");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const RPO_reference_s post{find("Base side 1"), RPO_end}, pin{find("Boom base side 1"), RPO_end, true};
    EXP_generic* const tilt =
        hold(boom, RPO_angular, {find("Base side 1")}, {find("Boom base side 1")}, 0)->GetExpression();
    EXP_generic* const pivot = hold(boom, RPO_horizontal, post, pin, 150)->GetExpression();
    hold(boom, RPO_vertical, post, pin, 60);
    const std::string called = add("Boom top", middle("Boom top"), "3", "2", false)->GetUserObjectName();
    ASSERT_TRUE(EXP_rename(pivot, "pivot"));
    ASSERT_TRUE(EXP_rename(tilt, "tilt"));
    const auto expect_at = [&](double from_pivot, double turn) {  // along the boom, which is 10 wide
        const MODL_feature* base = named("Boom base");
        const Math::Transform& start = base->GetStart();
        const Math::Point3 pin_now = start(Math::Point3{base->GetParameter("width").value_or(0), 0, 0});
        const Math::Vector3 along{std::cos(turn * Math::degree), std::sin(turn * Math::degree), 0},
            across{-along.y, along.x, 0}, gap = Math::to_point(MODL_ask_own_start(named(called))->origin) - pin_now;
        EXPECT_NEAR(VEC3_dot(gap, along), from_pivot, 1e-6) << turn;
        EXPECT_NEAR(VEC3_dot(gap, across), 5, 1e-6) << turn;
    };
    write({{pivot, "170"}});
    write({{tilt, "40"}});
    expect_at(-50, 40);
    write(
        {{named(called)->GetExpression("x"), "offset + pivot - 30"}});  // where it would be if the boom weren't turned
    expect_at(-30, 40);
    UNDO_QD_set_mark(UNDO_visible, "Pivot");
    write({{pivot, "190"}, {tilt, "75"}});
    expect_at(-30, 75);
    UNDO_undo_latest();
    write({});
    expect_at(-30, 40);
    save_and_open(&part);
    write({{EXP_generic_ask_exp_of_var(part, "pivot"), "140"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "-90"}});
    expect_at(-30, -90);
    write({{named("Boom base")->GetExpression("width"), "120"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "0"}});
    expect_at(-30, 0);
}

// The other body prolongs the first one and turns with it. Its bore counts on how long that is, and not on its place.
TEST_F(PlacedByFormula, InWhatIsHeldByTheEndOfATurnedBody) {
    MODL_feature* const tail = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Tail base");
    make("Extrude", {tail}, {{"height", 20}}, "Tail");
    ASSERT_EQ(UPDATE_do_update(), 0);
    hold(tail, RPO_angular, {find("Base side 1")}, {find("Tail base side 1")}, 0);
    hold(tail, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Tail base side 1"), RPO_end}, 0);
    MODL_feature* const hole = add("Tail side 3", middle("Tail side 3"), "2", "1", false);
    write({{hole->GetExpression("x"), "width + 30"}});
    for (const auto& [at, length, angle] : {std::tuple{5, 60, 12}, {9, 80, 45}, {9, 50, 45}, {7, 60, 0}}) {
        SCOPED_TRACE(angle);
        write({{offset, std::to_string(at)},
               {width, std::to_string(length)},
               {sketch->GetExpression("angle"), std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 stands = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(stands.x, at + (length + 25) * std::cos(turned) - 10 * std::sin(turned), 1e-6);
        EXPECT_NEAR(stands.y, 3 + (length + 25) * std::sin(turned) + 10 * std::cos(turned), 1e-6);
    }
}

// No point of it stays while it turns, but along the formula only its place moves it. The bore is in its side.
TEST_F(PlacedByFormula, InALidWhoseCornerRisesWithItsAngle) {
    MODL_feature* const lid = make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 115}, {"y", 58}}, "Lid base");
    make("Extrude", {lid}, {{"height", 5}}, "Lid");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic *const reach = EXP_create(part, "reach", "110"), *const swing = EXP_create(part, "swing", "0");
    const RPO_reference_s post{find("Base side 1"), RPO_end}, corner{find("Lid base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(lid, RPO_angular, {find("Base side 1")}, {find("Lid base side 1")}, 0)->GetExpression();
    EXP_generic* const x = hold(lid, RPO_horizontal, post, corner, 110)->GetExpression();
    EXP_generic* const y = hold(lid, RPO_vertical, post, corner, 55)->GetExpression();
    write({{turn, "swing"}, {x, "reach"}, {y, "55 - 20*tan(swing)"}});
    MODL_feature* const hole = add("Lid side 3", middle("Lid side 3"), "2", "1", false);
    write({{swing, "20"}});
    write({{hole->GetExpression("x"), "offset + reach + 30"}});
    for (const auto& [way, angle] : {std::pair{110, 20}, {130, 20}, {90, -35}, {100, 0}}) {
        SCOPED_TRACE(angle);
        write({{reach, std::to_string(way)}, {swing, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, 5 + way + 30 * std::cos(turned) - 10 * std::sin(turned), 1e-6);
        EXPECT_NEAR(at.y, 58 - 20 * std::tan(turned) + 30 * std::sin(turned) + 10 * std::cos(turned), 1e-6);
    }
}

// It lies on the inner side of a door, whose sizes change while it is open, and can be turned, too. The bore is in its
// own side.
TEST_F(PlacedByFormula, InAMeshThatIsHeldByADoor) {
    EXP_generic *const legs = EXP_create(part, "legs", "0"), *const gap = EXP_create(part, "gap", "0");
    MODL_feature* const mesh = make("Sketch", {}, {{"depth", 1}, {"width", 60}, {"z", 0}}, "Mesh base");
    make("Extrude", {mesh}, {{"height", 40}}, "Mesh");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const bend =
        hold(mesh, RPO_angular, {find("Base side 1")}, {find("Mesh base side 1")}, 0)->GetExpression();
    hold(mesh, RPO_point_onto_point, {find("Base side 3"), RPO_end, true}, {find("Mesh base side 1"), RPO_end}, 0);
    write({{mesh->GetExpression("z"), "legs + gap"}});
    MODL_feature* const hole = add("Mesh side 3", middle("Mesh side 3"), "3", "1", false);
    write({{hole->GetExpression("x"), "offset + 30"}, {hole->GetExpression("y"), "-(legs + 20)"}});
    struct Case {
        double offset, thick, legs, gap, open, bend;
    };
    for (const auto& [at, thick, high, apart, open, own] : {Case{5, 40, 0, 0, 30, 0},
                                                            {5, 44, 0, 0, 30, 0},
                                                            {9, 44, 60, 0, 75, 0},
                                                            {7, 18, 50, 2, -40, 0},
                                                            {3, 30, 90, 5, 20, 15},
                                                            {12, 25, 20, 1, -10, 60},
                                                            {8, 40, 0, 0, 50, 0}}) {
        SCOPED_TRACE(open);
        write({{offset, std::to_string(at)},
               {sketch->GetExpression("depth"), std::to_string(thick)},
               {legs, std::to_string(high)},
               {gap, std::to_string(apart)},
               {sketch->GetExpression("angle"), std::to_string(open)},
               {bend, std::to_string(own)}});
        const double door = open * Math::degree, turn = (open + own) * Math::degree;
        const Zelt::Vec3 stands = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(stands.x, at - thick * std::sin(door) + 30 * std::cos(turn) - std::sin(turn), 1e-6);
        EXPECT_NEAR(stands.y, 3 + thick * std::cos(door) + 30 * std::sin(turn) + std::cos(turn), 1e-6);
        EXPECT_NEAR(stands.z, high + 20, 1e-6);
    }
}

// It is drawn from its corner, which goes round a pivot within it.
TEST_F(PlacedByFormula, InALeverThatHasItsPlaceByItsAngle) {
    MODL_feature* const lever =
        make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 115}, {"y", 58}}, "Lever base");
    make("Extrude", {lever}, {{"height", 5}}, "Lever");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic *const pivot = EXP_create(part, "pivot", "150"), *const swing = EXP_create(part, "swing", "0");
    const RPO_reference_s post{find("Base side 1"), RPO_end}, corner{find("Lever base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(lever, RPO_angular, {find("Base side 1")}, {find("Lever base side 1")}, 0)->GetExpression();
    EXP_generic* const x = hold(lever, RPO_horizontal, post, corner, 110)->GetExpression();
    EXP_generic* const y = hold(lever, RPO_vertical, post, corner, 55)->GetExpression();
    write({{turn, "swing"}, {x, "pivot - 40*cos(swing) + 5*sin(swing)"}, {y, "60 - 40*sin(swing) - 5*cos(swing)"}});
    name(sketch, "y", "rise");
    const Math::Point3 middle_now = middle("Lever top");
    MODL_feature* const bearing = add("Lever top", middle_now, "3", "2", false);
    MODL_feature* const pin = add("Lever top", middle_now, "4", "2", false);
    write({{bearing->GetExpression("x"), "offset + pivot"}, {bearing->GetExpression("y"), "rise + 60"}});
    write({{pin->GetExpression("x"), "offset + pivot + 30*cos(swing)"},
           {pin->GetExpression("y"), "rise + 60 + 30*sin(swing)"}});
    const auto expect_at = [](MODL_feature* hole, double x, double y) {
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, x, 1e-6);
        EXPECT_NEAR(at.y, y, 1e-6);
    };
    for (const auto& [way, angle] : {std::pair{150, 2}, {150, 90}, {170, 90}, {140, -30}, {150, 0}}) {
        SCOPED_TRACE(angle);
        write({{pivot, std::to_string(way)}, {swing, std::to_string(angle)}});
        expect_at(bearing, 5 + way, 63);
        expect_at(pin, 5 + way + 30 * std::cos(angle * Math::degree), 63 + 30 * std::sin(angle * Math::degree));
    }
}

// It stands on its lower edge, and is as deep as its frame: no point of it stays where it is.
TEST_F(PlacedByFormula, InASlatThatHasItsPlaceByItsAngle) {
    MODL_feature* const slat = make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 105}, {"y", 58}}, "Slat base");
    make("Extrude", {slat}, {{"height", 5}}, "Slat");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic *const deep = EXP_create(part, "deep", "300"), *const tilt = EXP_create(part, "tilt", "0");
    const RPO_reference_s post{find("Base side 1"), RPO_end}, corner{find("Slat base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(slat, RPO_angular, {find("Base side 1")}, {find("Slat base side 1")}, 0)->GetExpression();
    EXP_generic* const x = hold(slat, RPO_horizontal, post, corner, 100)->GetExpression();
    hold(slat, RPO_vertical, post, corner, 55);
    write({{turn, "tilt"}, {x, "deep / 2 - 50*cos(tilt) + 5*sin(tilt)"}});
    name(sketch, "y", "rise");
    MODL_feature* const pin = add("Slat top", middle("Slat top"), "3", "2", false);
    MODL_feature* const other_pin = add("Slat bottom", middle("Slat bottom"), "3", "2", false);
    write({{pin->GetExpression("x"), "offset + deep / 2"},  // and a mere number for "y"
           {other_pin->GetExpression("x"), "offset + deep / 2"},
           {other_pin->GetExpression("y"), "-(rise + 55 + 50*sin(tilt) + 5*cos(tilt))"}});
    const auto expect_in_middle = [&](int depth, int angle) {
        SCOPED_TRACE(angle);
        const double turned = angle * Math::degree;
        for (MODL_feature* hole : {pin, other_pin}) {
            const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
            EXPECT_NEAR(at.x, 5 + depth / 2, 1e-6) << hole->GetUserObjectName();
            EXPECT_NEAR(at.y, 58 + 50 * std::sin(turned) + 5 * std::cos(turned), 1e-6) << hole->GetUserObjectName();
        }
    };
    for (const auto& [depth, angle] : {std::pair{300, 2}, {300, 60}, {320, 60}, {320, -20}, {320, 0}, {300, 0}}) {
        write({{deep, std::to_string(depth)}, {tilt, std::to_string(angle)}});
        expect_in_middle(depth, angle);
    }
    write({{pin->GetExpression("x"), "155"}});  // a mere number
    write({{tilt, "30"}});
    write({{pin->GetExpression("x"), "deep / 2 + offset"}});  // in the turned slat
    expect_in_middle(300, 30);
}

// It leans on a wall, and no point of it stays. The bores get their formulas one after the other, and count on a third
// one that goes along.
TEST_F(PlacedByFormula, InALadderThatTurnsBetweenTheirTwoFormulas) {
    MODL_feature* const base = make("Sketch", {}, {{"depth", 10}, {"width", 80}, {"x", 125}, {"y", 83}}, "Ladder base");
    make("Extrude", {base}, {{"height", 5}}, "Ladder");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const tilt = EXP_create(part, "tilt", "30");
    const RPO_reference_s post{find("Base side 1"), RPO_end}, head{find("Ladder base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(base, RPO_angular, {find("Base side 1")}, {find("Ladder base side 1")}, 0)->GetExpression();
    hold(base, RPO_horizontal, post, head, 120);
    EXP_generic* const y = hold(base, RPO_vertical, post, head, 80)->GetExpression();
    write({{turn, "-tilt"}, {y, "40 + 80*sin(tilt)"}});
    MODL_feature* const rung = add("Ladder top", middle("Ladder top"), "3", "2", false);
    name(rung, "x", "rung_x");
    name(rung, "y", "rung_y");
    const Math::Vector3 beside{20 * std::cos(30 * Math::degree), -10, 0};
    MODL_feature* const next = add("Ladder top", middle("Ladder top") + beside, "3", "2", false);
    write({{next->GetExpression("y"), "rung_y - 20*sin(tilt)"}});
    write({{tilt, "35"}});
    write({{next->GetExpression("x"), "rung_x + 20*cos(tilt)"}});
    for (const int angle : {35, 32, 60}) {
        SCOPED_TRACE(angle);
        write({{tilt, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(next)->origin;
        EXPECT_NEAR(at.x, 125 + 60 * std::cos(turned) + 5 * std::sin(turned), 1e-6);
        EXPECT_NEAR(at.y, 43 + 20 * std::sin(turned) + 5 * std::cos(turned), 1e-6);
    }
}

// The plane turns what lies on it: only at right angles to it does the body below move.
TEST_F(PlacedByFormula, OnADatumPlaneAtASide) {
    MODL_feature* upper = put_upper_on("Body side 2", 40, 0, 0);
    MODL_feature* hole = add("Upper top", middle("Upper top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20"}, {hole->GetExpression("y"), "offset + 20"}});
    const Zelt::Vec3 before = MODL_ask_own_start(hole)->origin, base = MODL_ask_own_start(upper)->origin;
    write({{upper->GetExpression("x"), "4"}, {upper->GetExpression("y"), "6"}});
    const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - before;
    EXPECT_NEAR(Zelt::length(way - (MODL_ask_own_start(upper)->origin - base)), 0, 1e-6);
    EXPECT_NEAR(Zelt::length(way), std::hypot(4, 6), 1e-6);
}

// Others may use it: they move once.
TEST_F(PlacedByFormula, ANumberSaysWhereTheHoleStandsOnceItsBodyHasMoved) {
    const auto drill = [&](double y) { return add("Body top", {35, y, 20}, "3", "2", false); };
    MODL_feature *first = drill(10), *second = drill(20), *locked = drill(30);
    locked->GetExpression("x")->SetLock(EXP_generic::locked_by_user);
    write({{name(first, "x", "place"), "30"}, {second->GetExpression("x"), "place - 12"}});
    const auto expect = [&](double first_at, double second_at, double locked_at) {
        EXPECT_NEAR(*first->GetParameter("x"), first_at, 1e-9);
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(*second->GetParameter("x"), second_at, 1e-9);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
        EXPECT_NEAR(*locked->GetParameter("x"), 35, 1e-9);
        EXPECT_NEAR(stands(locked->GetUserObjectName()), locked_at, 1e-6);
    };
    expect(30, 18, 35);
    UNDO_QD_set_mark(UNDO_visible, "Offset");
    write({{offset, "105"}});  // beyond where it stood
    expect(130, 118, 135);
    UNDO_undo_latest();
    write({});
    expect(30, 18, 35);
    write({{offset, "7"}, {first->GetExpression("x"), "31"}});  // typed in the same step
    expect(31, 19, 37);
    write({{width, "2 * place"}, {offset, "9"}});  // what is below counts on it, so it stays
    EXPECT_NEAR(*first->GetParameter("x"), 31, 1e-9);
    EXPECT_NEAR(stands(first->GetUserObjectName()), 33, 1e-6);
}

// Whatever its formula makes of a number that the body's way has changed; on another body, too.
TEST_F(PlacedByFormula, ASymmetricHoleStaysSymmetric) {
    write({{put_panel()->GetExpression("width"), "90"}});
    MODL_feature *first = add("Body top", {30, 10, 20}, "3", "2", false),
                 *second = add("Body top", {40, 10, 20}, "3", "2", false),
                 *beside = add("Panel top", {40, 10, 3}, "3", "2", false);
    EXP_generic* const place = name(first, "x", "place");
    write({{second->GetExpression("x"), "70 - place"}, {beside->GetExpression("x"), "70 - place"}});
    const auto expect = [&](double first_at, double second_at) {
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
        EXPECT_NEAR(stands(beside->GetUserObjectName()), second_at, 1e-6);
    };
    expect(30, 40);
    write({{offset, "9"}});
    expect(34, 44);
    write({{offset, "7"}, {place, "31"}});  // typed in the same step
    expect(31, 43);
    write({{place, "30"}});
    expect(30, 44);
}

TEST_F(PlacedByFormula, PutBesideAHoleOnceItsBodyHasMoved) {
    MODL_feature *first = add("Body top", {30, 10, 20}, "3", "2", false),
                 *second = add("Body top", {40, 10, 20}, "3", "2", false);
    EXP_generic *const place = name(first, "x", "place"), *const x = second->GetExpression("x");
    struct Step {
        Formulas written;
        double first_at, second_at;
    };
    for (const auto& [written, first_at, second_at] : {Step{{{x, "width / 2"}}, 30, 30},
                                                       {{{offset, "9"}}, 34, 34},
                                                       {{{x, "place + 10"}}, 34, 44},
                                                       {{{offset, "5"}}, 30, 40},
                                                       {{{place, "offset + 24"}}, 29, 39},  // only now
                                                       {{{offset, "9"}}, 33, 43}}) {
        write(written);
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
    }
}

// A rail's second bore, which counts on the first one and on what moves the rail.
TEST_F(PlacedByFormula, BesideAHoleThatGoesAlong) {
    EXP_generic* const aside = name(put_upper_on("Body top", 90, 5, 3), "x", "aside");
    MODL_feature *first = add("Upper top", {30, 10, 40}, "3", "2", false),
                 *second = add("Upper top", {50, 10, 40}, "3", "2", false);
    name(first, "x", "place");
    write({{second->GetExpression("x"), "place + 4 * aside"}});
    struct Case {
        Formulas change;
        double first_at, second_at;
    };
    for (const auto& [change, first_at, second_at] : {Case{{{aside, "7"}}, 32, 60},
                                                      {{{offset, "8"}}, 35, 63},  // below the upper body
                                                      {{{aside, "8"}, {offset, "5"}}, 33, 65}}) {
        write(change);
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
    }
}

TEST_F(PlacedByFormula, ANumberThatIsWrittenAnewReachesOtherBodies) {
    name(add("Body top", {30, 10, 20}, "3", "2", false), "x", "place");
    MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Panel base");
    make("Extrude", {base}, {{"height", 3}}, "Panel");
    ASSERT_EQ(UPDATE_do_update(), 0);
    write({{named("Panel")->GetExpression("height"), "place"}});
    write({{offset, "9"}});
    EXPECT_NEAR(Zelt::form(find("Panel top")->GetShape())->at.origin.z, 34, 1e-6);
}

// The plate's bore for a pipe, and the shelf's below it.
TEST_F(PlacedByFormula, AtABoreOfAnotherBodyThatHasAFormulaItself) {
    EXP_generic* const span = name(put_panel(), "depth", "span");
    EXP_generic* const place = name(add("Panel top", {10, 10, 3}, "3", "2", false), "x", "place");
    write({{place, "span / 3"}});
    MODL_feature* below = add("Body top", {30, 10, 20}, "3", "2", false);
    write({{below->GetExpression("x"), "place + 20"}});
    for (const auto& [change, at] :
         {std::pair<Formulas, double>{{{offset, "9"}}, 30}, {{{span, "36"}}, 32}, {{{offset, "5"}}, 32}}) {
        write(change);
        EXPECT_NEAR(stands(), at, 1e-6);
    }
}

// The boss moves by itself, or with the body. Bores by formula in the body, and in the other boss.
TEST_F(PlacedByFormula, BesideABoreInABossThatMovesInItsBody) {
    MODL_feature *const boss = add("Body top", {50, 23, 20}, "12", "5", true), *const other =
                                                                                   add("Body top", {20, 33, 20}, "12",
                                                                                       "5", true);
    const std::string top = boss->GetUserObjectName() + " top", other_top = other->GetUserObjectName() + " top";
    name(add(top, middle(top), "3", "2", false), "x", "place");
    MODL_feature *const in_body = add("Body top", {30, 13, 20}, "3", "2", false), *const in_other =
                                                                                      add(other_top, middle(other_top),
                                                                                          "3", "2", false);
    write({{in_body->GetExpression("x"), "place - 20"}, {in_other->GetExpression("x"), "place - 30"}});
    const auto expect_at = [&](double place) {
        EXPECT_NEAR(stands(in_body->GetUserObjectName()), place - 20, 1e-6);
        EXPECT_NEAR(stands(in_other->GetUserObjectName()), place - 30, 1e-6);
    };
    write({{boss->GetExpression("x"), "52"}});
    expect_at(52);
    write({{offset, "9"}});
    expect_at(56);
    write({{offset, "7"}, {boss->GetExpression("x"), "51"}});
    expect_at(51);
}

// It counts as the boss does, which goes with the body.
TEST_F(PlacedByFormula, OnABoss) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    write({{offset, "6"}});
    const std::string called = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetUserObjectName();
    write({{named(called)->GetExpression("x"), "offset + 30"}});
    EXPECT_NEAR(stands(called), 36, 1e-6);
    write({{offset, "9"}});
    EXPECT_NEAR(stands(called), 39, 1e-6);
    EXPECT_NEAR(stands(boss), 39, 1e-6);
    write({{named(boss)->GetExpression("x"), "offset + 28"}, {sketch->GetExpression("y"), "5"}});
    save_and_open(&part);
    write({{EXP_generic_ask_exp_of_var(part, "offset"), "4"}});
    EXPECT_NEAR(stands(called), 34, 1e-6);
    EXPECT_NEAR(stands(boss), 32, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(named(called))->origin.y, 25, 1e-6);
    write({{named(called)->GetExpression("x"), "33"}});  // a number counts as that of the boss does
    write({{EXP_generic_ask_exp_of_var(part, "offset"), "5"}});
    EXPECT_NEAR(stands(called), 34, 1e-6);
}

// In a part of before.
class MovedTwice : public PlacedByFormula {
protected:
    // In one update: does it say that the hole has moved twice?
    bool tells(const Formulas& formulas) {
        std::vector<tag_t> told;
        const Connection heard = MODL_when_moved_twice().connect([&](tag_t feature) { told.push_back(feature); });
        write(formulas);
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
    write({{offset, "width - 55"}});
    EXPECT_FALSE(tells({{width, "70"}}));
    EXPECT_NEAR(stands(), stands(hole->GetUserObjectName()) + 17.5, 1e-6);
}

TEST_F(MovedTwice, OnlyWhereBodyAndFormulaCountOnTheSameChange) {
    EXP_generic *const x = hole->GetExpression("x"), *const pitch = EXP_create(part, "pitch", "4");
    EXPECT_FALSE(tells({{x, "width / 2"}}));
    EXPECT_FALSE(tells({{offset, "9"}, {width, "70"}}));
    EXPECT_FALSE(tells({{offset, "2"}, {x, "31"}}));
    EXPECT_FALSE(tells({{x, "offset + 20"}}));
    EXPECT_TRUE(tells({{offset, "12"}}));

    EXP_create(part, "step", "2 * pitch");
    EXPECT_FALSE(tells({{x, "step + width / 2"}, {offset, "pitch + 1"}}));
    EXPECT_FALSE(tells({{offset, "pitch + 2"}, {width, "60"}}));  // the pitch is the same
    EXPECT_TRUE(tells({{pitch, "5"}}));
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "40"}}));
}

TEST_F(MovedTwice, WithItsBodyBeforeItGetsAFormula) {
    EXP_create(part, "place", "30");
    EXP_generic* const x = hole->GetExpression("x");
    EXPECT_FALSE(tells({{x, "place - 1"}}));
    EXPECT_FALSE(tells({{x, "31"}}));
    EXPECT_FALSE(tells({{offset, "9"}}));
    EXPECT_FALSE(tells({{x, "32"}}));
    EXPECT_TRUE(tells({{x, "place"}}));
}

TEST_F(MovedTwice, ByAnotherPartThatHasChangedBefore) {
    const tag_t frame = PART_create("frame", "", PART_metric);
    EXP_generic* const length = EXP_create(frame, "length", "40");
    EXP_create(frame, "half", "length / 2");
    EXP_create(frame, "third", "length / 3");
    EXPECT_FALSE(tells({{offset, "frame::half"}}));
    for (const auto& [place, changed] : {std::pair("frame::half + 20", "50"), {"frame::third + 20", "60"}}) {
        EXPECT_FALSE(tells({{hole->GetExpression("x"), place}}));
        DUC_set_interpart_delay(true);
        EXPECT_FALSE(tells({{length, changed}}));
        DUC_set_interpart_delay(false);
        EXPECT_TRUE(tells({})) << place;
        EXPECT_FALSE(tells({})) << place;
    }
}

TEST_F(MovedTwice, ABodyOnAnother) {
    MODL_feature* upper = put_upper_on("Body top", 90, 5, 3);
    EXP_generic *const height = name(body, "height", "height"), *const aside = name(upper, "x", "aside");
    hole = add("Upper side 1", middle("Upper side 1"), "3", "2", false);
    EXP_generic *const x = hole->GetExpression("x"), *const y = hole->GetExpression("y");
    EXPECT_FALSE(tells({{x, "width / 2 + 10"}, {y, "height + 10"}}));
    EXPECT_FALSE(tells({{aside, "9"}, {width, "70"}}));  // of the lower one, which doesn't move this one aside
    EXPECT_TRUE(tells({{height, "25"}}));
}

TEST_F(MovedTwice, WithABodyThatIsHeldByItsFarSide) {
    MODL_feature* panel = put_panel();
    hold(panel, RPO_parallel_at_distance, {find("Base side 2")}, {find("Panel base side 2")}, 0);
    EXP_generic* const wide = name(panel, "width", "wide");
    hole = add("Panel top", middle("Panel top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "65 - wide + 8"}}));
    EXPECT_TRUE(tells({{wide, "30"}}));
}

TEST_F(MovedTwice, OnABoss) {
    const std::string boss = add("Body top", middle("Body top"), "16", "5", true)->GetUserObjectName();
    hole = add(boss + " top", middle(boss + " top"), "3", "2", false);
    EXPECT_FALSE(tells({{offset, "7"}}));
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "offset + 30"}}));
    EXPECT_TRUE(tells({{offset, "9"}}));
}

// Its body turns in the same update. That is clear as long as only one angle can have turned it.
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
    EXPECT_TRUE(tells({{aside, "9"}, {upper->GetExpression("angle"), "30"}}));
}

// Whoever drills a tilted rail and counts on its slope thinks of the part's axes. Along an untilted one he doesn't.
TEST_F(MovedTwice, ByTheAngleThatTheFormulaCountsOn) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    EXPECT_FALSE(tells({{sketch->GetExpression("angle"), "slope"}, {hole->GetExpression("x"), "slope + 30"}}));
    EXPECT_FALSE(tells({{slope, "5"}}));
    write({{hole->GetExpression("x"), "30"}});
    hole = add("Body top", middle("Body top"), "3", "2", false);
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "slope + 25"}}));
    EXPECT_TRUE(tells({{slope, "7"}}));
    EXPECT_FALSE(tells({{hole->GetExpression("x"), "32"}, {slope, "5"}}));
}

}  // namespace
