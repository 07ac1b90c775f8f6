// The command of the application that measures distances, told as stories of its user.
#include "application/console/object_names.h"
#include "application/measure/measure_dialog.h"
#include "modelstore/exp.h"
#include "modelstore/solid.h"
#include "modelstore/update.h"
#include "qdutilsint/measure/dlog_measure_feedback.h"
#include "session.h"
#include "undoledger/undo.h"
#include "widgetry/windows/gwif.h"

using testing::AllOf;
using testing::Contains;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

namespace {

using MeasureDistance = MeasuringSession;

// These stories drive the whole command through scripts: an entry names a dialog and lists what
// the user does in it, and menu commands or direct calls open those dialogs in turn. What was
// measured is then read from the listing of objects, the labels or the caller's data. The
// bracket's sizes give the expected numbers: a plate of 80 by 40 by 12, a bore 8 across at (20,
// 20) and a pocket 20 across at (60, 20), 4 deep. The script has to stand before the command that
// uses it.
TEST_F(MeasureDistance, TheResultIsKeptFollowsThePartAndCanBeMeasuredAnotherWay) {
    // The gap between the walls is 60 - 10 - 24 = 26. It runs along x, so its share in the
    // direction of the datum axis is 0.
    UI_script user{
        {"Measure Distance",
         {shows("Select the first object"), "pick Hole(4) wall", shows("Select the second object"), "pick Hole(5) wall",
          shows("26.00000 mm, from (24, 20, 8) to (50, 20, 8)"), "set Type Projected", shows("Select the direction"),
          "pick Datum Axis(7) axis", shows("\n  0.00000 mm"), "set Type Minimum", "set Associative on", "press OK"}},
        {"Measure Distance", {shows("26.00000 mm"), "set Type Maximum", "press OK"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(objects(), AllOf(HasSubstr("Measure Distance(9)"), HasSubstr("p12 = 26 ")));
    UI_do("pick Measure Distance(9)");
    UI_do("menu Edit Parameters");
    // The farthest points are 4 + 40 + 10 = 54 apart in the plan and 12 in height: the root of 54²
    // + 12² is 55.317.
    EXPECT_THAT(objects(), HasSubstr("p12 = 55.317"));
    EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "hole_distance"), "10");
    UPDATE_do_update();
    // The edit moves the centres from 40 to 50 apart. The root of 64² + 12² is 65.115, so the
    // edited measure still follows the part.
    EXPECT_THAT(objects(), HasSubstr("p12 = 65.115"));
}

// 2 * (68 + 28) + 12 * pi: the corners of the plate have a radius of 6.
TEST_F(MeasureDistance, ARuleTakesAWholeBorder) {
    // One pick brings in the whole border through the rule. It has to be unpicked before the
    // diameter, which is meant to be that of the bore alone.
    const UI_script user{
        {"Measure Distance",
         {"set Type Length", "set Curve Rule Tangent Curves", "pick Extrude(3) side 1 / top", shows("\n  229.69911 mm"),
          "unpick", "set Type Diameter", "pick Hole(4) wall", shows("\n  8.00000 mm"), "press Cancel"}}};
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, ADiameterTakesOverOnlyWhatIsRound) {
    // The straight edge is dropped when the type changes, and the rim alone gives the 8.
    const UI_script user{{"Measure Distance",
                          {"set Type Length", "pick Extrude(3) side 1 / top", "pick Extrude(3) top / Hole(4) wall",
                           "set Type Diameter", shows("\n  8.00000 mm"), "press Cancel"}}};
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, WhatWasPickedBeforeFailsOnlyOnce) {
    // The first command leaves Diameter as the remembered type. The second therefore begins with a
    // flat face that was picked for it and has no diameter. It must say so once and then stay
    // open, not complain again about the same face.
    const UI_script user{{"Measure Distance", {"set Type Diameter", "pick Hole(4) wall", "press OK"}},
                         {"Measurement", {shows("unsuitable"), "press OK"}},
                         {"Measure Distance", {"press Cancel"}}};
    UI_do("menu Measure Distance");
    UI_do("pick Extrude(3) top");
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, AmongEqualDistancesItStaysWhereItWasPicked) {
    // The two faces are parallel, so the distance is the same all over them and the picked places
    // decide which points are shown.
    const UI_script user{
        {"Measure Distance",
         {"pick Extrude(3) top at 70,30,12", "pick Extrude(3) bottom at 70,30,0", "set Associative on", "press OK"}},
        {"Measure Distance", {shows("from (70, 30, 20) to (70, 30, 0)"), "press Cancel"}}};
    UI_do("menu Measure Distance");
    EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "height"), "20");
    UPDATE_do_update();
    // The new height moves the upper point from 12 to 20, but both points keep their x = 70 and y
    // = 30.
    edit_measure(FREC_ask_features_of_part(CONTEXT_ask_work_part()).back());
}

