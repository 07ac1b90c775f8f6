// Making and changing expressions in the "Expressions" dialog, for the user and for a caller.
#include "modelstore/attr.h"
#include "modelstore/exp_attribute.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "tests/expressions/exp_main_dialog.h"
#include "tests/support/automation.h"

namespace {

using ExpressionEditing = ExpressionsDialogTest;
using testing::HasSubstr;

TEST_F(ExpressionEditing, AllChangesAreOneStepOfUndo) {
    run({{"Expressions",
          {"set Name rib", "type Formula wid", "choose width", "type Formula /4", "press Accept",
           lists({"count", "depth", "rib", "width"}), "set Dimensionality Angle", "set Name tilt", "set Formula 30",
           "press Accept", "set Type String", usable({}, {EXP_item_measure, EXP_item_unit}), "set Name label",
           "set Formula \"\\\"A\\\"\"", "press Accept", "select width", "set Name span", "set Formula 100",
           "press OK"}}});
    EXPECT_EQ(EXP_print_expression_and_value(find(part, "rib")).substr(0, 14), "rib=span/4  25");
    EXPECT_EQ(find(part, "rib")->GetUnit(), mm);
    EXPECT_EQ(GetMeasure(find(part, "tilt")->GetUnit()), MEASURE_ANGLE);
    EXPECT_EQ(find(part, "label")->GetType(), EXP_generic::String);
    EXPECT_EQ(QDS::ExpJq::ExtractComment(width), "of the plate");
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(EXP_ask_sorted_exps(part), (std::vector{count, depth, width}));
    EXPECT_EQ(EXP_GetRhsString(depth), "width / 2");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(ExpressionEditing, CancelGoesBackToTheLastApply) {
    act({"select count", "set Formula 4", "press Apply", "rename count in Formula to 5"});
    EXPECT_EQ(count->GetFormula(), "4");
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(count->GetFormula(), "3");
}

TEST_F(ExpressionEditing, WhatIsRefusedStaysInTheFieldsAndLeavesNoStep) {
    const auto refused = [](const char* reason) { return UI_script::Act{"Expressions", {shows(reason), "press OK"}}; };
    run({{"Expressions", {"set Name depth", "set Formula 1", "press OK"}},
         refused("depth"),
         {"Expressions", {shows("Formula: 1"), "press Reject", "select width", "set Formula depth", "press Accept"}},
         refused("width"),
         {"Expressions", {"set Formula 90", "set Name count", "press Accept"}},  // the formula alone would do
         refused("count"),
         {"Expressions", {"press Reject", "select count", "press OK"}}});
    EXPECT_EQ(EXP_GetRhsString(width), "80");
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(ExpressionEditing, AFailedUpdateTakesBackOnlyItsOwnChange) {
    run({{"Expressions",
          {"rename count in Formula to 4", "select width", "set Formula 1",
           [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press Accept"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {"press Reject", "press OK"}}});
    EXPECT_EQ(EXP_GetRhsString(width), "80");
    EXPECT_EQ(count->GetFormula(), "4");
}

TEST_F(ExpressionEditing, WhatOkRefusesIsTakenBackAndNotWhatCameBefore) {
    run({{"Expressions",
          {"rename count in Formula to 4", "popup width Lock Formula",
           [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press OK"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_FALSE(EXP_is_rhs_locked(width));
    EXPECT_EQ(count->GetFormula(), "4");
}

TEST_F(ExpressionEditing, ALockThatIsRefusedWithTheNextChangeIsTakenBack) {
    run({{"Expressions",
          {"popup width Lock Formula", "set Name rib", "set Formula 1",
           [] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press Accept"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {shows("Formula: 1"), "press OK"}}});
    EXPECT_FALSE(EXP_is_rhs_locked(width));
    EXPECT_NE(find(part, "rib"), nullptr);
}

TEST_F(ExpressionEditing, TheButtonsFollowTheFields) {
    const auto can_ok = [&](bool on) { return [=, this] { EXPECT_EQ(data->dialog->buttons[MT_OK_BUTTON], on); }; };
    const auto edited = [&] {
        EXPECT_EQ(tree()->GetItemState(row(depth), TL_selected | EXP_row_edited), EXP_row_edited);
    };
    act({usable({EXP_item_name, EXP_item_interpart}, {EXP_item_accept, EXP_item_reject, EXP_item_delete}),
         "set Name a",
         can_ok(false),
         usable({EXP_item_reject}, {EXP_item_accept}),
         "set Formula \" \"",
         can_ok(false),
         "press Reject",
         can_ok(true),
         "select depth",
         shows("Formula: width / 2"),
         usable({EXP_item_delete, EXP_item_check, EXP_item_unit}, {EXP_item_accept, EXP_item_value_type}),
         "set Units in",
         edited,
         usable({EXP_item_accept}, {EXP_item_delete}),
         "select count",
         shows("Name: depth"),
         "press Accept",
         [&] { EXPECT_EQ(depth->GetUnit(), inch); },
         "select count",
         [&] { EXPECT_EQ(data->measure_index, 0); },
         usable({EXP_item_measure}, {EXP_item_unit})});
}

TEST_F(ExpressionEditing, WhatSomethingElseWritesCanOnlyBeRenamed) {
    count->SetLock(EXP_generic::locked_by_user);
    TAG_ask<QDS::Attr::Owner>(part)->SetUserAttribute("Ribs", 4);
    run({{"Expressions",
          {"set Listed Expressions All", "select count",
           usable({EXP_item_name}, {EXP_item_formula, EXP_item_unit, EXP_item_functions, EXP_item_measurement}),
           [&] { EXPECT_FALSE(tree()->BeginLabelEdit({row(count), EXP_column_formula})); }, "set Name holes",
           "press Accept", "set Name ribs", "set Dimensionality Unitless", "set Attribute Of Part"}},
         {"Attribute", {"press OK"}},
         {"Expressions",
          {"press Accept",
           [&] { UI_do("select \"" + tree()->GetCellText(row(find(part, "ribs")->GetUsed().at(0)), 0) + '"'); },
           usable({EXP_item_name, EXP_item_delete}, {EXP_item_formula, EXP_item_measure}), "press OK"}}});
    EXPECT_EQ(count->GetVarName(), "holes");
    EXPECT_EQ(value(find(part, "ribs")), "4");
}

TEST_F(ExpressionEditing, AnEditOutlastsAFilterThatHidesItsRow) {
    run({{"Expressions",
          {"select width", "set Name span", "set Listed Expressions Filter by Name", "set Filter c*", lists({"count"}),
           "press OK"}}});
    EXPECT_EQ(find(part, "span"), width);
}

TEST_F(ExpressionEditing, CellsTakeANameAFormulaAndAComment) {
    act({"rename width to span", "rename span in Formula to 10", "rename depth in Comment to half", [&] {
             EXPECT_EQ(tree()->GetDisplay(row(depth)).cells,
                       (Names{"depth", "span / 2", "5", "MilliMeter", "Number", "check", "half", "",
                              std::to_string(depth->GetTimestamp()), EXP__GetDefaultGroupName(part)}));
             EXPECT_FALSE(tree()->BeginLabelEdit({row(depth), EXP_column_value}));
         }});
}

TEST_F(ExpressionEditing, TheCommentEditorTrimsOnlyTheEnd) {
    run({{"Expressions", {[&] { EXP__launch_comment_dialog(row(count), count); }}},
         {"Comment", {[] { EXPECT_TRUE(EXP__is_comment_dialog_up()); }, "set Comment \" few  \"", "press OK"}},
         {"Expressions",
          {[&] { EXPECT_EQ(tree()->GetCellText(row(count), EXP_column_comment), " few"); }, "press OK"}}});
    EXPECT_FALSE(EXP__is_comment_dialog_up());
    EXPECT_THAT(QDS::ExpJq::ExtractComment(count), HasSubstr("few"));
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
}

TEST_F(ExpressionEditing, ALongFormulaIsNeverStoredCut) {
    const std::string formula = "1" + std::string(EXP_text_characters, ' ') + "+ 2";
    const Step types = [&] { EXP__set_fields(data, "sum", formula); };
    run({{"Expressions",
          {"set Name sum", "set Formula 1", types, "press Accept", "select sum", "set Units in", "press OK"}}});
    EXPECT_EQ(find(part, "sum")->GetUnit(), inch);
    EXPECT_EQ(EXP_GetRhsString(find(part, "sum")), formula);
}

TEST_F(ExpressionEditing, ExportAndImportAreButtonsAndCancelTakesAnImportBack) {
    CFI_set_default_directory(file(""));
    run({{"Expressions", {"press Export"}},
         {"Export Expressions File", {"set File Name sizes", "press OK"}},
         {"Expressions", {"rename count in Formula to 4", "press Apply", "press Import"}},
         {"Import Expressions File", {"set File Name sizes", "press OK"}},
         {"Expressions", {shows("count | 3 | 3"), "press Cancel"}}});
    EXPECT_EQ(value(count), "4");
}

TEST_F(ExpressionEditing, ARejectedOrFailedImportLeavesWhatWasAcceptedBefore) {
    CFI_set_default_directory(file(""));
    CFI_replace_file(file("in.expr"), "count=7\nnonsense");
    const UI_script::Act chooses{"Import Expressions File", {"set File Name in", "press OK"}};
    run({{"Expressions", {"set Name rib", "set Formula 5", "press Accept", "press Import"}},
         chooses,
         {"Import Expressions", {"press No"}},
         {"Expressions", {[] { JAM_fail_next("OrvaneOpen.Update.DoUpdate", EXP_circular); }, "press Import"}},
         chooses,
         {"Import Expressions", {"press Yes"}},
         {"Update Expression", {"press OK"}},
         {"Expressions", {"press OK"}}});
    EXPECT_EQ(value(count), "3");
    EXPECT_EQ(value(find(part, "rib")), "5");
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(find(part, "rib"), nullptr);
}

TEST_F(ExpressionEditing, AReferenceGoesOverAConstant) {
    act({"select count", "popup depth Insert Name",
         [&] { EXPECT_EQ(EXP__ask_dialog_state().formula.text.to_locale(), "depth"); }});
}

// ---- For a caller ----
TEST_F(ExpressionEditing, WhatWasAppliedIsTheCallersAlsoAfterCancel) {
    const UI_script user{{"Expressions", {"set Formula width / 8", "press Apply", "press Cancel"}}};
    EXP_generic* made = nullptr;
    int unused = 0;
    EXP_cre_exp_from_param(EXP_generic::Number, MEASURE_LENGTH, &unused, "radius", "2", true, EXP_mode_parameter,
                           &made);
    ASSERT_TRUE(made);
    EXPECT_EQ(made->GetFormula(), "width / 8");
}

TEST_F(ExpressionEditing, AParameterWithoutAnExpressionIsListedAndLoadedUnderItsName) {
    const UI_script user{
        {"Expressions",
         {shows("radius | 2 | 2"), usable({EXP_item_accept}, {EXP_item_name, EXP_item_unit}),
          [&] { EXPECT_EQ(data->input_state, EXP_input_edited); }, "set Listed Expressions Filter by Name",
          "set Filter w*", lists({"this_param", "width"}), "set Formula width / 8", "press Accept", "select width",
          [&] { EXPECT_EQ(data->name, ""); }, "press OK"}}};
    EXP_generic* made = nullptr;
    int unused = 0;
    EXP_cre_exp_from_param(EXP_generic::Number, MEASURE_LENGTH, &unused, "radius", "2", true, EXP_mode_parameter,
                           &made);
    EXPECT_EQ(made->GetFormula(), "width / 8");
    EXPECT_EQ(UNDO_undo_latest(), "");  // the step is the caller's
}

TEST_F(ExpressionEditing, CallersGetWhatWasMadeOrChosen) {
    const auto ask = [](int caller, std::vector<Step> steps) {
        const UI_script user{{"Expressions", steps}};
        EXP_generic* answer = nullptr;
        int unused = 0;
        EXP_cre_exp_from_param(EXP_generic::Number, MEASURE_ANGLE, &unused, "", "", false, caller, &answer);
        return answer;
    };
    const EXP_generic* made = ask(EXP_mode_create, {"set Name tilt", "set Formula 30", "press OK"});
    ASSERT_EQ(made, find(part, "tilt"));
    EXPECT_EQ(GetMeasure(made->GetUnit()), MEASURE_ANGLE);
    EXPECT_EQ(ask(EXP_mode_choose, {"select depth", "press OK"}), depth);
    EXPECT_EQ(ask(EXP_mode_choose, {"select depth", "press Cancel"}), nullptr);
}

}  // namespace
