// A hole whose place has a formula, on a body that turns.
#include <cmath>

#include "featureops/moved_twice.h"
#include "modelstore/update_failure.h"
#include "numerix/angles.h"
#include "tests/platform/placed_by_formula.h"
#include "undoledger/undo.h"

using namespace QDS;

// It was put on a tilted body, so its numbers are places in the part.
TEST_F(PlacedByFormula, WhereBothNumbersCountOnTheAngleOfItsBody) {
    // The expected places in these tests rest on a body that begins at x 5 (the size "offset") and
    // y 3, 60 wide and 40 deep. While it lies straight, the middle of its top is therefore at 35,
    // 23.
    EXP_generic* const slope = EXP_create(part, "slope", "10");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{slope, "15"}});
    // Both formulas hold the angle, so their values are taken as the place itself and aren't
    // turned once more with the body. At a slope of 15 that gives 15 + 15 = 30 and 15 + 10 = 25.
    write({{hole->GetExpression("x"), "slope + 15"}, {hole->GetExpression("y"), "slope + 10"}});
    const auto expect_at = [&](double x, double y) {
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, x, 1e-6);
        EXPECT_NEAR(at.y, y, 1e-6);
    };
    expect_at(30, 25);
    // The order passes through the straight body between two turned ones, so a place that depended
    // on the previous angle would show up at the next step.
    for (const int angle : {20, 0, 30}) {
        write({{slope, std::to_string(angle)}});
        expect_at(angle + 15, angle + 10);
    }
    // A move that the formulas don't mention is added to them: offset goes from 5 to 9, so x is 30
    // + 15 + 4 = 49, while y stays at 30 + 10 = 40.
    write({{offset, "9"}});  // on which they don't count
    expect_at(49, 40);
    // The added move is counted from the offset at which the formulas were written, not from the
    // last step: 7 - 5 = 2, so x is 20 + 15 + 2 = 37.
    write({{offset, "7"}, {slope, "20"}});
    expect_at(37, 30);
    // Writing x anew drops the 2 that had been added for offset. The hole goes to just what the
    // formula says, 20 + 16 = 36, and not to 38.
    write({{hole->GetExpression("x"), "slope + 16"}});
    expect_at(36, 30);
    // The formula comes in the same call as a new offset and a new angle. It holds for the body as
    // it is after all three, so the step of offset from 7 to 11 adds nothing: 25 + 17 = 42.
    write({{hole->GetExpression("x"), "slope + 17"}, {offset, "11"}, {slope, "25"}});
    expect_at(42, 35);
}

// It is enough that one of the two numbers holds the angle: then both say a place in the part. The
// y formula leaves the angle out, yet the hole stays at 3 + 15 = 18 and isn't swung round with the
// body.
TEST_F(PlacedByFormula, WhereOneNumberCountsOnTheAngleOfABodyThatLayStraight) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 20 + slope/10"}, {hole->GetExpression("y"), "rise + 15"}});
    // At 20 degrees x is 5 + 20 + 2 = 27, and at -20 it is 23. The last step goes back to the
    // angle at which the formulas were written.
    for (const int angle : {20, -20, 0}) {
        write({{slope, std::to_string(angle)}});
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, 25 + angle / 10., 1e-6) << angle;
        EXPECT_NEAR(at.y, 18, 1e-6) << angle;
    }
}

// The number of a bore in a leaning side counts along that, so it changes with the angle though the bore stays.
TEST_F(PlacedByFormula, InASideFromWhereThePivotLies) {
    EXP_generic* const slope = EXP_create(part, "slope", "20");
    EXP_generic* const along = EXP_create(part, "along", "30");
    name(sketch, "y", "rise");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* const hole = add("Body side 3", middle("Body side 3"), "3", "2", false);
    // The first two terms are the place of the body's pivot, measured along the leaning side.
    // "along" is then the distance from the pivot to the bore, so the formula stays true at any
    // angle.
    write({{hole->GetExpression("x"), "offset*cos(slope) + rise*sin(slope) + along"}});
    struct Step {
        double angle, begin, along;
    };
    // The third value is called "way" here, because "along" is already the expression that is
    // written in the loop. From the second step to the third offset alone changes, by 45; the last
    // step repeats the first, after a detour over other angles.
    for (const auto& [angle, begin, way] :
         {Step{20, 5, 30}, {15, 5, 30}, {15, 50, 30}, {-30, 9, 40}, {0, 9, 40}, {20, 5, 30}}) {
        SCOPED_TRACE(angle);
        write({{slope, std::to_string(angle)}, {offset, std::to_string(begin)}, {along, std::to_string(way)}});
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree);
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        // From the pivot it goes "way" along the side and 40, the depth of the body, across it.
        // Straight, with begin 9 and way 40, that is 49, 43; at 20 degrees with 5 and 30 it is
        // about 19.51, 50.85.
        EXPECT_NEAR(at.x, begin + way * c - 40 * s, 1e-6);
        EXPECT_NEAR(at.y, 3 + way * s + 40 * c, 1e-6);
    }
}

// The number that it shows is still that of the former angle. Who writes that again leaves the bore alone.
TEST_F(PlacedByFormula, InASideThatHadTurnedBeforeTheFormulaCame) {
    EXP_generic* const slope = EXP_create(part, "slope", "20");
    write({{sketch->GetExpression("angle"), "slope"}, {offset, "50"}});
    MODL_feature* const hole = add("Body side 3", middle("Body side 3"), "3", "2", false);
    // The body turns while the bore still has a mere number. This has to come before the first
    // formula, or the shown number and the real place would agree and there would be nothing to
    // tell apart.
    write({{slope, "50"}});
    // Reads the real distance from the pivot at 50, 3 to the bore, measured along the side at the
    // given angle. It uses the place where the bore stands and not its number, so both can be
    // compared.
    const auto ask_along = [hole](double angle) {
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        return (at.x - 50) * std::cos(angle * Math::degree) + (at.y - 3) * std::sin(angle * Math::degree);
    };
    // Writes x as the pivot's place along the side plus a distance. The distance passes through
    // std::to_string, which keeps six decimals, hence the wider tolerance of 1e-5 below.
    const auto write_along = [&](double along) {
        write({{hole->GetExpression("x"), "50*cos(slope) + 3*sin(slope) + " + std::to_string(along)}});
    };
    // "shown" is the distance that the number would mean at 50 degrees. A number left from 20
    // degrees is 50*cos(20) + 3*sin(20) + 30, about 78.01; less the pivot's 34.44 at 50 degrees,
    // that is about 43.57 instead of 30.
    const double along = ask_along(50),
                 shown = *hole->GetParameter("x") - 50 * std::cos(50 * Math::degree) - 3 * std::sin(50 * Math::degree);
    // Without a clear gap between both distances the next two checks couldn't tell which of them
    // was taken, so the test stops here.
    ASSERT_GT(shown, along + 10);
    // The formula's value equals the number that was already there, so nothing is meant to move:
    // the bore stays at "along" and doesn't jump to "shown".
    write_along(shown);
    EXPECT_NEAR(ask_along(50), along, 1e-5);
    // This value differs from the number shown, so it is taken at its word, as the real distance
    // along the side. The bore moves by 1, and keeps that distance when the body turns to 30
    // degrees.
    write_along(along + 1);
    EXPECT_NEAR(ask_along(50), along + 1, 1e-5);
    write({{slope, "30"}});
    EXPECT_NEAR(ask_along(30), along + 1, 1e-5);
}