// From the middle of a bore to the rim around it all ways are equal, but each has another share in the direction.
TEST_F(MeasureDistance, AProjectedOneIsKeptAsItWasPicked) {
    // The centre is at y = 20 and the picked place on the lower rim at y = 24, which gives 4
    // across side 1. Another place on the rim would be just as far from the centre, the root of 4²
    // + 12², yet give another number.
    const UI_script user{{"Measure Distance",
                          {"set Type Projected", "click centre of Extrude(3) top / Hole(4) wall",
                           "pick Extrude(3) bottom / Hole(4) wall at 20,24,0", "pick Extrude(3) side 1",
                           shows("4.00000 mm"), "set Associative on", "press OK"}}};
    UI_do("menu Measure Distance");
    // Newest first, so the front is the expression that was just made.
    const tag_t kept = EXP_ask_sorted_exps(CONTEXT_ask_work_part(), EXP_newest_first).front()->tag();
    EXPECT_EQ(TAG_ask<QDS::EXP_generic>(kept)->GetFormula(), "4");
}

TEST_F(MeasureDistance, NothingIsKeptUnlessItIsAskedFor) {
    const std::string before = objects();
    // The first try is accepted without Associative and the second has it but is cancelled;
    // neither may leave anything.
    UI_script user{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "press OK"}},
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press Cancel"}}};
    UI_do("menu Measure Distance");
    UI_do("menu Measure Distance");
    EXPECT_EQ(objects(), before);
    // Had either command changed the part, there would be something to undo.
    EXPECT_THROW(UI_do("undo"), UI_refused);
}

TEST_F(MeasureDistance, OpenedAgainAndLeftByOkNothingChanges) {
    // The last case gives both sets and the direction in steps of their own, so each of them has
    // to be found again when it is opened.
    const std::vector<const char*> cases[] = {
        {"set Type Minimum", "pick Extrude(3) top Extrude(3) bottom"},
        {"set Type Local Minimum", "pick Hole(4) wall Hole(5) wall"},
        {"set Type Projected Minimum", "pick Hole(4) wall Hole(5) wall Extrude(3) bottom / side 1"},
        {"set Type Projected Maximum", "pick Hole(4) wall Hole(5) wall Extrude(3) bottom / side 1"},
        {"set Type Length", "pick Extrude(3) bottom / side 1 Extrude(3) bottom / side 2"},
        {"set Type Diameter", "pick Hole(5) wall"},
        {"set Type Projected Farthest", "set Between Sets on", "pick Hole(4) wall Point(8) point",
         "set Step Second Set", "pick Extrude(3) side 2", "set Step Direction", "pick Extrude(3) bottom / side 1"}};
    const tag_t part = CONTEXT_ask_work_part();
    for (const auto& picks : cases) {
        SCOPED_TRACE(picks.front());
        // The picks of a case come first and the two closing steps are the same for all.
        std::vector<UI_script::Step> steps(picks.begin(), picks.end());
        steps.insert(steps.end(), {"set Associative on", "press OK"});
        const UI_script user{{"Measure Distance", steps}, {"Measure Distance", {"press OK"}}};
        UI_do("menu Measure Distance");
        const std::string before = objects();
        // Marking the part as saved wipes out the changes of making the measure, so what is
        // modified afterwards comes from opening it again.
        TAG_ask<PART_part>(part)->SetSaved(true);
        edit_measure(FREC_ask_features_of_part(part).back());
        EXPECT_EQ(objects(), before);
        // The listing alone could hide a change that was written back with the same values.
        EXPECT_FALSE(PART_ask_modified(part));
    }
}

