// Holes whose places have formulas that use those of their neighbours, and holes on bosses.
#include "featureops/moved_twice.h"
#include "modelstore/update_failure.h"
#include "tests/platform/placed_by_formula.h"
#include "undoledger/undo.h"

using namespace QDS;

// What counts on such a bore or boss, whichever was written first, keeps its distance from it.
TEST_F(PlacedByFormula, BesideABossInADrawerThatWasShut) {
    // With open at 0 the body stands at x = 0 and no change of width moves it. The formulas below
    // are written in that state, so the width in them is a length in the body.
    EXP_generic* const open = EXP_create(part, "open", "0");
    write({{offset, "open * width"}});
    const std::string boss = add("Body top", {30, 33, 20}, "12", "5", true)->GetUserObjectName();
    EXP_generic* const place = name(named(boss), "x", "place");
    const std::string beside = add("Body top", {40, 13, 20}, "3", "2", false)->GetUserObjectName();
    const std::string on_it = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetUserObjectName();
    write({{named(beside)->GetExpression("x"), "width - place + 10"}});
    write({{place, "width / 2"}});
    write({{named(on_it)->GetExpression("x"), "place + 1"}});
    // At 0.5 and 80 the body stands at 40 and the boss at 40 + 80 / 2 = 80; the bore beside it
    // comes to 40 + (80 - 40 + 10) = 90. At 0.25 the body is back at 20, which gives 60 and 70.
    for (const auto& [opened, wide, middle] : {std::array{0.5, 60., 60.}, {0.5, 80., 80.}, {0.25, 80., 60.}}) {
        write({{open, std::to_string(opened)}, {width, std::to_string(wide)}});
        EXPECT_NEAR(stands(boss), middle, 1e-6);
        EXPECT_NEAR(stands(beside), middle + 10, 1e-6);
        EXPECT_NEAR(stands(on_it), middle + 1, 1e-6);
    }
}

// Others may use it: they move once.
TEST_F(PlacedByFormula, ANumberSaysWhereTheHoleStandsOnceItsBodyHasMoved) {
    const auto drill = [&](double y) { return add("Body top", {35, y, 20}, "3", "2", false); };
    MODL_feature *first = drill(10), *second = drill(20), *locked = drill(30);
    // The lock keeps the number from being written anew, but not the hole from being carried: its
    // number stays 35 while it stands at 135 once the body has slid by 100.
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
    // The empty write edits nothing and only runs an update, so that what is measured next is the
    // model as the undo has left it.
    write({});
    expect(30, 18, 35);
    // The typed 31 is taken as the place in the part, so the slide from 5 to 7 isn't added to it.
    // The second follows with 31 - 12 = 19, and the locked one is carried to 37.
    write({{offset, "7"}, {first->GetExpression("x"), "31"}});  // typed in the same step
    expect(31, 19, 37);
    // The width is now 62. Were the number written anew as 33, the width would become 66 and the
    // body would change by its own hole, so the number stays 31 and the hole is merely carried by
    // 2.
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
    // The first goes from 30 to 34 and its number with it, which would turn 70 - place into 36.
    // The others come to 44 instead, on the panel as well, though that stands still: the middle
    // between them and the first has moved from 35 to 39.
    write({{offset, "9"}});
    expect(34, 44);
    // With the body 2 beside where it began, the two places add up to 70 + 2 * 2 = 74. The typed
    // 31 therefore gives 43, and the 30 typed after it gives 44.
    write({{offset, "7"}, {place, "31"}});  // typed in the same step
    expect(31, 43);
    write({{place, "30"}});
    expect(30, 44);
}

// The steps build on one another. A formula that names the neighbour takes up its number as it is
// after the slide: place is 34 by then, so place + 10 is 44, with no further 4 for the way the
// body has come. Both holes then go back together by 4.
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
    // With aside at 7 the first goes from 30 to 32 and the second to 32 + 28 = 60. The lower
    // body's 3 then come to both once. In the last step the upper body gains 1 and loses 3: 35 - 2
    // = 33, and 33 + 32 = 65.
    for (const auto& [change, first_at, second_at] : {Case{{{aside, "7"}}, 32, 60},
                                                      {{{offset, "8"}}, 35, 63},  // below the upper body
                                                      {{{aside, "8"}, {offset, "5"}}, 33, 65}}) {
        write(change);
        EXPECT_NEAR(stands(first->GetUserObjectName()), first_at, 1e-6);
        EXPECT_NEAR(stands(second->GetUserObjectName()), second_at, 1e-6);
    }
}

// The panel's height takes a hole's number as its size. When the slide by 4 makes that number 34,
// the panel has to be built with it in the same update, for write() runs just one; its top goes
// from z = 30 to 34.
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
    // The bore in the panel stands at 30 / 3 = 10, and the panel doesn't move with offset. So the
    // bore in the body, at 10 + 20, keeps to its 30 while the body slides from 5 to 9. The span
    // moves it, to 36 / 3 + 20 = 32.
    write({{below->GetExpression("x"), "place + 20"}});
    for (const auto& [change, at] :
         {std::pair<Formulas, double>{{{offset, "9"}}, 30}, {{{span, "36"}}, 32}, {{{offset, "5"}}, 32}}) {
        write(change);
        EXPECT_NEAR(stands(), at, 1e-6);
    }
}

