// Editing one expression, its errors and its checks.
#include "qdutilsint/expressions/exp_single.h"

#include "application/start.h"
#include "corebase/error.h"
#include "featureops/edit_position.h"
#include "modelstore/exp_table.h"
#include "modelstore/unit.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "scriptrec/expression.h"
#include "tests/expressions/exp_dialogs.h"
#include "toolshelf/listwin.h"
#include "toolshelf/pnav.h"
#include "widgetry/menus/uifw.h"

using testing::ElementsAre;

namespace {

// The order of the members matters: depth refers to width, which has to exist when depth is
// created. At the start width is 80 and depth is 40.
struct SingleExpression : ExpressionDialogs {
    EXP_generic* width = add(part, "width=80", mm);
    EXP_generic* depth = add(part, "depth=width / 2", mm);
};

// Each case pairs a recorded refusal with the code that is then displayed. The detail is added
// when the codes agree, but not when it merely repeats the decoded text, and the part is named
// when it is not the work part. A refusal recorded for another code adds nothing, and neither does
// the detail of a code that is unknown.
TEST_F(SingleExpression, TheErrorBoxSaysWhatIsKnown) {
    const std::string locked = ERROR_decode(EXP_locked);
    const std::tuple<EXP_error_data_s, int, std::vector<std::string>> cases[] = {
        {{EXP_locked, "Why.", part}, EXP_locked, {locked, "", "Why."}},
        {{EXP_locked, locked, create_part("wheel")}, EXP_locked, {locked, "", "Part: wheel"}},
        {{EXP_circular, "Of another.", part}, EXP_locked, {locked}},
        {{4711, "Of no expression.", part}, 4711, {"Unknown error code 4711."}}};
    for (const auto& [data, code, lines] : cases) {
        EXP_refuse(data.code, data.part, data.detail);
        UI_script user{{"Expression", {says(lines), "press OK"}}};
        EXP_display_error(code);
    }
    // A handler that returns true takes the error over, so EXP_display_error opens no box of its
    // own. The script expects only the box that is asked for directly, under its own title.
    PNAV_error_display = [](int) { return true; };
    UI_script user{{"Other", {"press OK"}}};
    EXP_display_error(EXP_locked);
    EXP_UI_show_error_box("Other", 4711);
}

TEST_F(SingleExpression, AnEditShowsItsErrorAndAnswersIt) {
    UI_script user{{"Expression", {shows("would depend on itself"), "press OK", shows("empty"), "press OK"}}};
    // Since depth is width / 2, giving width the formula depth closes a circle.
    EXPECT_EQ(EXP_UI_edit_exp(part, width, "depth"), EXP_circular);
    EXPECT_EQ(EXP_UI_edit_exp(part, width, ""), EXP_empty_formula);
    EXPECT_EQ(EXP_UI_edit_exp(part, width, "100"), 0);
    EXPECT_EQ(value(depth), "50");
}

TEST_F(SingleExpression, FormulaAndNameChangeTogetherOrNotAtAll) {
    // The first OK asks for 100 and for a name that is taken. The refused name takes the formula
    // back to 80 in the model, yet the dialog keeps the 100 that was typed: after the second OK,
    // with only the name corrected, depth is 100 / 2 = 50.
    UI_script user{{"Edit Expression", {"set width 100", "set Name depth", "press OK"}},
                   {"Expression", {shows("already"), "press OK"}},
                   {"Edit Expression", {[&] { EXPECT_EQ(width->GetFormula(), "80"); }, "set Name span", "press OK"}}};
    EXPECT_EQ(EXP_edit_rename_single_exp(part, "Edit it", width), MT_OK);
    EXPECT_EQ(EXP_print_expression_and_value(depth), "depth=span / 2  50");
}

TEST_F(SingleExpression, APositionIsAnotherLibrarysCommand) {
    std::vector<std::string> asked;
    int response = MT_CANCEL;
    UIFW_register_command(EDIT_position_command, [&](const UIFW_start_s& start) {
        auto* data = static_cast<EDIT_position_parms_data*>(start.object);
        asked = {data->cue, data->title, data->name, data->formula, data->edits ? "edits" : "creates"};
        // An expression is handed back even when the command is cancelled. The caller must take it
        // over only on MT_OK, which is why made is still null after the first call.
        data->made = depth;
        return response;
    });
    EXP_generic* made = nullptr;
    EXPECT_EQ(EXP_create_single_exp(part, nullptr, NULL_TAG, "Where?", 2.5, &made), MT_CANCEL);
    // A new position is proposed under a free name, with the number written out to six decimals;
    // an edit passes the name and formula that the expression already has.
    EXPECT_THAT(asked, ElementsAre("Where?", "Create Expression", "p0", "2.500000", "creates"));
    EXPECT_EQ(made, nullptr);
    response = MT_OK;
    EXPECT_EQ(EXP_create_single_exp(part, nullptr, NULL_TAG, "Where?", 2.5, &made), MT_OK);
    EXPECT_EQ(made, depth);
    EXPECT_EQ(EXP_edit_single_exp(part, nullptr, NULL_TAG, "", width), MT_OK);
    EXPECT_THAT(asked, ElementsAre("", "Edit Expression", "width", "80", "edits"));
}

TEST(PositionDialog, StaysUntilTheFormulaIsRight) {
    const Session session;
    const tag_t part = CONTEXT_ask_work_part();
    QDS::EXP_generic* made = nullptr;
    // The formula 2 * offset refers to the expression being edited and is refused, after which the
    // dialog comes up again instead of ending. The next entry, 1[in], is accepted and evaluates to
    // 25.4.
    UI_script user{{"Create Expression", {"set Name offset", "press OK"}},
                   {"Edit Expression", {"set Formula 2 * offset", "press OK"}},
                   {"Expression", {ExpressionDialogs::shows("would depend on itself"), "press OK"}},
                   {"Edit Expression", {"set Formula 1[in]", "press OK"}}};
    ASSERT_EQ(EXP_create_single_exp(part, nullptr, NULL_TAG, "Where?", 2.5, &made), MT_OK);
    EXPECT_EQ(EXP_get_assignment(made), "offset=2.500000");
    EXPECT_EQ(EXP_edit_single_exp(part, nullptr, NULL_TAG, "Where?", made), MT_OK);
    EXPECT_EQ(EXP_print_expression_and_value(made), "offset=1[in]  25.4");
}

TEST_F(SingleExpression, AnUpdateListsThoseThatLoseTheirValue) {
    add(part, "ratio=1 / depth");
    // Without these functions registered, the failing update further down would have nothing to
    // write its list.
    EXP_register_fail_display_fns();
    {
        // With width at 0, depth is 0 as well and ratio divides by it. An update that is asked to
        // give no message leaves the list window empty, although the same expression fails.
        const UNDO_change trial("", UNDO_hidden);
        EXP_edit(width, "0");
        UPDATE_do_update_no_message();
    }
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre());
    EXPECT_EQ(edit(width, "0"), 0);
    EXPECT_THAT(LISTWIN_ask_lines(), ElementsAre("cart: ratio=1 / depth", "    Division by zero."));
}