TEST_F(MeasureDistance, OkSaysWhyNothingIsKeptAndAFailureIsForgotten) {
    // A refused pick throws, and the step expects just that, so the dialog goes on with what it
    // had before.
    const auto refuses = [](const char* step) { return [step] { EXPECT_THROW(UI_do(step), UI_refused); }; };
    // OK with something missing brings the dialog back with the reason, and changing the type
    // brings other needs. The edge has no radius, which is reported once. The following change to
    // Length makes it fit again.
    UI_script user{{"Measure Distance",
                    {"pick Hole(4) wall Hole(5) wall", "set Associative on", "set Type Projected",
                     refuses("pick Extrude(3) body"), "press OK"}},
                   {"Measure Distance", {shows("Select the direction."), "press OK"}},
                   {"Measure Distance", {"set Type Length", "press OK"}},
                   {"Measure Distance", {shows("Select curves."), "press OK"}},
                   {"Measure Distance", {"set Type Radius", "pick Extrude(3) bottom / side 1"}},
                   {"Measurement", {shows("unsuitable"), "press OK"}},
                   {"Measure Distance", {"set Type Length", "press OK"}}};
    UI_do("menu Measure Distance");
    // The edge picked for the radius was carried over, so its 68 is kept without another pick.
    EXPECT_THAT(objects(), AllOf(HasSubstr("Measure Length(9)"), HasSubstr("p12 = 68 ")));
}

TEST_F(MeasureDistance, OkSaysThatNothingIsMeasuredAlsoInTheNextStep) {
    // The first step has its objects and the next has none, so the dialog isn't empty but there is
    // still no result.
    const std::pair<const char*, std::vector<UI_script::Step>> cases[] = {
        {"Measure Distance",
         {"set Between Sets on", "pick Hole(4) wall", "set Step Second Set", shows("0 selected"), "press OK"}},
        {"Measure Extremes", {"pick Hole(4) wall", "set Step Directions", shows("0 selected"), "press OK"}}};
    for (const auto& [command, steps] : cases) {
        // After the first OK the reason is shown in the dialog that comes back; a second OK brings
        // it back once more, and Cancel ends it.
        const UI_script user{
            {command, steps}, {command, {shows("Nothing is measured yet."), "press OK"}}, {command, {"press Cancel"}}};
        UI_do(std::string("menu ") + command);
    }
}

TEST_F(MeasureDistance, WhoeverKeepsTheLengthOfALooseCurveIsToldThatItStays) {
    // This line belongs to no feature, so nothing in the part would ever change it.
    const auto* line = RM_create_entity(CONTEXT_ask_work_part(), *QDS::Zelt::line({}, {0, 0, 12}));
    // The string needs a name of its own, since the script is given its characters by pointer.
    const std::string pick = "pick " + line->GetUserObjectName();
    const char* const remark = "Doesn't change with its part: ";
    const auto is_silent = [=] { EXPECT_THAT(UI_show(), Not(Contains(HasSubstr(remark)))); };
    // The remark depends on both things: the edge alone doesn't bring it up, the loose line does,
    // and without Associative it goes away again because nothing would be kept.
    const UI_script user{{"Measure Distance",
                          {"set Type Length", "pick Extrude(3) bottom / side 1", "set Associative on", is_silent,
                           pick.c_str(), shows(remark), "set Associative off", is_silent, "press OK"}}};
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, SetsKeptInAnExpressionAreOpenedAgain) {
    // The pocket's wall is the nearer member of the second set, 26 away. Without it side 2
    // remains, at x = 80, and 80 - 24 = 56.
    UI_script user{
        {"Measure Distance",
         {"set Between Sets on", "pick Hole(4) wall", "set Step Second Set", "pick Hole(5) wall Extrude(3) side 2",
          "press OK"}},
        {"Measure Distance", {shows("26.00000 mm"), "set Step Second Set", "unpick Hole(5) wall", "press OK"}}};
    DLOG_measurement_data_t made;
    DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &made);
    // The formula made by the first call is all the second one is told, so both sets have to be
    // found through it.
    DLOG_measurement_data_t edited{.formula = made.formula};
    DLOG_measure(DLOG_MEASURE_FROM_MEASURE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &edited);
    // The expression keeps its name and gets the new value.
    EXPECT_THAT(objects(), HasSubstr(made.formula + " = 56 "));
}

TEST_F(MeasureDistance, OkAloneNamesTheExpressionToTheCaller) {
    const UI_script user{{"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press OK"}},
                         {"Measure Distance", {"press OK"}}};
    UI_do("menu Measure Distance");
    // The caller names a feature and doesn't know its expression.
    DLOG_measurement_data_t edited{.feature = FREC_ask_features_of_part(CONTEXT_ask_work_part()).back()};
    DLOG_measure(DLOG_MEASURE_FROM_MEASURE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &edited);
    // Though nothing was changed in the dialog, OK fills in the name, the value and the unit.
    EXPECT_EQ(edited.formula, "p12");
    EXPECT_EQ(edited.value, 26);
    EXPECT_TRUE(edited.unit_type);
}