// The body has gone on, but its former place is still in the formula.
TEST_F(PlacedByFormula, ToldWhereItLeavesItsPlaceInALeaningSide) {
    EXP_generic* const slope = EXP_create(part, "slope", "20");
    write({{sketch->GetExpression("angle"), "slope"}, {offset, "50"}});
    MODL_feature* const hole = add("Body side 3", middle("Body side 3"), "3", "2", false);
    // The place of the pivot stands here as the bare numbers 50 and 3. The formula follows the
    // angle, but knows nothing of offset.
    write({{hole->GetExpression("x"), "50*cos(slope) + 3*sin(slope) + 30"}});
    // Declared before the connection, as the handler pushes into it by reference: locals go in
    // reverse order, so the list outlives the connection.
    std::vector<double> told;
    const Connection heard =
        MODL_when_taken_along().connect([&](tag_t, const auto*, double stands, bool) { told.push_back(stands); });
    // While offset is still 50 the formula says just where the bore stands, so turning gives
    // nothing to tell.
    write({{slope, "30"}});
    EXPECT_THAT(told, testing::IsEmpty());
    write({{offset, "60"}});
    // What was told for the move itself doesn't matter here. The list is emptied so that the check
    // at the end counts the messages of the next turn alone.
    told.clear();
    write({{slope, "40"}});
    const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
    // The place of the bore measured along the side from the part's origin, as its x number
    // counts. The body begins 10 further on than the formula says, which at 40 degrees makes about
    // 10*cos(40) = 7.66 along the side.
    const double stands = at.x * std::cos(40 * Math::degree) + at.y * std::sin(40 * Math::degree);
    EXPECT_GT(std::abs(stands - *hole->GetParameter("x")), 1);
    // Just one message is expected, and it has to carry the place where the bore really stands,
    // not the value of its formula.
    EXPECT_THAT(told, testing::ElementsAre(testing::DoubleNear(stands, 1e-6)));
}

// It grows on both sides of where it turns, and neither number counts along it. Across, the hole isn't in the middle.
TEST_F(PlacedByFormula, ToldWhereMereNumbersLeaveTheMiddleOfALeaningBody) {
    // The body begins half its width before the origin, measured along its own direction. The
    // middle of its lower edge therefore stays at the origin, and a new width moves both ends by
    // the same amount.
    write({{sketch->GetExpression("angle"), "30"},
           {offset, "-width / 2 * cos(30)"},
           {sketch->GetExpression("y"), "-width / 2 * sin(30)"}});
    const Math::Vector3 along{std::cos(30 * Math::degree), std::sin(30 * Math::degree), 0};
    // It lies 6 across from the middle but in the middle along the body, so there is a middle to
    // lose in one direction only.
    const Math::Point3 centre = middle("Body top") + 6 * Math::Vector3{-along.y, along.x, 0};
    MODL_feature* const hole = add("Body top", centre, "3", "2", false);
    // It starts 8 along from the middle, so it has no middle to leave, and nothing may be told
    // about it.
    MODL_feature* const beside = add("Body top", centre + 8 * along, "3", "2", false);
    std::vector<const EXP_generic*> told;
    const Connection heard =
        MODL_when_off_middle().connect([&](tag_t, const EXP_generic* place) { told.push_back(place); });
    write({{width, "80"}});  // for 60
    // Both numbers of the hole are named, since a step along a body that leans by 30 degrees
    // changes x as well as y.
    EXPECT_THAT(told, testing::UnorderedElementsAre(hole->GetExpression("x"), hole->GetExpression("y")));
    // From 60 to 80 the beginning of the body goes back by 10, and mere numbers go with it. The
    // hole ends 10 before the middle, and the one beside it at 8 - 10 = -2.
    EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, centre.x - 10 * along.x, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(beside)->origin.x, centre.x - 2 * along.x, 1e-6);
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
    // Of the two numbers x alone gets a formula, which gives the x of the middle of the top for a
    // body turned about its pivot. The y stays the number it got when the hole was added.
    write({{hole->GetExpression("x"), "offset + 30*cos(slope) - 20*sin(slope)"}});
    // 10*cos and 10*sin are a step of 10 along the body. It counts on the numbers of another hole,
    // so these must say that hole's place in the part at each angle, or the step would start
    // elsewhere.
    write({{beside->GetExpression("x"), "mere_x + 10*cos(slope)"},
           {beside->GetExpression("y"), "mere_y + 10*sin(slope)"}});
    // The angles go past a right angle and past a half turn, where cosine and then sine change
    // sign. At 90 degrees with offset 9 the middle is at 9 - 20 = -11 and 3 + 30 = 33.
    for (const auto& [at, angle] : {std::pair{5, 20}, {5, -20}, {9, 60}, {9, 90}, {9, 200}, {5, 0}}) {
        SCOPED_TRACE(angle);
        write({{offset, std::to_string(at)}, {slope, std::to_string(angle)}});
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree), x = at + 30 * c - 20 * s,
                     y = 3 + 30 * s + 20 * c;
        for (const auto& [one, further] : {std::pair{mere, 0}, {hole, 0}, {beside, 10}}) {
            EXPECT_NEAR(MODL_ask_own_start(one)->origin.x, x + further * c, 1e-6) << one->GetUserObjectName();
            EXPECT_NEAR(MODL_ask_own_start(one)->origin.y, y + further * s, 1e-6) << one->GetUserObjectName();
        }
        // The mere number itself is brought up to date and not just the geometry: what y shows is
        // the place in the part where the hole stands.
        EXPECT_NEAR(*hole->GetParameter("y"), y, 1e-6);
    }
}

