// A parameter that is measured in the model, from the menu of its field.
#include "modelstore/duc.h"
#include "modelstore/exp.h"
#include "modelstore/update.h"
#include "scriptrec/expression.h"
#include "session.h"

using testing::AllOf;
using testing::HasSubstr;
using testing::Not;

namespace {

// Parameters get their value from a measurement started in their own field, and these tests follow
// them through editing, undo, cancelling and refusal. A script lists the dialogs in the order they
// open, with the steps to take in each, and has to exist before the command that opens the first
// one. The fixture picks the extrusion, so that Edit Parameters has something to edit. Many tests
// compare the listing of the part's objects before and after. The refusals share one rule: a
// parameter may not depend on a measure that it changes itself, whether directly, through other
// expressions or through another part.
class MeasuredParameter : public MeasuringSession {
protected:
    MeasuredParameter() { UI_do("pick Extrude(3)"); }
};

TEST_F(MeasuredParameter, FollowsThePartAndIsMeasuredAnotherWay) {
    const std::string before = objects();
    // One script serves both runs of Edit Parameters: the first three entries belong to the first
    // run, the others to the second. A measurement opens within the edit, and the edit goes on
    // when it closes.
    UI_script user{{"Edit Parameters", {"popup height Measure..."}},
                   {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "press OK"}},
                   {"Edit Parameters", {shows("Launch the measurement tool"), shows("height: 26.00000"), "press OK"}},
                   {"Edit Parameters", {shows("height: 21.00000"), "popup height Measure..."}},
                   {"Measure Distance", {shows("21.00000 mm"), "set Type Diameter", "press OK"}},
                   {"Edit Parameters", {shows("height: 8.00000"), "press OK"}}};
    UI_do("menu Edit Parameters");
    EXPECT_THAT(objects(), HasSubstr("height = p12  (26 mm)"));
    // With the holes closer together the measured distance falls from 26 to 21, and the height
    // follows in the update without a dialog.
    EXP_edit(EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "hole_distance"), "25");
    EXPECT_EQ(UPDATE_do_update(), 0);
    EXPECT_THAT(objects(), HasSubstr("height = p12  (21 mm)"));
    UI_do("menu Edit Parameters");
    // Measuring in another way redefines the measure behind p12. A p13 would mean that a second
    // one had been made beside it.
    EXPECT_THAT(objects(), AllOf(HasSubstr("height = p12  (8 mm)"), Not(HasSubstr("p13"))));
    // The first undo takes back the second edit. The next one reaches the very beginning, so the
    // change of hole_distance between the two edits has no undo step of its own.
    UI_do("undo");
    EXPECT_THAT(objects(), HasSubstr("height = p12  (21 mm)"));
    UI_do("undo");
    EXPECT_EQ(objects(), before);
}

TEST_F(MeasuredParameter, LeavesNothingBehindWhenItIsNotWanted) {
    const std::string before = objects();
    // The measurement is dropped in three ways: its own dialog is cancelled, the edit around it is
    // cancelled after OK, or the field is made constant again. The first run ends with the
    // cancelled edit, the second with OK.
    UI_script user{{"Edit Parameters", {"popup height Measure..."}},
                   {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "press Cancel"}},
                   {"Edit Parameters", {shows("height: 12"), "popup height Measure..."}},
                   {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "press OK"}},
                   {"Edit Parameters", {"press Cancel"}},
                   {"Edit Parameters", {"popup height Measure..."}},
                   {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "press OK"}},
                   {"Edit Parameters", {"popup height Make Constant", "set height 12", "press OK"}}};
    UI_do("menu Edit Parameters");
    EXPECT_EQ(objects(), before);
    // A cancelled edit leaves no undo step either, so there is nothing to take back.
    EXPECT_THROW(UI_do("undo"), UI_refused);
    // This edit ends with OK, but with the old constant 12. The measure made on the way has to be
    // gone as well.
    UI_do("menu Edit Parameters");
    EXPECT_EQ(objects(), before);
}

TEST_F(MeasuredParameter, CantBeMeasuredOnWhatItDrives) {
    const std::string before = objects();
    // The top moves with the height, so either distance would change the parameter that takes it.
    // The second pair shows that one such face is enough.
    for (const char* picks : {"pick Extrude(3) top Extrude(3) bottom", "pick Extrude(3) top Hole(5) bottom"}) {
        // The measurement itself is accepted, and the refusal comes only with OK in the edit.
        // After the message the edit is open again and has to be cancelled.
        UI_script user{{"Edit Parameters", {"popup height Measure..."}},
                       {"Measure Distance", {picks, "press OK"}},
                       {"Edit Parameters", {"press OK"}},
                       {"Edit Parameters", {shows("\"height\" would depend on itself."), "press OK"}},
                       {"Edit Parameters", {"press Cancel"}}};
        UI_do("menu Edit Parameters");
        EXPECT_EQ(objects(), before);
    }
}