TEST_F(MeasureDistance, AKeptOneIsOpenedAgainFromItsExpression) {
    // The measuring dialog opens from within the other one, which waits and is closed last.
    const UI_script user{{"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "set Associative on", "press OK"}},
                         {"Expressions", {"set Listed Expressions All", "select p12", "set Measure Distance"}},
                         {"Measure Distance", {shows("26.00000 mm"), "set Type Maximum", "press OK"}},
                         {"Expressions", {"press OK"}}};
    UI_do("menu Measure Distance");
    UI_do("menu Expressions");
    // The same expression has the new value; a second one would have been p13.
    EXPECT_THAT(objects(), AllOf(HasSubstr("p12 = 55.317"), Not(HasSubstr("p13"))));
    // One undo takes back the change made in both dialogs and leaves the measure itself.
    UI_do("undo");
    EXPECT_THAT(objects(), HasSubstr("p12 = 26 "));
}

TEST_F(MeasureDistance, WhileItsFaceIsAwayItIsOutOfDate) {
    UI_script user{{"Measure Distance", {"pick Hole(5) bottom Extrude(3) top", "set Associative on", "press OK"}}};
    UI_do("menu Measure Distance");
    const auto deepen = [](const char* depth) {
        EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "pocket_depth"), depth);
        // The update counts as a success even when the measured face has gone.
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    // At 30 the pocket passes through the 12 of the plate and has no floor left to measure to.
    deepen("30");  // through the plate
    // The last value, 4, stays visible but is marked.
    EXPECT_THAT(objects(), AllOf(HasSubstr("Measure Distance(9)  (out of date)"), HasSubstr("(4 mm, out of date)")));

    UI_do("menu Part Navigator");
    EXPECT_THAT(UI_show(), Contains(HasSubstr("| Out of Date")));
    UI_do("pick Measure Distance(9)");
    // Empties the answers, so that the information asked for next stands alone.
    UI_take_answers();
    UI_do("menu Object Information");
    EXPECT_THAT(UI_take_answers(), HasSubstr("Out of Date"));
    UI_script expressions{{"Expressions", {"set Listed Expressions All", shows("| link_broken"), "press Cancel"}}};
    UI_do("menu Expressions");

    // The floor is back, and so is the measure: its value follows the new depth without having
    // been picked again.
    deepen("5");
    EXPECT_THAT(UI_show(), Not(Contains(HasSubstr("| Out of Date"))));
    EXPECT_THAT(objects(), AllOf(HasSubstr("p12 = 5 "), Not(HasSubstr("out of date"))));
}

// An edge that a hole has divided, and the points at its ends: first the plate waits, then only its corners.
TEST_F(MeasureDistance, WaitsWithWhateverShapesItsBody) {
    // The hole has its centre 3 from the edge and a radius of 5, so it cuts out twice the root of
    // 25 - 9, which is 8. The edge goes from 68 to 60, while its end points stay 68 apart.
    UI_script user{
        {"Measure Distance", {"set Type Length", "pick Extrude(3) side 1 / top", "set Associative on", "press OK"}},
        {"Point", {"set Type End Point", "pick Extrude(3) side 1 / top at 10,0,12", "press OK"}},
        {"Point", {"set Type End Point", "pick Extrude(3) side 1 / top at 70,0,12", "press OK"}},
        {"Measure Distance", {"set Type Minimum", "pick 6,0,12", "pick 74,0,12", "set Associative on", "press OK"}},
        {"Hole", {"pick Extrude(3) top at 40,3,12", "set Diameter 10", "set Limit Through Body", "press OK"}}};
    for (const char* command : {"Measure Distance", "Point", "Point", "Measure Distance", "Hole"}) {
        UI_do(std::string("menu ") + command);
        // What one command made or picked must not be taken up by the next.
        UI_do("unpick");
    }
    EXPECT_THAT(objects(), AllOf(HasSubstr("p12 = 60  (60 mm)"), HasSubstr("p13 = 68  (68 mm)")));
    // The delay is switched on before the edit, so the update that follows leaves the shapes
    // waiting.
    const auto wait_with = [](const char* name, const char* value) {
        UI_do("menu Delay Model Update");
        EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), name), value);
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    wait_with("width", "120");
    EXPECT_THAT(objects(), AllOf(HasSubstr("(60 mm, out of date)"), HasSubstr("(68 mm, out of date)")));
    UI_do("menu Delay Model Update");
    // The same menu entry ends the delay. The edge now runs from 6 to 114, which is 108 between
    // the points and 100 without the cut.
    EXPECT_THAT(objects(), AllOf(HasSubstr("p12 = 100  (100 mm)"), HasSubstr("p13 = 108  (108 mm)")));
    // The corners end the edge and carry its end points, so both measures wait although the plate
    // itself is up to date.
    wait_with("blend_radius", "10");
    EXPECT_THAT(objects(), AllOf(HasSubstr("(100 mm, out of date)"), HasSubstr("(108 mm, out of date)")));
}

