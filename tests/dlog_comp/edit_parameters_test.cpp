// The parameters of a feature, edited in fields that know the part.
#include "application/dlog_comp/edit_parameters.h"

#include <gmock/gmock.h>

#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "scriptrec/jam.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "viewkit/dss_prim.h"
#include "widgetry/selection/pscm.h"

using QDS::EXP_generic;
using testing::HasSubstr;

namespace {

class EditParameters : public testing::Test {
protected:
    // The feature gets the parameters depth and diameter, which become fields. The width belongs
    // to the part alone: formulas can refer to it, but it has no field.
    EditParameters() {
        DLOG_register_ui_component();
        CONTEXT_set_root_part(part);
        width->SetDescription("of the plate");
        hole->AddExpression(depth);
        hole->AddExpression(add("diameter", "8"));
    }
    EXP_generic* add(const char* name, const char* formula) {
        return EXP_create(part, name, formula, EXP_generic::Number, QDS::Part::Unit::GetType("mm"));
    }
    // Makes a step that looks for the text in the dialog as it stands at that moment of the
    // script.
    static auto sees(const char* text) {
        return [text] { EXPECT_THAT(UI_show().back(), HasSubstr(text)); };
    }

    // The order of these members matters: add() creates expressions in part, and the hole is made
    // in it too, so part must be initialised first.
    tag_t part = PART_create("plate", "", PART_metric);
    EXP_generic *width = add("width", "80"), *depth = add("depth", "10");
    FEATURE_RECORD* hole = FREC_create(part, "Hole", "Hole(1)");
};

// With the width at 80 the formula gives 80*2 + 5 = 165 mm, and in inches 165 / 25.4 = 6.49606.
// Changing the unit converts the shown value but leaves the formula as typed.
TEST_F(EditParameters, AFormulaIsTypedWithHelpShownAsItsValueAndConverted) {
    UI_script user{{"Edit Parameters",
                    {"set depth \"\"", "type depth wid", sees("width  of the plate"), "choose width",
                     "type depth *2 + 5[mm]", sees("depth: width*2 + 5[mm]"), "press Enter", sees("depth: 165.00000"),
                     "set depth Unit in", sees("depth: 6.49606"), "set Name Drain", "press OK"}}};
    EXPECT_TRUE(edit_parameters(hole));
    EXPECT_EQ(depth->GetFormula(), "width*2 + 5[mm]");
    EXPECT_EQ(depth->GetUnit(), QDS::Part::Unit::GetType("in"));
    EXPECT_EQ(hole->GetUserObjectName(), "Drain");
    // Formula, unit and name were changed as one step, so a single undo restores the formula and
    // the name together.
    EXPECT_EQ(UNDO_undo_latest(), "Edit Parameters");
    EXPECT_EQ(depth->GetFormula(), "10");
    EXPECT_EQ(hole->GetUserObjectName(), "Hole(1)");
}

TEST_F(EditParameters, AWrongFormulaStaysInItsFieldAndChangesNothing) {
    // OK with a wrong formula opens the dialog again instead of closing it. The message first
    // stands in the field itself, and the typed text returns the next time, so it can be
    // corrected.
    UI_script user{
        {"Edit Parameters", {"set depth 20", "set diameter widht / 2", sees("diameter: widht / 2"), "press OK"}},
        {"Edit Parameters", {sees("diameter: There is nothing called \"widht\"."), "press OK"}},
        {"Edit Parameters", {sees("diameter: widht / 2"), "press Cancel"}}};
    EXPECT_FALSE(edit_parameters(hole));
    // The depth of 20 was valid, yet it isn't kept either: the fields are accepted together or not
    // at all, and no undo step remains.
    EXPECT_EQ(depth->GetFormula(), "10");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(EditParameters, ACommentIsNoPartOfTheFormula) {
    EXP_set_comment(depth, "drill");
    // Typing adds to the text in the field, where set replaces it. The result 10 + 2 shows that
    // the comment wasn't part of that text, and it is still there afterwards.
    UI_script user{{"Edit Parameters", {"type depth \" + 2\"", "press OK"}}};
    EXPECT_TRUE(edit_parameters(hole));
    EXPECT_EQ(EXP_GetRhsString(depth), "10 + 2");
    EXPECT_EQ(QDS::ExpJq::ExtractComment(depth), "drill");
}

TEST_F(EditParameters, TheBlanksAroundAFormulaAreNotKept) {
    // The quotes belong to the script's step and keep the blanks, which are then cut off before
    // the formula is stored.
    UI_script user{{"Edit Parameters", {"set depth \" 9 \"", "press OK"}}};
    EXPECT_TRUE(edit_parameters(hole));
    EXPECT_EQ(depth->GetFormula(), "9");
}

TEST_F(EditParameters, AFeatureKeepsAName) {
    // A name of blanks counts as none. As with a wrong formula, the dialog returns with the
    // complaint, and Cancel also discards the valid depth.
    UI_script user{{"Edit Parameters", {"set depth 20", "set Name \" \"", "press OK"}},
                   {"Edit Parameters", {sees("A feature needs a name."), "press OK"}},
                   {"Edit Parameters", {"press Cancel"}}};
    EXPECT_FALSE(edit_parameters(hole));
    EXPECT_EQ(hole->GetUserObjectName(), "Hole(1)");
    EXPECT_EQ(depth->GetFormula(), "10");
}

TEST_F(EditParameters, TheLastPickCounts) {
    FREC_create(part, "Datum Plane", "Datum Plane(2)");
    // Picks the features one after another. The datum plane comes last, so the command must open
    // with its name and not with that of the hole.
    for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part)) PSCM_tag_selected(feature->tag());
    UI_script user{{"Edit Parameters", {sees("Name: Datum Plane(2)"), "press Cancel"}}};
    UI_do("menu Edit Parameters");
}