// Its bolts have mere numbers. They turn about it with the body, also where the boss gets its formulas only then.
TEST_F(PlacedByFormula, BoltsOfABossThatCountsOnTheAngle) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    // "first" is the angle at which the boss gets its formulas, "along" its distance from the
    // beginning of the body. The second round thus writes the formulas on a body that already
    // leans by 30.
    for (const auto& [first, along] : {std::pair{0, 30}, {30, 12}}) {
        SCOPED_TRACE(first);
        // The middle is 30 from the beginning, so along - 30 brings the boss to "along": 35 in the
        // first round and 17 in the second. This holds for a straight body, which is why each
        // round has to end at angle 0 and offset 5.
        const Math::Point3 at = middle("Body top") + Math::Vector3{along - 30.0, 0, 0};
        MODL_feature* const boss = add("Body top", at, "16", "5", true);
        // The names of the expressions carry the angle of the round, because those of the first
        // round still exist in the part when the second begins.
        const std::string top = boss->GetUserObjectName() + " top", bolt_x = "bolt_x" + std::to_string(first),
                          bolt_y = "bolt_y" + std::to_string(first), u = std::to_string(along);
        MODL_feature *const bolt = add(top, middle(top) + Math::Vector3{4, 0, 0}, "1", "2", false), *const beside =
                                                                                                        add(top,
                                                                                                            middle(top),
                                                                                                            "1", "2",
                                                                                                            false);
        name(bolt, "x", bolt_x);
        name(bolt, "y", bolt_y);
        // In the second round the boss still has mere numbers while it goes along to 30 degrees.
        // The formulas that follow give the very place it has then, so neither it nor its bolts
        // may jump.
        write({{slope, std::to_string(first)}});
        write({{boss->GetExpression("x"), "offset + " + u + "*cos(slope) - 20*sin(slope)"},
               {boss->GetExpression("y"), "3 + " + u + "*sin(slope) + 20*cos(slope)"},
               {beside->GetExpression("x"), bolt_x + " - 2*cos(slope)"},
               {beside->GetExpression("y"), bolt_y + " - 2*sin(slope)"}});
        // The first step writes the sizes that are there already, which checks the place right
        // after the formulas came. The last one restores offset 5 and angle 0 for the next round.
        for (const auto& [x, angle] : {std::pair{5, first}, {5, 40}, {9, 40}, {7, 100}, {5, 0}}) {
            SCOPED_TRACE(angle);
            write({{offset, std::to_string(x)}, {slope, std::to_string(angle)}});
            const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree);
            for (const auto& [one, further] : {std::pair{boss, 0}, {bolt, 4}, {beside, 2}}) {
                const Zelt::Vec3 stands = MODL_ask_own_start(one)->origin;
                // The bolt sits 4 from the boss's middle, and the other 4 - 2 = 2, both measured
                // along the body. With along 30, offset 9 and 40 degrees the boss is at x 19.13
                // and the bolt at 22.19.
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
    // One kind of formula leaves the angle out and is read as for a straight body, the other holds
    // it. Both have to come out on the same turned body in the end.
    write({{boss->GetExpression("x"), "offset + 30"},  // and a mere number for "y"
           {bore->GetExpression("x"), "offset + 45*cos(slope) - 20*sin(slope)"},
           {bore->GetExpression("y"), "3 + 45*sin(slope) + 20*cos(slope)"}});
    // First the three features on the body are suppressed one by one, then the body that carries
    // them. The loop below checks the same places for both.
    for (const std::vector<MODL_feature*>& left_out : {std::vector{boss, bolt, bore}, {body}}) {
        SCOPED_TRACE(left_out.size());
        for (MODL_feature* one : left_out) one->SetSuppressed(true);
        // Angle and offset change in two separate calls while the features are out, so they miss a
        // turn and then a move, and have to catch up with both at once.
        write({{slope, "30"}});
        write({{offset, "50"}});
        for (MODL_feature* one : left_out) one->SetSuppressed(false);
        // SetSuppressed is followed by no write here, so the update is asked for by itself, and
        // has to end without an error, before any place is read.
        EXPECT_EQ(UPDATE_do_update(), 0);
        for (const auto& [one, along] : {std::pair{boss, 30}, {bolt, 34}, {bore, 45}}) {
            const Zelt::Vec3 at = MODL_ask_own_start(one)->origin;
            // The 10 is 20*sin(30), the part of the step across the body. The boss stands at 50 +
            // 25.98 - 10 = 65.98, and not at the 80 that "offset + 30" gives by itself.
            EXPECT_NEAR(at.x, 50 + along * std::cos(30 * Math::degree) - 10, 1e-6) << one->GetUserObjectName();
            // along is a whole number, so the point in "2." matters: for the bore 45 / 2. is 22.5,
            // where a whole division would give 22.
            EXPECT_NEAR(at.y, 3 + along / 2. + 20 * std::cos(30 * Math::degree), 1e-6) << one->GetUserObjectName();
        }
        // Brings the body back to where the features were made, so that the second round starts
        // from the same state as the first.
        write({{slope, "0"}, {offset, "5"}});
    }
}

// The forearm hangs on the end of the body, so slope turns both and bend turns the forearm alone.
// Its direction is the sum of the two angles.
TEST_F(PlacedByFormula, WhereTwoAnglesTurnTheBody) {
    name(sketch, "y", "rise");
    const auto [slope, bend] = hang_forearm();
    MODL_feature *const hole = add("Forearm top", middle("Forearm top"), "3", "2", false), *const other = add(
                                                                                               "Forearm top",
                                                                                               middle("Forearm top"),
                                                                                               "4", "2", false);
    // The way goes along the arm to its end, then 25 along the forearm and 5 across it, which is
    // the middle of its top.
    const std::string x = "offset + width*cos(slope) + 25*cos(slope + bend) - 5*sin(slope + bend)",
                      y = "rise + width*sin(slope) + 25*sin(slope + bend) + 5*cos(slope + bend)";
    // One hole gets both formulas and the other gets y alone, keeping a mere number for x. Both
    // have to be found at the same place in each step.
    write({{hole->GetExpression("x"), x}, {hole->GetExpression("y"), y}, {other->GetExpression("y"), y}});
    // In the fourth step both angles cancel, so the forearm lies level though its beginning has
    // risen: the holes are at 5 + 69.28 + 25 = 99.28 and 3 + 40 + 5 = 48.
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

// Folded as a Z, it lies as it did at first, but elsewhere. One is drilled while it is folded so.
TEST_F(PlacedByFormula, WhereTheAnglesOfItsBodyAddUpToNothing) {
    const auto [slope, bend] = hang_forearm();
    // Adds a hole at a distance from the middle of the forearm, then writes an x formula that has
    // the value it stands at already. So the formula doesn't move it, and "beside" still tells
    // where it is.
    const auto drill = [&](double beside, const char* formula) {
        MODL_feature* const hole =
            add("Forearm top", middle("Forearm top") + Math::Vector3{beside, 0, 0}, "3", "2", false);
        write({{hole->GetExpression("x"), formula}});
        return hole;
    };
    // Straight, the middle is at 5 + 60 + 25 = 90. The second hole is 10 further on, and its
    // formula gives 60 + 40 = 100 with the offset of 5 hidden in the 40.
    MODL_feature *const hole = drill(0, "offset + width + 25"), *const other = drill(10, "width + 40");
    write({{slope, "60"}, {bend, "-60"}});
    MODL_feature* const later = drill(-10, "offset + 45");  // 60*cos(60) + 15
    // Reads the size from the text of its formula. This works for the sizes used here because they
    // hold plain numbers by then; std::stod throws where the text begins with a name.
    const auto value = [](const EXP_generic* size) { return std::stod(size->GetFormula()); };
    const auto expect_along = [&](MODL_feature* one, double along) {
        const double arm = value(width), turned = value(slope) * Math::degree,
                     both = turned + value(bend) * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(one)->origin;
        EXPECT_NEAR(at.x, value(offset) + arm * std::cos(turned) + along * std::cos(both) - 5 * std::sin(both), 1e-6);
        EXPECT_NEAR(at.y, 3 + arm * std::sin(turned) + along * std::sin(both) + 5 * std::cos(both), 1e-6);
    };
    // Each step changes a single size, so the forearm passes through angles that don't cancel:
    // slope 1 leaves it at -59 degrees, and bend -1 makes the sum nothing again, now with small
    // angles.
    for (const auto& [size, formula] : {std::pair{offset, "9"},
                                        {slope, "1"},
                                        {bend, "-1"},
                                        {slope, "60"},
                                        {bend, "-60"},
                                        {width, "80"},
                                        {bend, "0"}}) {
        SCOPED_TRACE(size->GetUserObjectName() + " " + formula);
        write({{size, formula}});
        expect_along(hole, 25);
        expect_along(other, 35);
        // The width came into that hole's formula as the number 60*cos(60) = 30. Once the width is
        // 80 the formula no longer says where it is in the forearm, so it is checked up to that
        // step only.
        if (value(width) == 60) expect_along(later, 15);  // which leaves that out
    }
}

// A ramp's slope follows from its length, too. Its second section and the landing get their angles from the ground.
TEST_F(PlacedByFormula, BehindTheFirstSectionOfARamp) {
    EXP_generic* const high = EXP_create(part, "high", "0");
    write({{sketch->GetExpression("angle"), "asin(high / width)"}});
    // This sketch stays level and gives the other bodies a side from which their angles are
    // measured, in place of the side of the ramp that leans.
    make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Ground");
    const auto drill = [&](const std::string& body, const char* angle, const char* formula) {
        MODL_feature* const base = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, (body + " base").c_str());
        make("Extrude", {base}, {{"height", 3}}, body.c_str());
        // The update comes first, as the next lines look up sides of the new body by name and hold
        // them.
        EXPECT_EQ(UPDATE_do_update(), 0);
        RM_entity* const edge = find(body + " base side 1");
        EXP_generic* const turn = hold(base, RPO_angular, {find("Ground side 1")}, {edge}, 0)->GetExpression();
        // Joins the beginning of the new body to the far end of the ramp's lower edge. Its angle
        // is held apart from this, so it goes along with the ramp but doesn't have to lean with
        // it.
        hold(base, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {edge, RPO_end}, 0);
        write({{turn, angle}});
        MODL_feature* const hole = add(body + " side 3", middle(body + " side 3"), "1", "2", false);
        write({{hole->GetExpression("x"), formula}});
        return hole;
    };
    // The second section leans as the ramp does, by the same formula, so its x is written as for a
    // straight ramp. The landing stays level while its beginning shifts, so its formula has to
    // hold the cosine.
    MODL_feature *const second = drill("Section", "asin(high / width)", "offset + width + 25"),
                        *const level = drill("Landing", "0", "offset + width * cos(asin(high / width)) + 25");
    // From {60, 10} to {80, 10} the length alone changes, and still the angle does too, as it
    // follows from both sizes.
    for (const auto& [length, rise] : {std::pair{60, 30}, {60, 10}, {80, 10}, {80, 40}, {60, 0}}) {
        write({{width, std::to_string(length)}, {high, std::to_string(rise)}});
        // Both are whole numbers, so one is made a double first; 30 / 60 would otherwise be 0.
        const double slope = std::asin(double(rise) / length);
        // rise and length are structured bindings, which a lambda can't capture by a plain [&]
        // before C++20, so they get captures with a value.
        const auto expect_behind = [&, rise = rise, length = length](MODL_feature* hole, double angle) {
            const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
            // With 60 and 30 the ramp leans by 30 degrees. The hole in the section is then at 5 +
            // 51.96 + 21.65 - 5 = 73.61, and that in the landing at 5 + 51.96 + 25 = 81.96.
            EXPECT_NEAR(at.x, 5 + length * std::cos(slope) + 25 * std::cos(angle) - 10 * std::sin(angle), 1e-6) << rise;
            EXPECT_NEAR(at.y, 3 + rise + 25 * std::sin(angle) + 10 * std::cos(angle), 1e-6) << rise;
        };
        expect_behind(second, slope);
        expect_behind(level, 0);
    }
}

// A bracket's flange begins at the end of what leans, and ends where it always did.
TEST_F(PlacedByFormula, ToldWhereItGoesAlongInWhatIsHeldLevelByAnAngle) {
    EXP_generic* const slope = EXP_create(part, "slope", "20");
    EXP_create(part, "rim", "150");
    write({{sketch->GetExpression("angle"), "slope"}});
    make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Ground");
    std::vector<MODL_feature*> holes;
    // There are three ways to stay at one angle: level with the ground, at 5 degrees to it, and
    // turned back from the leaning side by just as much as that leans.
    for (const auto& [from, angle] :
         {std::pair{"Ground side 1", "0"}, {"Ground side 1", "5"}, {"Base side 1", "-slope"}}) {
        const std::string flange = "Flange " + std::to_string(holes.size());
        MODL_feature* const base = make("Sketch", {}, {{"depth", 30}, {"width", 90}}, (flange + " base").c_str());
        make("Extrude", {base}, {{"height", 3}}, flange.c_str());
        EXPECT_EQ(UPDATE_do_update(), 0);
        RM_entity* const edge = find(flange + " base side 1");
        EXP_generic* const turn = hold(base, RPO_angular, {find(from)}, {edge}, 0)->GetExpression();
        hold(base, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {edge, RPO_end}, 0);
        // The width takes up what the leaning body leaves, so the end of a level flange is at 5 +
        // 150 = 155 at each slope, while its beginning shifts.
        write({{turn, angle}, {base->GetExpression("width"), "rim - width * cos(slope)"}});
        holes.push_back(add(flange + " top", middle(flange + " top"), "3", "2", false));
        // The formula names neither the slope nor the width of the body, though the place of the
        // flange counts on both. Its value is 150 - 40 = 110.
        write({{holes.back()->GetExpression("x"), "rim - 40"}});
    }
    std::map<tag_t, double> told;
    const Connection heard = MODL_when_taken_along().connect(
        [&](tag_t feature, const auto*, double stands, bool) { told[feature] = stands; });
    write({{slope, "25"}});
    // How far the end of the leaning body shifts from 20 to 25 degrees, about -2.00. The holes go
    // along with the beginning of their flange by that much, although their formulas still give
    // 110.
    const double gone = 60 * (std::cos(25 * Math::degree) - std::cos(20 * Math::degree));
    for (MODL_feature* const hole : holes) {
        EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, 110 + gone, 1e-6);
        // If nothing was told for a hole, operator[] puts in 0 and the check fails, so a missing
        // message is noticed as well as a wrong one.
        EXPECT_NEAR(told[hole->tag()], 110 + gone, 1e-6);
    }
}