// The first size misses its limit by 0.0000001 and passes; the second misses by 0.0001 and fails.
// The same tiny negative number passes in millimetres but fails in inches, where it is 25.4 times
// as long. The last case has no unit: 0.1 + 0.2 is slightly more than 0.3 in binary arithmetic.
TEST_F(SingleExpression, ACheckPassesAtItsLimitWhateverRoundingLeaves) {
    const TypeRef mm = QDS::Part::Unit::GetType("mm"), inch = QDS::Part::Unit::GetType("in");
    const struct {
        const char* formula;
        TypeRef unit;
        double least;
        JA_VALIDATION_result expected;
    } cases[] = {{"1.1999999", mm, 1.2, JA_VALIDATION_passed},  // a plate that was imported
                 {"1.1999", mm, 1.2, JA_VALIDATION_failed},
                 {"-0.0000005", mm, 0, JA_VALIDATION_passed},
                 {"-0.0000005", inch, 0, JA_VALIDATION_failed},
                 {"0.3", {}, 0.1 + 0.2, JA_VALIDATION_passed}};
    for (const auto& [formula, unit, least, expected] : cases) {
        EXP_generic* size =
            EXP_create(part, EXP_ask_next_ustring_name_of_exp(part), formula, EXP_generic::Number, unit);
        EXPECT_EQ(MQC_create_check(size, {.name = "Least", .least = least})->GetResult(), expected) << formula;
    }
}