TEST_F(MeasuredParameter, IsNotShownOnTheBodyThatItMeasures) {
    const UI_script measuring{
        {"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press OK"}}};
    // The fixture's pick is cleared first so that it isn't taken as an object to measure. The
    // extrusion is picked again afterwards for the edit.
    for (const char* step : {"unpick", "menu Measure Distance", "view front", "pick Extrude(3)"}) UI_do(step);
    // The measurement was the last thing to make an expression, so the newest one is its result.
    const auto measured = EXP_ask_sorted_exps(CONTEXT_ask_work_part(), EXP_newest_first).front()->GetVarName();
    const std::string before = objects(), grow = "set height " + measured + " + 20";
    // Used as a step of the script, so the model is compared while a dialog is open and not only
    // at the end.
    const auto is_as_before = [&] { EXPECT_EQ(objects(), before); };
    // The measure gives 12, so the formula comes to 12 + 20 = 32, replacing what the drag by 8 had
    // set. Make Constant keeps the 32, and the drag by 3 then gives 35. If the refused value had
    // already reached the measured body, the number would be larger.
    const UI_script user{
        {"Edit Parameters", {"drag arrow 1 by 8", grow.c_str(), "press OK"}},
        {"Edit Parameters", {shows("\"height\" would depend on itself."), is_as_before, "press OK"}},
        {"Edit Parameters",
         {is_as_before, "popup height Make Constant", "drag arrow 1 by 3", shows("height: 35 "), "press Cancel"}}};
    UI_do("menu Edit Parameters");
}

TEST_F(MeasuredParameter, IsRefusedWhateverEditorAsks) {
    UI_script user{{"Measure Distance", {"pick Extrude(3) top Extrude(3) bottom", "set Associative on", "press OK"}}};
    UI_do("unpick");
    UI_do("menu Measure Distance");
    const tag_t part = CONTEXT_ask_work_part();
    // The loop gets one more link: height would take its value from this expression, which takes
    // it from the measure of the height.
    EXP_create(part, "between", EXP_ask_sorted_exps(part, EXP_newest_first).front()->GetVarName());
    UI_do("unpick");  // says what was made
    QDS::EXP_generic* height = EXP_generic_ask_exp_of_var(part, "height");
    // Edits through the scripting interface instead of a dialog, and answers the reason. An error
    // has to come with a reason, and success with none.
    const auto edit = [](const QDS::EXP_generic* expression, const char* formula) {
        std::string reason;
        const int error = OrvaneOpen::Expression.EditWithUnits(expression->tag(), NULL_TAG, formula, &reason);
        EXPECT_EQ(error != 0, !reason.empty());
        return reason;
    };
    // A refusal has to leave the part as it was, which matters most below, where changes are
    // already waiting.
    const auto is_refused = [&] {
        const std::string before = objects();
        EXPECT_EQ(edit(height, "between"), "\"height\" would depend on itself.");
        EXPECT_EQ(objects(), before);
    };
    is_refused();
    UI_do("unpick");
    // From here on edits are accepted without rebuilding the model, so the loop has to be found
    // without an update.
    UI_do("menu Delay Model Update");
    is_refused();
    EXPECT_EQ(edit(EXP_generic_ask_exp_of_var(part, "blend_radius"), "100"), "");  // waits, and can't be built
    // The waiting blend radius would make an update fail. The answer must still name the
    // dependence and not that failure.
    is_refused();
    EXPECT_EQ(height->GetFormula(), "12");
}

// The brackets are 25.4 mm apart, and 28 mm of the edge are straight. The spacer's parameters are in inches.
TEST_F(MeasuredParameter, OfAComponentTakesTheNumberOfWhatItsPartCantFollow) {
    // The first spacer row turns 25.4 mm into 1 inch, the second 28 mm into 28 / 25.4 = 1.1023622.
    // The bracket keeps millimeters and takes 25.4 as it is.
    const struct {
        const char *component, *feature, *steps, *value;
    } cases[] = {{"STACK/SPACER", "Cylinder(1)", "pick BRACKET: Extrude(3) top BRACKET 2: Extrude(3) bottom", "1"},
                 {"STACK/SPACER", "Cylinder(1)", "pick BRACKET: Extrude(3) side 2 / top", "1.1023622"},
                 {"BRACKET 2", "Extrude(3)", "pick BRACKET 2: Extrude(3) bottom BRACKET: Extrude(3) top", "25.4"}};
    for (const auto& [component, feature, steps, value] : cases) {
        SCOPED_TRACE(steps);
        for (const char* step : {"unpick", "menu Sample Assembly"}) UI_do(step);
        const std::string work = std::string("pick ") + component, parent = std::string("pick ") + feature;
        // The message appears while the objects are being picked, before OK in the measurement,
        // and must be confirmed for the number to be taken.
        const UI_script user{{"Work Part", {work.c_str(), "press OK"}},
                             {"Edit Parameters", {"popup height Measure..."}},
                             {"Measure Distance", {steps}},
                             {"Measurement", {shows("will not be an associative measure"), "press OK"}},
                             {"Measure Distance", {"press OK"}},
                             {"Edit Parameters", {"press OK"}}};
        for (const char* step : {"menu Work Part", parent.c_str(), "menu Edit Parameters"}) UI_do(step);
        const auto* height = EXP_generic_ask_exp_of_var(CONTEXT_ask_work_part(), "height");
        // The formula itself has to be a number. If it named an expression such as p12, std::stod
        // would throw.
        EXPECT_NEAR(std::stod(height->GetFormula()), std::stod(value), 1e-6);
    }
}