// It stays where it is, whatever is cut off beside it; that waits with the face's own feature alone.
TEST_F(MeasureDistance, APlaceOnAFaceDoesNotWaitWithWhatCutsIt) {
    UI_script user{{"Point", {"set Type Point on Face", "pick Extrude(3) top at 30,30,12", "press OK"}},
                   {"Vector", {"set Type Face/Plane Normal", "pick Extrude(3) side 1", "press OK"}}};
    UI_do("menu Point");
    UI_do("unpick");
    UI_do("menu Vector");
    UI_do("menu Delay Model Update");
    // Lists the objects while the change is still waiting, before anything could bring them up to
    // date.
    const auto set_and_list = [](const char* name, const char* value) {
        EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), name), value);
        EXPECT_EQ(UPDATE_do_update(), 0);
        return objects();
    };
    // The dot before the words stands for the bracket in the listing.
    const auto waits = [](const char* kind) { return ContainsRegex(std::string(kind) + " [0-9]+  .out of date"); };
    // The blend waits, but the point lies inside the face and the normal doesn't depend on the
    // corners.
    EXPECT_THAT(set_and_list("blend_radius", "3"),
                AllOf(HasSubstr("Edge Blend(6)  (out of date)"), Not(waits("Point")), Not(waits("Vector"))));
    // The width belongs to the feature that makes both faces, so now both have to wait.
    EXPECT_THAT(set_and_list("width", "90"), AllOf(waits("Point"), waits("Vector")));
}

TEST_F(MeasureDistance, AnExpressionGetsItsOwnMeasure) {
    // An expression is kept in any case, so the dialog offers neither Associative nor an
    // annotation. The two faces don't count once a length is wanted: the two edges give 68 + 68 =
    // 136.
    UI_script user{{"Measure Distance",
                    {[] { EXPECT_THAT(UI_show(), Not(Contains(ContainsRegex("Associative|Annotation")))); },
                     "pick Extrude(3) top Extrude(3) bottom", "set Type Length",
                     "pick Extrude(3) side 1 / top Extrude(3) side 3 / top", shows("136.00000 mm"), "press OK"}}};
    DLOG_measurement_data_t data;
    // The call returns -2 although a measure was made, so the result has to be read from the data.
    EXPECT_EQ(DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &data), -2);
    EXPECT_EQ(data.value, 136);
    // The measure belongs to the expression and isn't listed as a feature.
    EXPECT_THAT(objects(), AllOf(HasSubstr(data.formula + " = 136 "), Not(HasSubstr("Measure Length"))));
}

TEST_F(MeasureDistance, AnExpressionGetsWhatIsOnTheScreenAsANumber) {
    const auto lacks = [](const char* text) {
        return [text] { EXPECT_THAT(UI_show(), Not(Contains(HasSubstr(text)))); };
    };
    // Before the points are given OK isn't offered, and a requirement isn't offered afterwards
    // either.
    const UI_script user{{"Measure Distance",
                          {"set Type On Screen", lacks("<OK>"), "click centre of Extrude(3) top / Hole(4) wall",
                           "click centre of Extrude(3) top / Hole(5) wall", lacks("<New Requirement>"), "press OK"}}};
    // The distance depends on the view. Seen from the top the centres are their full 60 - 20 = 40
    // apart.
    UI_do("view top");
    DLOG_measurement_data_t data;
    DLOG_measure(DLOG_MEASURE_DISTANCE, DLOG_FOR_EXPRESSION | DLOG_USES_OK, &data);
    // A distance on the screen has nothing in the part to follow, so the caller gets a plain
    // number instead of the name of an expression.
    EXPECT_EQ(data.formula, "40.0000000000");
}