TEST_F(SingleExpression, ChecksAreListedWithTheirHighestResult) {
    // Starting from failed shows that the call resets the result to passed when there is no check.
    JA_VALIDATION_result highest = JA_VALIDATION_failed;
    EXPECT_EQ(EXP_GetCheckList(width, &highest), "");
    EXPECT_EQ(highest, JA_VALIDATION_passed);
    MQC_create_check(width, {.name = "B", .most = 10});
    MQC_create_check(width, {.name = "a", .skipped = true});
    MQC_create_check(width, {.name = "C"});
    // Names are sorted without regard to case, so a comes before B.
    EXPECT_EQ(EXP_GetCheckList(width, &highest), "a,B,C");
    // B fails, as 80 is above its limit of 10, but a skipped check ranks higher than a failed one.
    EXPECT_EQ(highest, JA_VALIDATION_skipped);
    EXPECT_STREQ(EXP__decode_check_error_level(JA_VALIDATION_failed, 0), "requirement_failed");
    EXPECT_STREQ(EXP__decode_check_error_level(JA_VALIDATION_failed, 1), "requirement_out_of_date");

    int count = 0;
    QDS::VALIDATION** checks = nullptr;
    EXP__ask_validations_of_exp(width, &count, &checks);
    EXPECT_EQ(count, 3);
    // The variables still hold the answer for width, so the null pointer must have been written by
    // this call.
    EXP__ask_validations_of_exp(depth, &count, &checks);
    EXPECT_EQ(checks, nullptr);
}

// The table takes down 80 in millimetres. After the change to 3 inches, activating it restores the
// unit along with the formula; with the number alone, depth would not return to 40.
TEST_F(SingleExpression, ATableBringsBackTheUnit) {
    QDS::Expression::ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(QDS::Expression::ExpressionParameterTable::Create("Usual", {width}, &table), 0);
    ASSERT_EQ(EXP_generic_edit_exp_with_units(width, inch, "3"), 0);
    ASSERT_EQ(table->Activate(), 0);
    EXPECT_EQ(width->GetUnit(), mm);
    EXPECT_EQ(value(depth), "40");
}

// The table's lock lies over the user's and does not replace it. While the table is active the
// user can neither unlock the expression nor change its unit, even with the same right-hand side;
// once it is inactive the user's own lock shows again.
TEST_F(SingleExpression, ATablesLockHoldsWhateverTheUserHasLocked) {
    using OrvaneOpen::Expression;
    QDS::Expression::ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(QDS::Expression::ExpressionParameterTable::Create("Usual", {width}, &table), 0);
    ASSERT_EQ(Expression.SetFormulaLocked(width->tag(), true), 0);
    ASSERT_EQ(table->Activate(), 0);
    EXPECT_EQ(width->GetLock(), EXP_generic::locked_by_table);
    EXPECT_EQ(Expression.SetFormulaLocked(width->tag(), false), EXP_locked);
    std::string reason;
    EXPECT_EQ(Expression.EditWithUnits(width->tag(), QDS::Part::Unit::AskObject(inch)->tag(),
                                       EXP_GetRhsString(width).c_str(), &reason),
              EXP_locked);
    EXPECT_EQ(width->GetUnit(), mm);
    table->Deactivate();
    EXPECT_EQ(width->GetLock(), EXP_generic::locked_by_user);
}

TEST_F(SingleExpression, ATableFollowsTheNamesInItsFormulas) {
    QDS::Expression::ExpressionParameterTable* table = nullptr;
    ASSERT_EQ(QDS::Expression::ExpressionParameterTable::Create("Usual", {depth}, &table), 0);
    const std::string before = value(depth);
    // With depth set to 1, nothing in the part refers to width any longer. The rename has to reach
    // the formula kept in the table, or activating it would look for a name that is gone.
    ASSERT_TRUE(EXP_edit(depth, "1"));
    ASSERT_EQ(EXP_rename_exp(width, "breadth"), 0);
    EXPECT_EQ(table->Activate(), 0);
    EXPECT_EQ(value(depth), before);
    EXPECT_THAT(depth->GetFormula(), testing::HasSubstr("breadth"));
}

TEST_F(SingleExpression, OnlyAFurtherCheckIsWarnedOf) {
    MQC_create_check(width, {.name = "narrow"});
    // None of these pairs opens a message: depth has no check, a sum is not the name of an
    // expression, and the last two give width a second side that names width itself or is a plain
    // number.
    for (const auto& [first, second] :
         {std::pair("depth", ""), {"width + depth", ""}, {"width", "2 * width"}, {"width", "3"}})
        EXPECT_EQ(EXP__warn_about_other_checks(first, second), MT_OK);
    UI_script user{{"Existing Checks", {shows("narrow"), "press No", "press Yes"}}};
    // The answer to the message decides: No cancels, Yes goes on.
    EXPECT_EQ(EXP__warn_about_other_checks("width", ""), MT_CANCEL);
    EXPECT_EQ(EXP__warn_about_other_checks("width", "depth"), MT_OK);
}

}  // namespace