TEST_F(PlacedByFormula, InTheMiddleOfAStrutWhoseLengthFollowsFromItsAngle) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    name(sketch, "y", "rise");
    // The length grows as the strut leans, so that its far end stays at 5 + 60 = 65 in x. The
    // angle thus acts on the place of the hole in two ways: by turning it and by way of the width.
    write({{sketch->GetExpression("angle"), "slope"}, {width, "60 / cos(slope)"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + width / 2"}, {hole->GetExpression("y"), "rise + 10"}});
    for (const int angle : {20, -20, 0}) {
        write({{slope, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        // Half the length is 30 / cos(slope), which covers 30 in x at each angle. The 10 across
        // then takes 10*sin off that: at 20 degrees the hole is at 31.58 and about 23.32.
        EXPECT_NEAR(at.x, 35 - 10 * std::sin(turned), 1e-6) << angle;
        EXPECT_NEAR(at.y, 3 + 30 * std::tan(turned) + 10 * std::cos(turned), 1e-6) << angle;
    }
}

// How far they are from its lower edge stays as it was typed, or is a size of its own. In each step they stand where
// the sizes say, and not by the way there.
TEST_F(PlacedByFormula, InTheMiddleOfARailThatClimbsByItsSizes) {
    const auto create_length = [this](const char* name, const char* length) {
        return EXP_create(part, name, length, EXP_generic::Number, Part::Unit::GetType("MilliMeter"));
    };
    EXP_generic *const rail = create_length("rail", "60"), *const high = create_length("high", "0"),
                       *const edge = create_length("edge", "13");
    // The rail is both the width and a part of the angle, so a new length also turns the body
    // unless "high" is 0.
    write({{width, "rail"}, {sketch->GetExpression("angle"), "asin(high / rail)"}});
    MODL_feature* const typed = add("Body top", middle("Body top"), "3", "2", false);
    // Its y is 13, the value of "edge", so the formula written next leaves it where it is. The
    // other hole keeps the 23 it was given as a mere number.
    MODL_feature* const sized = add("Body top", middle("Body top") + Math::Vector3{0, -10, 0}, "3", "2", false);
    write({{typed->GetExpression("x"), "offset + rail / 2"},
           {sized->GetExpression("x"), "offset + rail / 2"},
           {sized->GetExpression("y"), "edge"}});
    struct Step {
        double length, rise, above;
    };
    // The third step changes "edge" alone, which may move one hole and not the other. Later steps
    // lean the other way, lie straight and then climb by 50 on 60, about 56 degrees.
    for (const auto& [length, rise, above] :
         {Step{60, 30, 10}, {80, 30, 10}, {80, 30, 5}, {80, -40, 5}, {80, 0, 5}, {60, 0, 10}, {60, 50, 15}}) {
        SCOPED_TRACE(std::to_string(length) + " " + std::to_string(rise));
        write({{rail, std::to_string(length)}, {high, std::to_string(rise)}, {edge, std::to_string(3 + above)}});
        const double slope = std::asin(rise / length);
        // The distance from the lower edge is 23 - 3 = 20 for the hole with the mere number, and
        // "above" for the one whose y is "edge", as that is written as 3 + above.
        for (const auto& [hole, way] : {std::pair{typed, 20.}, {sized, above}}) {
            const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
            // Here x is the place in the part and the distance from the lower edge is kept square
            // to that edge. On a line that climbs, this distance takes way / cos(slope) upwards:
            // for 60 and 30 the typed hole is at 35 and 3 + 17.32 + 23.09 = 43.41.
            EXPECT_NEAR(at.x, 5 + length / 2, 1e-6);
            EXPECT_NEAR(at.y, 3 + length / 2 * std::tan(slope) + way / std::cos(slope), 1e-6);
        }
    }
}

// Its teeth are no angle, though they have no unit.
TEST_F(PlacedByFormula, InACrankThatTurnsByAGearRatio) {
    EXP_generic* const turn = EXP_create(part, "turn", "0", EXP_generic::Number, Part::Unit::GetType("Degrees"));
    EXP_create(part, "teeth", "2");
    // The angle counts on two sizes, "turn" in degrees and "teeth" without a unit. The x of the
    // hole will hold the second one, but that doesn't make it a formula with an angle in it.
    write({{sketch->GetExpression("angle"), "turn / teeth"}});
    MODL_feature* const hole = add("Body top", middle("Body top"), "3", "2", false);
    write({{hole->GetExpression("x"), "offset + 15 * teeth"}});
    for (const double angle : {30, -20, 0}) {
        // The ratio halves the turn, so twice the angle is written to have the body lean by
        // "angle".
        write({{turn, std::to_string(2 * angle)}});
        const double slope = angle * Math::degree;
        // x stays at 5 + 15 * 2 = 35 at each angle. The hole keeps its distance of 20 from the
        // lower edge, so y is where a line at that distance passes x 35: at 30 degrees 3 + 17.32 +
        // 23.09.
        EXPECT_NEAR(MODL_ask_own_start(hole)->origin.x, 35, 1e-6);
        EXPECT_NEAR(MODL_ask_own_start(hole)->origin.y, 3 + 30 * std::tan(slope) + 20 / std::cos(slope), 1e-6);
    }
}

// Which side it hangs on, and leans to, says a sign. That is no angle, so the corner stays where the sign has it.
TEST_F(PlacedByFormula, InASlatForLeftAndRightHands) {
    // The order of these declarations matters: "hand" has to exist before the slat is hung by a
    // formula that names it, and the slat before its width can get the name "length".
    EXP_generic *const hand = EXP_create(part, "hand", "1"), *const tilt = hang_slat_on_post("100 * hand"),
                       *const lean = EXP_create(part, "lean", "0", EXP_generic::Number, Part::Unit::GetType("Degrees")),
                       *const length = name(named("Slat base"), "width", "length");
    write({{tilt, "hand * lean"}});
    MODL_feature* const hole = add("Slat side 3", middle("Slat side 3"), "2", "1", false);
    write({{hole->GetExpression("x"), "offset + 100 * hand + length / 2"}});
    // The side changes once while the slat lies straight and once while it leans by 20, where its
    // tilt jumps from -20 to 20. The length changes at both slants, too.
    for (const auto& [side, degrees, size] : {std::tuple{1, 25, 100},
                                              {1, 25, 120},
                                              {1, 0, 120},
                                              {-1, 0, 120},
                                              {-1, 20, 120},
                                              {-1, 20, 100},
                                              {1, 20, 100},
                                              {1, 0, 100}}) {
        SCOPED_TRACE(testing::Message() << side << ' ' << degrees << ' ' << size);
        // The side is written by itself, so for a moment the slat is on its new side with the lean
        // and length of the step before.
        write({{hand, std::to_string(side)}});
        write({{lean, std::to_string(degrees)}, {length, std::to_string(size)}});
        const double turned = side * degrees * Math::degree, along = size / 2.;
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        // The corner is 100 to one side of the post or the other, but the slat runs to the right
        // from it in both cases. For side -1, lean 20 and size 100 the hole is at about -44.60,
        // 50.30.
        EXPECT_NEAR(at.x, 5 + 100 * side + along * std::cos(turned) - 10 * std::sin(turned), 1e-6);
        EXPECT_NEAR(at.y, 58 + along * std::sin(turned) + 10 * std::cos(turned), 1e-6);
    }
}

// A head at the end of an arm, which tilts and grows.
TEST_F(PlacedByFormula, WhatItsBodyHangsOnTurns) {
    EXP_generic* const slope = EXP_create(part, "slope", "0");
    write({{sketch->GetExpression("angle"), "slope"}});
    MODL_feature* head = make("Sketch", {}, {{"depth", 30}, {"width", 20}}, "Head base");
    make("Extrude", {head}, {{"height", 3}}, "Head");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Only the corner is held and no angle, so the head is carried round by the arm without
    // turning itself.
    hold(head, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Head base side 1"), RPO_end}, 0);
    EXP_generic* const x = add("Head top", middle("Head top"), "3", "2", false)->GetExpression("x");
    struct Case {
        const char* formula;
        double wanted;  // with a width of 90 for 60 and a slope of 60 for 0
    };
    // At first each formula gives 73. With width 90 and slope 60 the first is 5 + 45 + 8 = 58, and
    // the second, which lacks the new width, gets the rest from the head's move: 43 + 15. The
    // third stands at its own value 5 + 90 + 8 = 103, and the mere number goes along by 50 - 65 =
    // -15.
    for (const auto& [formula, wanted] : {Case{"offset + width*cos(slope) + 8", 58},
                                          {"13 + 60*cos(slope)", 58},
                                          {"offset + width + 8", 103},
                                          {"73", 58}}) {
        write({{x, formula}});
        // Slope and width are written in separate calls, so the head moves twice. The way back
        // takes them in reverse order, and has to end at 73 for each formula, with nothing left
        // over from the detour.
        for (const Formulas& change : {Formulas{{slope, "60"}}, {{width, "90"}}}) write(change);
        EXPECT_NEAR(stands(), wanted, 1e-6) << formula;
        for (const Formulas& change : {Formulas{{width, "60"}}, {{slope, "0"}}}) write(change);
        EXPECT_NEAR(stands(), 73, 1e-6) << formula;
    }
}

// The formula grows by 7 with offset, and so does the place of the body. The hole may move by that
// just once, and in x, not along the body, which points up by now.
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
    // "true" takes the other end of the side, the one at the full width. The boom is therefore
    // held, and turns, at its far end, while its sketch begins at the near one.
    const RPO_reference_s post{find("Base side 1"), RPO_end}, pin{find("Boom base side 1"), RPO_end, true};
    EXP_generic* const tilt =
        hold(boom, RPO_angular, {find("Base side 1")}, {find("Boom base side 1")}, 0)->GetExpression();
    EXP_generic* const pivot = hold(boom, RPO_horizontal, post, pin, 150)->GetExpression();
    hold(boom, RPO_vertical, post, pin, 60);
    // Kept as a name and not as a pointer, since the part is saved and opened again further down
    // and the feature is then looked up anew.
    const std::string called = add("Boom top", middle("Boom top"), "3", "2", false)->GetUserObjectName();
    ASSERT_TRUE(EXP_rename(pivot, "pivot"));
    ASSERT_TRUE(EXP_rename(tilt, "tilt"));
    // Measures from the pin to the hole in the boom's own directions. The pin is found from the
    // sketch's start and its present width, so the check also holds when the boom has moved,
    // turned or grown.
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
    // The boom is 100 long, so its middle is 50 back from the pin. The hole has mere numbers up to
    // here and has gone along with both changes.
    expect_at(-50, 40);
    write(
        {{named(called)->GetExpression("x"), "offset + pivot - 30"}});  // where it would be if the boom weren't turned
    // The formula gives 5 + 170 - 30 = 145, which is 30 before the pin at 175. It is read along
    // the boom as if that were straight, so the hole is 30 from the pin at 40 degrees, too.
    expect_at(-30, 40);
    UNDO_QD_set_mark(UNDO_visible, "Pivot");
    write({{pivot, "190"}, {tilt, "75"}});
    expect_at(-30, 75);
    // Takes back the pivot and the tilt, which have to come back together with what was noted for
    // the hole: it must be 30 from the pin at the old angle again.
    UNDO_undo_latest();
    write({});
    expect_at(-30, 40);
    save_and_open(&part);
    // The expressions are fetched by name from the opened part, and the pointers from before
    // aren't used any more.
    write({{EXP_generic_ask_exp_of_var(part, "pivot"), "140"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "-90"}});
    expect_at(-30, -90);
    // The boom grows at its near end, as the pin holds the far one. The distance from the pin
    // stays 30, though the beginning of the sketch moves.
    write({{named("Boom base")->GetExpression("width"), "120"}, {EXP_generic_ask_exp_of_var(part, "tilt"), "0"}});
    expect_at(-30, 0);
}

// The other body prolongs the first one and turns with it. Its bore counts on how long that is, and not on its place.
TEST_F(PlacedByFormula, InWhatIsHeldByTheEndOfATurnedBody) {
    MODL_feature* const tail = make("Sketch", {}, {{"depth", 10}, {"width", 50}}, "Tail base");
    make("Extrude", {tail}, {{"height", 20}}, "Tail");
    ASSERT_EQ(UPDATE_do_update(), 0);
    // An angle of 0 to the first body's side makes the tail turn with it, and the next line puts
    // its beginning on that body's end.
    hold(tail, RPO_angular, {find("Base side 1")}, {find("Tail base side 1")}, 0);
    hold(tail, RPO_point_onto_point, {find("Base side 1"), RPO_end, true}, {find("Tail base side 1"), RPO_end}, 0);
    MODL_feature* const hole = add("Tail side 3", middle("Tail side 3"), "2", "1", false);
    // The value is 90, which is 5 + 60 + 25, so 30 holds the offset of 5 as a number. A later
    // change of offset still moves the bore, because the whole tail is carried along.
    write({{hole->GetExpression("x"), "width + 30"}});
    // Place, length and angle change in one call, so their shares have to be told apart. The third
    // step changes the length alone, while the bodies are turned.
    for (const auto& [at, length, angle] : {std::tuple{5, 60, 12}, {9, 80, 45}, {9, 50, 45}, {7, 60, 0}}) {
        SCOPED_TRACE(angle);
        write({{offset, std::to_string(at)},
               {width, std::to_string(length)},
               {sketch->GetExpression("angle"), std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 stands = MODL_ask_own_start(hole)->origin;
        // From the pivot it is the length of the first body and 25 along, then 10 across. With 9,
        // 80 and 45 degrees that is about 76.18 and 84.32.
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
    // The corner's x counts on "reach" alone and its y on the angle alone, so turning lifts or
    // lowers the corner without shifting it sideways.
    write({{turn, "swing"}, {x, "reach"}, {y, "55 - 20*tan(swing)"}});
    MODL_feature* const hole = add("Lid side 3", middle("Lid side 3"), "2", "1", false);
    write({{swing, "20"}});
    // Written while the lid is turned by 20. The corner is at offset + reach, so the bore goes to
    // 30 along the side, and no longer sits in its middle at 50.
    write({{hole->GetExpression("x"), "offset + reach + 30"}});
    // The first step keeps the state in which the formula was written, the second changes "reach"
    // alone, and the third changes both, with an angle to the other side.
    for (const auto& [way, angle] : {std::pair{110, 20}, {130, 20}, {90, -35}, {100, 0}}) {
        SCOPED_TRACE(angle);
        write({{reach, std::to_string(way)}, {swing, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(hole)->origin;
        EXPECT_NEAR(at.x, 5 + way + 30 * std::cos(turned) - 10 * std::sin(turned), 1e-6);
        EXPECT_NEAR(at.y, 58 - 20 * std::tan(turned) + 30 * std::sin(turned) + 10 * std::cos(turned), 1e-6);
    }
    write({{swing, "20"}});
    write({{hole->GetExpression("x"), "130"}});  // a mere number, 5 less than the formula
    // Before, the formula gave 5 + 100 + 30 = 135. 130 is therefore read as 5 less along the
    // turned side, 25 from the corner, and not as an x of 130 in the part.
    EXPECT_NEAR(stands(), 105 + 25 * std::cos(20 * Math::degree) - 10 * std::sin(20 * Math::degree), 1e-5);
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
    // The other end of side 3 is the corner right above the pivot of the door. From there the mesh
    // begins, so a thicker door pushes it outwards.
    hold(mesh, RPO_point_onto_point, {find("Base side 3"), RPO_end, true}, {find("Mesh base side 1"), RPO_end}, 0);
    write({{mesh->GetExpression("z"), "legs + gap"}});
    MODL_feature* const hole = add("Mesh side 3", middle("Mesh side 3"), "3", "1", false);
    // In this side the second number counts downwards, hence the minus: the bore is at a height of
    // legs + 20. "gap" lifts the mesh but isn't in the formula, and the bore stays at that height.
    write({{hole->GetExpression("x"), "offset + 30"}, {hole->GetExpression("y"), "-(legs + 20)"}});
    struct Case {
        double offset, thick, legs, gap, open, bend;
    };
    // The second case changes the thickness alone on an open door, though the bore's formula
    // doesn't name it. In the fifth and sixth the mesh is turned against the door as well.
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
        // The way goes across the door by its thickness, then 30 along the mesh and 1, its depth,
        // across that. In the first case that makes 5 - 20 + 25.98 - 0.5 = 10.48.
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
    // The corner is computed back from a pivot that lies 40 along the lever and 5 across it. At a
    // swing of 0 this gives 110 and 55, just what the two holds had, so the lever doesn't jump.
    write({{turn, "swing"}, {x, "pivot - 40*cos(swing) + 5*sin(swing)"}, {y, "60 - 40*sin(swing) - 5*cos(swing)"}});
    name(sketch, "y", "rise");
    const Math::Point3 middle_now = middle("Lever top");
    MODL_feature* const bearing = add("Lever top", middle_now, "3", "2", false);
    MODL_feature* const pin = add("Lever top", middle_now, "4", "2", false);
    // The bearing sits on the pivot, the one point that stays while the lever turns. Its formulas
    // need no angle, and yet the hole must not be swung round: it is at 5 + pivot, 63 at each
    // angle.
    write({{bearing->GetExpression("x"), "offset + pivot"}, {bearing->GetExpression("y"), "rise + 60"}});
    // The pin is 30 further along the lever than the bearing. Here the formulas hold the angle
    // themselves, and their values are the place: at 90 degrees and a pivot of 150 that is 155,
    // 93.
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
    EXP_generic* const deep = EXP_create(part, "deep", "300");
    // The terms with the tilt just undo what the turn does to the middle: going 50 along and 5
    // across from the corner leaves deep / 2. So the middle of the slat stays at that x, while it
    // rises and sinks.
    EXP_generic* const tilt = hang_slat_on_post("deep / 2 - 50*cos(tilt) + 5*sin(tilt)");
    name(sketch, "y", "rise");
    MODL_feature* const pin = add("Slat top", middle("Slat top"), "3", "2", false);
    MODL_feature* const other_pin = add("Slat bottom", middle("Slat bottom"), "3", "2", false);
    // The bottom is seen from below, so its y counts the other way and the formula has a minus. It
    // names the whole height of the middle, where the pin in the top leaves this to its mere
    // number.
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
    // 155 is where the pin stands at this moment, so it doesn't move. What changes is that its x
    // no longer follows "deep", and simply goes along as the slat is turned next.
    write({{pin->GetExpression("x"), "155"}});  // a mere number
    write({{tilt, "30"}});
    // The formula is written while the slat leans by 30, and has to mean the same as the one
    // written while it was straight: x 155 and a y of 58 + 25 + 4.33.
    write({{pin->GetExpression("x"), "deep / 2 + offset"}});  // in the turned slat
    expect_in_middle(300, 30);
}

// No point of it stays. Its numbers move the pin along the slat, and back to where it was, also by way of a formula.
// Where something else fails and is accepted, all is counted a second time.
TEST_F(PlacedByFormula, ChangedAndChangedBackInATurnedSlat) {
    EXP_generic* const tilt = hang_slat_on_post("150 - 50*cos(tilt) + 5*sin(tilt)");
    MODL_feature* const blend = make("Edge Blend", {body}, {{"radius", 1}});
    blend->AddEdge(find("Body side 1 / side 4"));
    EXP_generic* const radius = blend->GetExpression("radius");
    MODL_feature* const pin = add("Slat top", middle("Slat top"), "3", "2", false);
    const std::string stud = add("Slat top", {185, 63, 5}, "8", "4", true)->GetUserObjectName();
    // Each failure is accepted, so an update in which the rounding fails goes on and the places
    // can still be checked.
    UPDATE_set_failure_handler(
        [](OM::TaggedObject*, int, const UPDATE_failure_s*, int, void*, int) -> int { return UPDATE_accept; });

    struct Spot {
        double along, across;  // from the slat's middle
    };
    // Where a spot of the slat lies at a given angle. The corner's own formula cancels the 50
    // along and 5 across in x, so there the spot alone is left, while y keeps the full way from
    // the corner.
    const auto ask_place = [](int angle, const Spot& spot) {
        const double c = std::cos(angle * Math::degree), s = std::sin(angle * Math::degree);
        return Math::Point3{155 + spot.along * c - spot.across * s, 58 + (50 + spot.along) * s + (5 + spot.across) * c,
                            0};
    };
    int last_angle = 0;
    Spot last{};
    Math::Point3 numbers = ask_place(0, {});
    EXP_create(part, "none", "0");
    // "none" is 0, so the prefix leaves the value as it is and only makes the text a formula. Both
    // kinds of text have to move the pin to the same place.
    const std::string number, formula = "none + ";
    // A radius of 500 doesn't fit a body 60 wide and 40 deep, so the steps that have it are those
    // where the rounding fails. They fall on a turn as well as on a change of the pin's own
    // numbers.
    for (const auto& [angle, spot, rounding, x] : {std::tuple{60, Spot{0, 0}, "500", number},
                                                   {60, {0, 3}, "1", number},
                                                   {60, {0, 0}, "1", number},
                                                   {60, {20, 3}, "1", number},
                                                   {-20, {20, 3}, "500", number},
                                                   {60, {20, 3}, "1", number},
                                                   {60, {10, 3}, "1", formula},
                                                   {60, {10, 0}, "500", formula},
                                                   {60, {20, 0}, "1", number},
                                                   {30, {-10, 3}, "1", number},
                                                   {60, {0, 0}, "1", number},
                                                   {0, {0, 0}, "1", number}}) {
        SCOPED_TRACE(testing::Message() << angle << " degrees, " << spot.along << ", " << spot.across);
        // How far the turn carries the pin at its former spot. That goes into its numbers first,
        // before the change of the spot itself.
        const Math::Vector3 way = ask_place(angle, last) - ask_place(last_angle, last);
        // A change typed into x or y counts along the slat or across it, so the number and the
        // place drift apart. After the second step y shows 106.80, while the pin is at 152.40,
        // 105.30.
        numbers = numbers + way + Math::Vector3{spot.along - last.along, spot.across - last.across, 0};
        Formulas formulas{{tilt, std::to_string(angle)}, {radius, rounding}};
        // A number is written only where the spot changes in its direction. The other one has to
        // be left alone, to show that it is carried along by itself.
        if (spot.along != last.along) formulas.emplace_back(pin->GetExpression("x"), x + std::to_string(numbers.x));
        if (spot.across != last.across) formulas.emplace_back(pin->GetExpression("y"), std::to_string(numbers.y));
        write(formulas);
        const Math::Point3 place = ask_place(angle, spot);
        if (angle == 0) numbers = place;  // the slat lies as it did for the pin
        EXPECT_NEAR(MODL_ask_own_start(pin)->origin.x, place.x, 1e-5);
        EXPECT_NEAR(MODL_ask_own_start(pin)->origin.y, place.y, 1e-5);
        EXPECT_NEAR(*pin->GetParameter("x"), numbers.x, 1e-5);
        EXPECT_NEAR(*pin->GetParameter("y"), numbers.y, 1e-5);
        last_angle = angle;
        last = spot;
    }
    write({{tilt, "60"}});
    const Math::Point3 centre = middle(stud + " top");
    MODL_feature* const bore = add(stud + " top", centre, "2", "1", false);
    // A bore that is new on the turned slat starts with numbers that are its place in the part,
    // unlike those of the pin, which has been moved on the slat while that was turned.
    EXPECT_NEAR(*bore->GetParameter("x"), centre.x, 1e-5);
    EXPECT_NEAR(*bore->GetParameter("y"), centre.y, 1e-5);
}

// No point of it stays, so a mere number says where a hole stands, and not how far along the slat. The next ones get
// their formulas while it is turned, the last one first.
TEST_F(PlacedByFormula, AsFarFromItsNeighbourInATurnedSlat) {
    MODL_feature* const slat = make("Sketch", {}, {{"depth", 10}, {"width", 100}, {"x", 105}, {"y", 58}}, "Slat base");
    make("Extrude", {slat}, {{"height", 5}}, "Slat");
    ASSERT_EQ(UPDATE_do_update(), 0);
    EXP_generic* const tilt = EXP_create(part, "tilt", "0");
    const RPO_reference_s post{find("Base side 1"), RPO_end}, corner{find("Slat base side 1"), RPO_end};
    EXP_generic* const turn =
        hold(slat, RPO_angular, {find("Base side 1")}, {find("Slat base side 1")}, 0)->GetExpression();
    EXP_generic* const along = hold(slat, RPO_horizontal, post, corner, 100)->GetExpression();
    EXP_generic* const up = hold(slat, RPO_vertical, post, corner, 55)->GetExpression();
    // The corner slides to the side and rises as the slat tilts, in different ways, so the numbers
    // of the first hole change with the angle even if nobody touches it.
    write({{turn, "tilt"}, {along, "100 + 30*sin(tilt)"}, {up, "55 + 20*tan(tilt)"}});
    MODL_feature* const first = add("Slat top", {125, 63, 5}, "3", "2", false);
    name(first, "x", "first");
    name(first, "y", "middle");

    write({{tilt, "30"}});
    const Math::Point3 centre = middle("Slat top");
    MODL_feature* const next = add("Slat top", centre, "3", "2", false);
    // It starts off the line of the others, by 12 up in the part, so the y formula below really
    // has to bring it there.
    MODL_feature* const last = add("Slat top", centre + Math::Vector3{20, 12, 0}, "3", "2", false);
    name(next, "x", "next");
    // At this moment the next hole still has a mere number for x. When that becomes "first + 20"
    // in the line after, this one has to follow, and ends 20 + 15 = 35 from the first.
    write({{last->GetExpression("x"), "next + 15"}});
    write({{next->GetExpression("x"), "first + 20"}});
    write({{last->GetExpression("y"), "middle"}});
    write({{next->GetExpression("y"), "middle"}});
    for (const int angle : {30, -20, 0, 45}) {
        write({{tilt, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        // Both gaps are measured along the slat: "first + 20" means 20 in its direction and not 20
        // in x, and "middle" means no step across it.
        for (const auto& [hole, gap] : {std::pair{next, 20}, {last, 35}}) {
            const Zelt::Vec3 way = MODL_ask_own_start(hole)->origin - MODL_ask_own_start(first)->origin;
            EXPECT_NEAR(way.x, gap * std::cos(turned), 1e-6) << angle << " degrees, " << gap;
            EXPECT_NEAR(way.y, gap * std::sin(turned), 1e-6) << angle << " degrees, " << gap;
        }
    }
    // Moved by a number while it is turned, the first one says where it stands once the slat is straight.
    write({{first->GetExpression("x"), std::to_string(*first->GetParameter("x") + 10)}});
    // The 10 were typed at 45 degrees and moved the hole along the slat. Straight again, the
    // number says the place itself, 125 + 10 = 135, and the next one is at 155.
    write({{tilt, "0"}});
    EXPECT_NEAR(*first->GetParameter("x"), 135, 1e-5);
    EXPECT_NEAR(stands(first->GetUserObjectName()), 135, 1e-5);
    EXPECT_NEAR(stands(next->GetUserObjectName()), 155, 1e-5);
}

// The size between both holes also says how far the slat slides as it turns.
TEST_F(PlacedByFormula, AsFarFromItsNeighbourAsASizeThatMovesTheTurnedSlat) {
    EXP_generic* const step = EXP_create(part, "step", "20");
    // "step" is in the corner's place as well, so a change of it moves the slat and also the gap
    // between the holes. At 40 degrees, going from 20 to 25 slides the slat by 6.43, but the gap
    // grows by just 5.
    EXP_generic* const tilt = hang_slat_on_post("100 + 2*step*sin(tilt)");
    MODL_feature* const first = add("Slat top", {125, 63, 5}, "3", "2", false);
    name(first, "x", "first");
    MODL_feature* const next = add("Slat top", {145, 63, 5}, "3", "2", false);
    write({{next->GetExpression("x"), "first + step"}});
    for (const auto& [angle, gap] : {std::pair{40, 20}, {40, 25}, {-20, 25}, {0, 20}}) {
        write({{tilt, std::to_string(angle)}, {step, std::to_string(gap)}});
        const Zelt::Vec3 way = MODL_ask_own_start(next)->origin - MODL_ask_own_start(first)->origin;
        // The difference of both places leaves out the sliding, which both holes share, and checks
        // the gap by itself.
        EXPECT_NEAR(way.x, gap * std::cos(angle * Math::degree), 1e-6) << angle << " degrees, " << gap;
        EXPECT_NEAR(way.y, gap * std::sin(angle * Math::degree), 1e-6) << angle << " degrees, " << gap;
    }
}

// The first one was drilled while the plate leant, so its numbers count otherwise than the next one's. Later it gets a
// formula that says where it is in the plate, and not how far that has slid.
TEST_F(PlacedByFormula, AsFarFromItsNeighbourWhateverThatOnesNumberSays) {
    EXP_generic *const slope = EXP_create(part, "slope", "15"), *const step = EXP_create(part, "step", "12");
    write({{sketch->GetExpression("angle"), "slope"}});
    // At 15 degrees the middle is at about 28.80, 30.08, and these are the numbers the hole starts
    // with. On the straight plate the same spot is at 35, 23.
    MODL_feature* const first = add("Body top", middle("Body top"), "3", "2", false);
    name(first, "x", "first");
    name(first, "y", "level");
    write({{slope, "0"}});
    MODL_feature* const next = add("Body top", middle("Body top") + Math::Vector3{5, 5, 0}, "3", "2", false);
    // What counts is the distance to the hole, 12 along the plate and none across, and not the
    // number that "first" happens to hold.
    write({{next->GetExpression("x"), "first + step"}, {next->GetExpression("y"), "level"}});
    const auto expect_beside = [&](int angle, int gap) {
        const Zelt::Vec3 way = MODL_ask_own_start(next)->origin - MODL_ask_own_start(first)->origin;
        EXPECT_NEAR(way.x, gap * std::cos(angle * Math::degree), 1e-6) << angle << " degrees, " << gap;
        EXPECT_NEAR(way.y, gap * std::sin(angle * Math::degree), 1e-6) << angle << " degrees, " << gap;
    };
    expect_beside(0, 12);
    // The value is 20, less than before. Whatever place this gives to the first hole, the next one
    // has to stay 12 from it.
    write({{first->GetExpression("x"), "width / 3"}});
    expect_beside(0, 12);
    for (const auto& [angle, along, gap] : {std::tuple{0, 40, 12}, {30, 40, 15}, {-20, 9, 15}, {0, 5, 8}}) {
        write({{slope, std::to_string(angle)}, {offset, std::to_string(along)}, {step, std::to_string(gap)}});
        expect_beside(angle, gap);
    }
}

// Each counts on the other's place: one on its x, since then moved behind it, and one on its y.
TEST_F(PlacedByFormula, WhereItsNeighbourWasMovedBehindIt) {
    MODL_feature* const first = add("Body top", middle("Body top"), "3", "2", false);
    const Math::Vector3 beside{4, 3, 0};
    MODL_feature* const next = add("Body top", middle("Body top") + beside, "3", "2", false);
    name(first, "x", "first_x");
    name(next, "y", "next_y");
    // The x of the second hole becomes 35 + 5 = 40. Its y stays a mere number, 23 + 3 = 26, on
    // which the first hole will count.
    write({{next->GetExpression("x"), "first_x + 5"}});
    // From here on the feature that x counts on comes later in the order than the one that uses
    // it.
    ASSERT_EQ(FREC_reorder(first, next, true), 0);
    // Now the holes count on each other, but on different numbers, x one way and y the other, so
    // the expressions themselves form no ring. The first hole's y becomes 26 - 2 = 24.
    write({{first->GetExpression("y"), "next_y - 2"}});
    const Zelt::Vec3 apart = MODL_ask_own_start(next)->origin - MODL_ask_own_start(first)->origin;
    EXPECT_NEAR(apart.x, 5, 1e-6);
    EXPECT_NEAR(apart.y, 2, 1e-6);
}

TEST_F(PlacedByFormula, WhereItsNeighbourCouldntBeFurther) {
    name(add("Body top", middle("Body top"), "3", "2", false), "x", "first");  // 35
    MODL_feature* const next = add("Body top", middle("Body top") + Math::Vector3{5, 5, 0}, "3", "2", false);
    // For any "first" above 35.5 the formula gives a text instead of a number. Its value at 35 is
    // 47, and the hole has to get there even though the formula has no number for a neighbour just
    // half a millimetre further on.
    write({{next->GetExpression("x"), "if (first > 35.5) \"nowhere\" else first + 12"}});
    EXPECT_NEAR(stands(next->GetUserObjectName()), 47, 1e-6);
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
    // The upper corner keeps its x and sinks or rises with the tilt, so that the lower end, 80
    // along, stays at a height of 3 + 40 = 43. At 30 degrees y is 80, as it was held.
    write({{turn, "-tilt"}, {y, "40 + 80*sin(tilt)"}});
    MODL_feature* const rung = add("Ladder top", middle("Ladder top"), "3", "2", false);
    name(rung, "x", "rung_x");
    name(rung, "y", "rung_y");
    // A step of 20 down the ladder at 30 degrees: the -10 is -20*sin(30), so both formulas fit the
    // place where the bore is put.
    const Math::Vector3 beside{20 * std::cos(30 * Math::degree), -10, 0};
    MODL_feature* const next = add("Ladder top", middle("Ladder top") + beside, "3", "2", false);
    // Until the x formula comes, at another tilt, the bore has one formula and one mere number. It
    // has to go along with the turn in between just as if it had both.
    write({{next->GetExpression("y"), "rung_y - 20*sin(tilt)"}});
    write({{tilt, "35"}});
    write({{next->GetExpression("x"), "rung_x + 20*cos(tilt)"}});
    for (const int angle : {35, 32, 60}) {
        SCOPED_TRACE(angle);
        write({{tilt, std::to_string(angle)}});
        const double turned = angle * Math::degree;
        const Zelt::Vec3 at = MODL_ask_own_start(next)->origin;
        // The bore is 40 + 20 = 60 along from the upper corner and 5 across. At 60 degrees that is
        // 125 + 30 + 4.33 = 159.33, and in height 43 + 17.32 + 2.5 = 62.82.
        EXPECT_NEAR(at.x, 125 + 60 * std::cos(turned) + 5 * std::sin(turned), 1e-6);
        EXPECT_NEAR(at.y, 43 + 20 * std::sin(turned) + 5 * std::cos(turned), 1e-6);
    }
}

// The first holes were put there before the post leant. One more has their formula, and so is in line with them.
TEST_F(PlacedByFormula, OneMoreInARowOnceItsBodyLeans) {
    MODL_feature* post =
        make("Sketch", {}, {{"depth", 90}, {"width", 40}, {"x", 100}, {"y", 60}, {"angle", 0}}, "Post base");
    make("Extrude", {post}, {{"height", 5}}, "Post");
    EXP_generic *const lean = EXP_create(part, "lean", "0"), *const pitch = EXP_create(part, "pitch", "30");
    write({{post->GetExpression("angle"), "lean"}});
    MODL_feature* const first = add("Post top", {120, 75, 5}, "3", "2", false);
    name(first, "x", "middle");
    name(first, "y", "lowest");
    write({{lean, "30"}});
    // It is added well off the line, and the two formulas are then written one after the other, so
    // in between one number is new and the other still old.
    MODL_feature* const next = add("Post top", {95, 110, 5}, "3", "2", false);
    write({{next->GetExpression("y"), "lowest + pitch"}});
    write({{next->GetExpression("x"), "middle"}});
    // The row runs up the post, so the gap is measured in the post's own upward direction. A lean
    // of 30 turns a gap of 30 into -15 in x and 25.98 in y.
    const auto expect_in_line = [&](double gap, double turn) {
        const Zelt::Vec3 way = MODL_ask_own_start(next)->origin - MODL_ask_own_start(first)->origin;
        EXPECT_NEAR(way.x, -gap * std::sin(turn * Math::degree), 1e-6) << turn;
        EXPECT_NEAR(way.y, gap * std::cos(turn * Math::degree), 1e-6) << turn;
    };
    expect_in_line(30, 30);
    write({{lean, "0"}});
    expect_in_line(30, 0);
    // The lean to the other side comes together with a new pitch. The gap of 45 then becomes 15.39
    // in x and 42.29 in y.
    write({{lean, "-20"}, {pitch, "45"}});
    expect_in_line(45, -20);
}

// The first hole was put there while the post leant. What is typed for one more, once the post is straight, is a place
// in the part.
TEST_F(PlacedByFormula, OneMoreWhereItsBodyIsStraightAgain) {
    MODL_feature* post =
        make("Sketch", {}, {{"depth", 90}, {"width", 40}, {"x", 100}, {"y", 60}, {"angle", 0}}, "Post base");
    make("Extrude", {post}, {{"height", 5}}, "Post");
    write({{post->GetExpression("angle"), "30"}});
    // Nothing here uses the feature again; it is enough that the post has a hole made at 30
    // degrees. Once the post is straight, that hole's spot is at about 116.83, 79.15, away from
    // the numbers it was made with.
    add("Post top", {105, 85, 5}, "3", "2", false);
    write({{post->GetExpression("angle"), "0"}});
    MODL_feature* const next = add("Post top", {120, 130, 5}, "3", "2", false);
    // Were these numbers read as the first hole's are, they would be shifted by what the turn did
    // to it. The new hole was made on the straight post, so 110 and 95 are where it stands.
    write({{next->GetExpression("x"), "110"}, {next->GetExpression("y"), "95"}});
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.x, 110, 1e-6);
    EXPECT_NEAR(MODL_ask_own_start(next)->origin.y, 95, 1e-6);
}