// The older bore can't follow the other one, so neither body holds it.
TEST_F(PlacedByFormula, ToldWhereItLeavesALaterBoreOfABodyThatMayMoveItself) {
    const MODL_feature* hole = add("Body top", {30, 10, 20}, "3", "2", false);
    MODL_feature* base = make("Sketch", {}, {{"depth", 30}, {"width", 60}, {"x", 0}, {"y", -40}}, "Panel base");
    make("Extrude", {base}, {{"height", 3}}, "Panel");
    ASSERT_EQ(UPDATE_do_update(), 0);
    const EXP_generic* place = add("Panel top", {35, -30, 3}, "3", "2", false)->GetExpression("x");
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    write({{hole->GetExpression("x"), place->GetVarName()}});
    EXPECT_THAT(told, testing::IsEmpty());
    // The slide by 4 carries the hole from the 35 its formula gives to 39. The signal hands over
    // where it stands, not the formula's value.
    write({{offset, "9"}});
    EXPECT_THAT(told, testing::ElementsAre(testing::DoubleNear(39, 1e-6)));
    EXPECT_NEAR(stands(hole->GetUserObjectName()), 39, 1e-6);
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
    // The body goes back by 2 while 51 is typed for the boss. The typed number is the boss's place
    // in the part, so the bore in it comes to 51 and the others to 31 and 21.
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
    // The boss now has a formula on the same size as its bore. With offset at 4 they come to 32
    // and 34, each by its own formula; the way of the boss isn't added to the bore.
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

// Neither the boss nor its face is there to be asked while the body goes on.
TEST_F(PlacedByFormula, OnABossWhoseBodyIsSuppressedWhileItGrows) {
    hang_slat_on_post("0");
    EXP_generic* const length = name(named("Slat base"), "width", "length");
    const std::string boss = add("Slat top", middle("Slat top"), "8", "5", true)->GetUserObjectName(),
                      called = add(boss + " top", middle(boss + " top"), "3", "2", false)->GetUserObjectName();
    write({{named(boss)->GetExpression("x"), "length - 40"}});
    write({{named(called)->GetExpression("x"), "length - 40"}});
    named("Slat")->SetSuppressed(true);
    write({{length, "140"}});
    named("Slat")->SetSuppressed(false);
    // Bringing the slat back changes no formula, so the empty write is what has it built again
    // before the places are asked for. Both are then at 140 - 40 = 100.
    write({});
    EXPECT_NEAR(stands(boss), 100, 1e-6);
    EXPECT_NEAR(stands(called), 100, 1e-6);
}

// Nobody knows where its body would be, nor counts what is typed meanwhile twice.
TEST_F(PlacedByFormula, BesideANumberThatIsTypedWhileTheirBodyHasFailed) {
    UPDATE_set_failure_handler(
        [](OM::TaggedObject*, int, const UPDATE_failure_s*, int, void*, int) -> int { return UPDATE_accept; });
    const std::string first = add("Body top", {30, 10, 20}, "3", "2", false)->GetUserObjectName(),
                      second = add("Body top", {38, 20, 20}, "3", "2", false)->GetUserObjectName();
    EXP_generic* const place = name(named(first), "x", "place");
    write({{named(second)->GetExpression("x"), "place + 8"}});
    // The first round types 40 and expects 40 and 48, the second goes on from there with 25 and
    // expects 25 and 33. The body comes back where it was, so nothing is added to the typed
    // number.
    for (const double typed : {40, 25}) {
        write({{width, "0"}});
        EXPECT_TRUE(named(second)->IsSuppressed());
        write({{place, std::to_string(typed)}});
        write({{width, "60"}});
        EXPECT_NEAR(stands(first), typed, 1e-6);
        EXPECT_NEAR(stands(second), typed + 8, 1e-6);
    }
}

// What has failed goes on with its body, too.
TEST_F(PlacedByFormula, BesideOneThatHasFailedWhileTheirBodyMoved) {
    UPDATE_set_failure_handler(
        [](OM::TaggedObject*, int, const UPDATE_failure_s*, int, void*, int) -> int { return UPDATE_accept; });
    const std::string first = add("Body top", {30, 10, 20}, "3", "2", false)->GetUserObjectName(),
                      second = add("Body top", {38, 20, 20}, "3", "2", false)->GetUserObjectName();
    name(named(first), "x", "place");
    write({{named(second)->GetExpression("x"), "place + 8"}});
    // A diameter of 0 makes the first hole fail, while the second still counts on its x. The body
    // then slides by 4 and the part is opened anew. Once the diameter is 3 again, the first has to
    // stand at 30 + 4 and the second at 34 + 8.
    write({{named(first)->GetExpression("diameter"), "0"}});
    write({{offset, "9"}});
    save_and_open(&part);
    write({{named(first)->GetExpression("diameter"), "3"}});
    EXPECT_NEAR(stands(first), 34, 1e-6);
    EXPECT_NEAR(stands(second), 42, 1e-6);
}