TEST_F(MeasureDistance, AKeptVectorGivesTheDirection) {
    {
        // This script has a block of its own, so it ends before the next one begins.
        const UI_script user{{"Vector", {"set Type YC-axis", "press OK"}}};
        UI_do("menu Vector");
    }
    // The vector is the last entity of the part, and its name is needed to pick it.
    const std::string pick = "pick " + OM_ask_user_name(RM_ask_entities_of_part(CONTEXT_ask_work_part()).back()->tag());
    const UI_script user{{"Measure Distance",
                          {"set Type Projected", "pick Extrude(3) side 1 Extrude(3) side 3", pick.c_str(),
                           shows("40.00000 mm"), "set Associative on", "press OK"}}};
    UI_do("menu Measure Distance");
    // The sides are 40 apart along y, which is the direction of the vector.
    EXPECT_THAT(objects(), HasSubstr(" = 40 "));
}

TEST_F(MeasureDistance, TheBoxOfABodyOnASheetStandsInItsView) {
    // The expected place is on the sheet, where the view shows the body, and not in the model.
    const UI_script user{{"Measure Body", {"pick Extrude(3) body", shows("== At (89.63867, 140, 0) =="), "press OK"}}};
    UI_do("menu Sample Drawings");
    UI_do("view Sheet 1");
    UI_do("menu Measure Body");
}

TEST_F(MeasureDistance, WhatIsMeasuredOnASheetItselfLeavesNoLabelInTheModel) {
    // The points run 80 - 30 = 50 along x, and the angle at (80, 30) lies between a way along x
    // and one along y. Both commands ask for a label, which has its place on the sheet.
    const UI_script user{{"Measure Distance",
                          {"set Annotation Label", "set Type On Screen", "click 30,30,0", "click 80,30,0",
                           shows("50.00000 mm"), "press OK"}},
                         {"Measure Angle",
                          {"set Annotation Label", "set Type On Screen", "click 30,30,0", "click 80,30,0",
                           "click 80,90,0", shows("90.00000 degrees"), "press OK"}}};
    for (const char* step : {"menu Sample Drawings", "view Sheet 1", "menu Measure Distance", "menu Measure Angle"})
        UI_do(step);
    // Going back to the model is what would bring up a label that had been put there by mistake.
    UI_do("view model");
    EXPECT_TRUE(MT_gwif_ask_labels().empty());
}

TEST_F(MeasureDistance, ALineThatIsWantedOutlivesADistanceOfNothing) {
    // The top and side 1 meet, so their distance is 0 and there is no line to draw; the choice
    // shrinks to the label. The wish for both is remembered, though, and comes back with the next
    // pair, which is 12 apart.
    const UI_script user{{"Measure Distance",
                          {"set Annotation Both", "pick Extrude(3) top Extrude(3) side 1", shows("None | [Label]"),
                           "pick Extrude(3) bottom", "pick Extrude(3) top", shows("Line | [Both]"), "press OK"}},
                         {"Measure Distance", {shows("Line | [Both]"), "press Cancel"}}};
    UI_do("menu Measure Distance");
    EXPECT_THAT(objects(), HasSubstr("  Line "));
    // The next command begins with both, not with what the touching faces allowed.
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, WhileItIsSelectedItShowsItsLabel) {
    // The measure is kept without asking for an annotation, so its label is there because it is
    // selected. The last three entries are the edits of the loop further down.
    const UI_script user{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press OK"}},
        {"Edit Parameters", {"set height 20", "press OK"}},
        {"Measure Distance", {"press OK"}},
        {"Measure Distance", {"set Annotation Label", "press OK"}},
        {"Measure Distance", {"set Annotation None", "press OK"}}};
    UI_do("menu Measure Distance");
    UI_do("pick Measure Distance(9)");
    UI_do("pick Extrude(3)");
    UI_do("menu Edit Parameters");
    // The next line reads the first label, so the test has to stop here if there is none.
    ASSERT_EQ(MT_gwif_ask_labels().size(), 1u);
    EXPECT_EQ(MT_gwif_ask_labels()[0]->item(0).label, "20.00000 mm");
    // The measure can be let go by name or together with everything else, and both must take the
    // label away.
    for (const char* letting_go : {"unpick Measure Distance(9)", "unpick"}) {
        UI_do(letting_go);
        EXPECT_EQ(MT_gwif_ask_labels().size(), 0u) << letting_go;
        UI_do("pick Measure Distance(9)");
        EXPECT_EQ(MT_gwif_ask_labels().size(), 1u);
    }
    // Through all three edits the measure stays selected. Its own label must not come on top of
    // the one for the selection, and choosing None must not take that one away.
    for (const char* annotation : {"as it is", "Label", "None"}) {
        UI_do("menu Edit Parameters");
        EXPECT_EQ(MT_gwif_ask_labels().size(), 1u) << annotation;
    }
    UI_do("unpick");
    // The last edit chose None, so nothing is left once the selection ends.
    EXPECT_EQ(MT_gwif_ask_labels().size(), 0u);
}