TEST_F(EditParameters, TheLastValueIsOfferedAgain) {
    // Has no unit, unlike the lengths, so that the two kinds of value can be seen to be offered
    // separately.
    hole->AddExpression(EXP_create(part, "flutes", "2"));
    // The first dialog leaves 12.5 mm and 3 behind. In the second, the diameter is offered the
    // value typed for the depth, and the flutes are offered 3 even after 4 has been set.
    UI_script user{{"Edit Parameters", {"set depth 12.5", "set flutes 3", "press OK"}},
                   {"Edit Parameters",
                    {"popup diameter 12.50000[mm]", sees("diameter: 12.50000[mm]"), "set flutes 4", "popup flutes 3",
                     sees("flutes: 3"), "press OK"}}};
    EXPECT_TRUE(edit_parameters(hole));
    EXPECT_TRUE(edit_parameters(hole));
    EXPECT_EQ(QDS::Formula::to_text(EXP_generic_ask_exp_of_var(part, "diameter")->GetValue()), "12.5");
}

TEST_F(EditParameters, AReferenceThatNoFieldNeedsIsNotKept) {
    EXP_generic *rim = EXP_create(PART_create("wheel", "", PART_metric), "rim", "5"), *unused = nullptr;
    std::string name;
    // Runs as a step, so the reference comes into being while the dialog is open. Its name is
    // copied at once, because the expression itself is expected to be gone after OK.
    const auto refer = [&] {
        ASSERT_EQ(EXP_create_interpart_exp(part, rim, &unused), 0);
        name = unused->GetVarName();
    };
    UI_script user{{"Edit Parameters", {refer, "set depth 12", "press OK"}}};
    EXPECT_TRUE(edit_parameters(hole));
    // Looked up by name, as the pointer may no longer be used.
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, name), nullptr);
}

TEST_F(Bracket, TheDimensionsOfAFeatureAreShownOnlyWhileOneIsChosen) {
    DLOG_register_ui_component();
    // Counts what is drawn in the picture; the dimensions of the picked feature are the part that
    // changes here.
    const auto shows = [](std::size_t count) { return [count] { EXPECT_EQ(DSS_ask_picture().size(), count); }; };
    const auto lists_width = [] { EXPECT_THAT(UI_show().back(), HasSubstr("[width")); };
    // The popup entry opens a second dialog on top of the first. Picking the extrusion puts one
    // item into the picture, and by the time Cancel has led back to the first dialog it has been
    // taken away again.
    UI_script user{
        {"Edit Parameters", {"popup hole_depth Make Constant", "popup hole_depth Reference > Feature Parameter..."}},
        {"Parameter Selection", {"pick Sketch(2)", lists_width, "pick Extrude(3)", shows(1), "press Cancel"}},
        {"Edit Parameters", {shows(0), "press Cancel"}}};
    edit_parameters(TAG_ask<FEATURE_RECORD>(find("Hole(4)")));
}

}  // namespace