TEST_F(MeasuredParameter, IsRefusedWhileTheLinksToItsMeasureWait) {
    // Kept before the work part changes, since the edit at the end is made in this part.
    const tag_t bracket = CONTEXT_ask_work_part();
    // SHAPES gets linked copies of the bracket's top and bottom and measures between them, so its
    // result depends on the height of the bracket through the links.
    const UI_script user{
        {"Work Part", {"pick SHAPES", "press OK"}},
        {"Interpart Copy", {"press Class Selection"}},
        {"Class Selection", {"pick BRACKET: Extrude(3) top BRACKET: Extrude(3) bottom"}},
        {"Interpart Copy", {"press OK"}},
        {"Measure Distance",
         {"pick SHAPES: Linked Face(9) body SHAPES: Linked Face(10) body", "set Associative on", "press OK"}}};
    for (const char* step : {"unpick", "menu Sample Assembly", "menu Work Part", "menu Copy Geometry to Work Part",
                             "unpick", "menu Measure Distance"})
        UI_do(step);
    const auto measured = EXP_ask_sorted_exps(CONTEXT_ask_work_part(), EXP_newest_first).front()->GetVarName();
    CONTEXT_set_work_part(bracket);
    // With the links waiting, a new height wouldn't reach the copied faces at once. The loop has
    // to be found from the dependence, not from a value that changes.
    DUC_set_interpart_delay(true);
    const tag_t height = EXP_generic_ask_exp_of_var(bracket, "height")->tag();
    std::string reason;
    EXPECT_NE(OrvaneOpen::Expression.EditWithUnits(height, NULL_TAG, ("shapes::" + measured).c_str(), &reason), 0);
    EXPECT_EQ(reason, "\"height\" would depend on itself.");
}

// With the perimeter as diameter, the hole would take the wall along that was measured.
TEST_F(MeasuredParameter, IsRefusedWhereThePartCouldNotEvenBeBuiltWithIt) {
    const UI_script user{{"Measure Face", {"pick Hole(4) wall", "set Associative on", "press OK"}}};
    UI_do("unpick");
    UI_do("menu Measure Face");
    const tag_t part = CONTEXT_ask_work_part();
    const std::string perimeter = EXP_ask_sorted_exps(part, EXP_newest_first).front()->GetVarName();
    QDS::EXP_generic* diameter = EXP_generic_ask_exp_of_var(part, "hole_diameter");
    std::string reason;
    // A hole that can't be built would give an error of its own. The reason expected here is the
    // dependence, which tells the user what is wrong with the formula.
    EXPECT_NE(OrvaneOpen::Expression.EditWithUnits(diameter->tag(), NULL_TAG, perimeter.c_str(), &reason), 0);
    EXPECT_EQ(reason, "\"hole_diameter\" would depend on itself.");
}

TEST_F(MeasuredParameter, CantBeMeasuredAgainOnWhatItDrives) {
    // The first run makes a valid measure between the holes, and the second tries to move that
    // measure to the top and bottom. Since height already depends on it, the measurement dialog
    // refuses at once, without waiting for OK in the edit.
    UI_script user{{"Edit Parameters", {"popup height Measure..."}},
                   {"Measure Distance", {"pick Hole(4) wall Hole(5) wall", "press OK"}},
                   {"Edit Parameters", {"press OK"}},
                   {"Edit Parameters", {"popup height Measure..."}},
                   {"Measure Distance", {"unpick", "pick Extrude(3) top Extrude(3) bottom", "press OK"}},
                   {"Measure Distance", {shows("depends on what it changes itself"), "press OK"}},
                   {"Measure Distance", {"press Cancel"}},
                   {"Edit Parameters", {"press OK"}}};
    for (int i = 0; i < 2; ++i) UI_do("menu Edit Parameters");
    // Confirming the edit after the cancelled measurement keeps the old measure with its value.
    EXPECT_THAT(objects(), HasSubstr("height = p12  (26 mm)"));
}

}  // namespace