TEST_F(MeasureDistance, AnEditDoesNotChooseForTheNextOne) {
    const auto measure = [](const char* annotation) {
        const UI_script user{{"Measure Distance",
                              {"pick Extrude(3) top Extrude(3) bottom", annotation, "set Associative on", "press OK"}}};
        UI_do("menu Measure Distance");
    };
    // The two measures differ in their annotation, and the later choice, Label, is the one to be
    // remembered.
    measure("set Annotation None");
    FEATURE_RECORD* bare = FREC_ask_features_of_part(CONTEXT_ask_work_part()).back();
    measure("set Annotation Label");
    const UI_script user{{"Measure Distance", {shows("[None] | Label"), "press OK"}},
                         {"Measure Distance", {shows("None | [Label]"), "press Cancel"}}};
    // The dialog shows the choice of the measure it opens. OK there must not make None the start
    // of the next new measure.
    edit_measure(bare);
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, OneEdgeAloneIsLabelledWhereItIs) {
    const UI_script user{
        {"Measure Distance",
         {"pick Extrude(3) bottom / side 1", "set Associative on", "set Annotation Label", "press OK"}}};
    UI_do("menu Measure Distance");
    const FEATURE_RECORD* length = FREC_ask_features_of_part(CONTEXT_ask_work_part()).back();
    QDS::Math::Point3 text;
    // Stops the test if the label has no place, since the point would otherwise be checked without
    // having been set.
    ASSERT_TRUE(DLOG_ask_leader_location(DLOG_find_feature(length), &text.x));
    // The bound is loose on purpose: the text need not sit exactly on the middle, but it must be
    // well away from the origin.
    EXPECT_GT(text.x, 30);  // the edge's middle is at 40
    EXPECT_EQ(MT_gwif_ask_labels().at(0)->item(0).label, "68.00000 mm");
}

TEST_F(MeasureDistance, LengthIsRememberedAsAnyOtherType) {
    // Only the first dialog sets the type. The second asks for curves at once, so the type was
    // remembered when the first one closed.
    const UI_script user{
        {"Measure Distance", {"set Type Length", "pick Extrude(3) bottom / side 1", "press OK"}},
        {"Measure Distance",
         {shows("Select curves"), "pick Extrude(3) bottom / side 1", shows("68.00000 mm"), "press OK"}}};
    UI_do("menu Measure Distance");
    UI_do("menu Measure Distance");
}

TEST_F(MeasureDistance, PathsAndTheScreenAreMeasuredButNotKept) {
    // Both types tell the user in advance why the result can't be kept.
    const char* const obstacle = "the work part can't follow it";
    const UI_script user{
        {"Measure Distance",
         {"set Type On Screen", shows("Select the first point"), "click centre of Extrude(3) top / Hole(4) wall",
          "click centre of Extrude(3) top / Hole(5) wall", shows("40.00000 mm, from"), shows(obstacle),
          "set Type Path along Curves", "pick Extrude(3) bottom / side 1 Extrude(3) bottom / side 3",
          shows("136.00000 mm"), shows(obstacle), "press OK"}}};
    // The points are measured as they appear, so the view has to be set first.
    UI_do("view top");
    UI_do("menu Measure Distance");
    // OK closes the dialog as usual but leaves no measure in the part.
    EXPECT_THAT(objects(), Not(HasSubstr("Measure ")));
}

TEST_F(MeasureDistance, ALengthKeepsItsOneLabelWhateverItsCurves) {
    const auto labels = [] {
        // Collects all labels, so that one left over from an earlier state would be noticed.
        std::vector<std::string> texts;
        for (const auto& label : MT_gwif_ask_labels()) texts.push_back(label->item(0).label);
        return texts;
    };
    // The number of curves goes from three to two and back to three, and in both edits none of the
    // old curves is kept.
    const UI_script user{
        {"Measure Distance",
         {"set Type Length", "pick Extrude(3) top / Hole(4) wall Extrude(3) bottom / side 1 Extrude(3) bottom / side 2",
          "set Associative on", "set Annotation Label", "press OK"}},
        {"Measure Distance", {"unpick", "pick Extrude(3) side 1 / top Extrude(3) side 2 / top", "press OK"}},
        {"Measure Distance",
         {"unpick", "pick Extrude(3) top / Hole(4) wall Extrude(3) top / Hole(5) wall Extrude(3) side 1 / top",
          "press OK"}}};
    UI_do("menu Measure Distance");
    FEATURE_RECORD* length = FREC_ask_features_of_part(CONTEXT_ask_work_part()).back();
    for (const char* count : {"Total (2)", "Total (3)"}) {
        edit_measure(length);
        // Exactly one label is allowed, and its number follows the curves just picked.
        EXPECT_THAT(labels(), testing::ElementsAre(HasSubstr(count)));
    }
    const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
    // The rim of the bore goes with its hole, which leaves two of the three curves.
    UPDATE_log_entity_to_delete(find_objects(UI_words("Hole(4)")).at(0));
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(labels(), testing::ElementsAre(HasSubstr("Total (2)")));
    UNDO_QD_undo_to_mark(mark);
    // The undo brings back the third curve and again leaves a single label.
    EXPECT_THAT(labels(), testing::ElementsAre(HasSubstr("Total (3)")));
}

// Nobody answers a question here: the label tells it.
TEST_F(MeasureDistance, ALabelTellsWhenSomethingThatWasMeasuredIsGone) {
    const auto label = [] { return MT_gwif_ask_labels().at(0)->item(0).label; };
    const auto remove_pocket = [] {
        // The pocket is deleted by an update and not by a command, so no dialog comes up that
        // would need an answer.
        UPDATE_log_entity_to_delete(find_objects(UI_words("Hole(5)")).at(0));
        EXPECT_EQ(UPDATE_do_update(), 0);
    };
    // The first length loses one of its two rims and says so. The second never used the pocket, so
    // its 8 * pi = 25.13274 stays without a remark.
    const std::pair<UI_script::Step, const char*> cases[] = {
        {"pick Extrude(3) top / Hole(4) wall Extrude(3) top / Hole(5) wall", "(incomplete)"},
        {"pick Extrude(3) top / Hole(4) wall", "25.13274 mm"}};
    for (const auto& [pick, text] : cases) {
        const UI_script user{
            {"Measure Distance", {"set Type Length", pick, "set Associative on", "set Annotation Label", "press OK"}}};
        UI_do("menu Measure Distance");
        EXPECT_THAT(label(), Not(HasSubstr("incomplete")));
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
        remove_pocket();
        EXPECT_THAT(label(), HasSubstr(text));
        UNDO_QD_undo_to_mark(mark);
        // With the pocket back the remark has to go, or it would outlive the loss.
        EXPECT_THAT(label(), Not(HasSubstr("incomplete")));
        // Takes back the measure itself, so that the next case again finds one label and it is its
        // own.
        UI_do("undo");
    }
    // The pocket's floor lies 12 - 4 = 8 above the bottom. If the top is in the set as well, the
    // distance becomes 12 and is incomplete. If the floor was all there was, nothing can be
    // measured and the last value stays, marked as out of date.
    const std::pair<UI_script::Step, const char*> sets[] = {
        {"pick Hole(5) bottom Extrude(3) top", "12.00000 mm (incomplete)"},
        {"pick Hole(5) bottom", "8.00000 mm (out of date)"}};
    for (const auto& [pick, text] : sets) {
        // The bottom forms the first set, and the picks of the case go into the second.
        const UI_script user{{"Measure Distance",
                              {"set Type Minimum", "set Between Sets on", "pick Extrude(3) bottom",
                               "set Step Second Set", pick, "set Associative on", "set Annotation Label", "press OK"}}};
        UI_do("menu Measure Distance");
        EXPECT_EQ(label(), "8.00000 mm");
        const int mark = UNDO_QD_set_mark(UNDO_visible, "Delete");
        remove_pocket();
        EXPECT_EQ(label(), text);
        UNDO_QD_undo_to_mark(mark);
        // The floor is the nearest member again, so the old value returns without its remark.
        EXPECT_EQ(label(), "8.00000 mm");
        UI_do("undo");
    }
}

}  // namespace
