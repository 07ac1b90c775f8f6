// The small services of the expression dialogs.
#include "qdutilsint/expressions/exp_dlog_ui.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "scriptrec/jam.h"
#include "tests/expressions/exp_dialogs.h"
#include "tests/support/automation.h"
#include "tests/support/checks.h"
#include "widgetry/session/editf.h"

namespace {

using ExpressionServices = ExpressionDialogs;

// Each formula goes into an expression of its own under a free name, so the cases do not collide.
// A leading minus and a trailing comment still leave a constant, as in -1.5e-3 // small, while a
// leading plus or arithmetic between two numbers makes a formula.
TEST_F(ExpressionServices, ConstantsAreToldFromFormulas) {
    add(part, "a=1");
    const struct {
        const char* formula;
        EXP_generic::Type type;
        int method;
    } cases[] = {{"-1.5e-3 // small", EXP_generic::Number, EXP_edit_as_constant},
                 {R"("a + \"b")", EXP_generic::String, EXP_edit_as_constant},
                 {"+1", EXP_generic::Number, EXP_edit_as_formula},
                 {"1-2", EXP_generic::Number, EXP_edit_as_formula},
                 {"a", EXP_generic::Number, EXP_edit_as_formula}};
    for (const auto& [formula, type, method] : cases)
        EXPECT_EQ(
            EXP__find_best_edit_method(add(part, EXP_ask_next_ustring_name_of_exp(part) + "=" + formula, {}, type)),
            method)
            << formula;
}

// The two slashes inside the quotes belong to the string, so the split looks past them to the
// later pair. The comment arrives without its slashes and blanks and replaces the old text.
TEST_F(ExpressionServices, TextsAreSplitAndCutWhole) {
    QDS::UString name, formula, comment = "old";
    EXP__split_assignment(R"(link="a // b"  // why)", &name, &formula, &comment);
    EXPECT_EQ((std::vector{name, formula, comment}), (std::vector<QDS::UString>{"link", R"("a // b")", "why"}));
    char buffer[8];
    // The size counts the terminator. In UTF-8 the text takes 1 + 2 + 2 bytes, so with four usable
    // bytes the last letter does not fit and is dropped whole: 3 bytes are written, not 4.
    EXPECT_EQ(EXP__utf8_buffer("aäö", buffer, 5), 3);
    EXPECT_STREQ(buffer, "aä");
    // A size of 1 has room for the terminator alone, hence a length of 0.
    EXPECT_EQ(EXP__utf8_buffer("a", buffer, 1), 0);
    EXPECT_EQ(EXP__utf8_buffer("123456789", buffer, 8), 7);
    EXPECT_EQ(take_assertions().size(), 1u);
}

TEST_F(ExpressionServices, TheUpdateUsesThePendingMarkAndForgetsItOnFailure) {
    EXP_generic* size = add(part, "size=1");
    edit_exp_data_s data;
    const auto calls = [&](bool own_mark) {
        // Clearing first makes the count cover this one update; a mark set before the call is not
        // counted.
        JAM_ask_journal().clear();
        EXPECT_EQ(EXP__update_expression_data(&data, own_mark), 0);
        return JAM_ask_journal().size();
    };
    EXPECT_EQ(calls(false), 3u);  // between setting and deleting a mark
    EXP__ensure_record_exp_mark(&data);
    // With a mark already pending, the update itself is the one call left. Asking for an own mark
    // brings back the two calls around it, pending mark or not.
    EXPECT_EQ(calls(false), 1u);
    EXPECT_EQ(calls(true), 3u);

    // The edit comes after the pending mark, so the failed update takes the formula from 2 back to
    // 1, and the record no longer claims to have a mark.
    EXPECT_EQ(edit(size, "2"), 0);
    JAM_fail_next("OrvaneOpen.Update.DoUpdate", UPDATE_failed);
    EXPECT_EQ(EXP__update_expression_data(&data, false), UPDATE_failed);
    EXPECT_FALSE(data.undo_mark_set);
    EXPECT_EQ(size->GetFormula(), "1");

    // In these modes the function reports success without a journalled call, even when an own mark
    // is asked for.
    for (const auto mode : {EXP_mode_parameter, EXP_mode_create, EXP_mode_choose}) {
        data.mode = mode;
        EXPECT_EQ(calls(true), 0u);
    }
    data.mode = EXP_mode_named_parameter;
    // A delayed update also returns 0 and journals nothing, but it leaves a note that the update
    // is still owed.
    EDITF_delay().delayed = true;
    EXPECT_EQ(calls(true), 0u);
    EXPECT_TRUE(EDITF_delay().update_pending);
}

TEST_F(ExpressionServices, ExpressionsArePickedForAProductInterface) {
    const char* const title = "Pick Expressions for Product Interface";
    const UI_script user{{title, {says({"The work part does not contain any expressions."}), "press OK"}},
                         {title, {says({"All expressions are already in the Product Interface."}), "press OK"}},
                         {"Expression List", {shows("List: b=2 | c=3"), "set List c=3", "press OK"}}};
    QDS::OM::Set present, chosen;
    EXPECT_EQ(EXP__get_multi_exp_dialog(part, &present, &chosen), MT_BACK);
    // The only expression is already present, so there is nothing to offer and the answer is
    // MT_BACK, as it was for the empty part.
    chosen = present = {add(part, "a=1")->tag()};
    EXPECT_EQ(EXP__get_multi_exp_dialog(part, &present, &chosen), MT_BACK);
    add(part, "b=2");
    const tag_t wanted = add(part, "c=3")->tag();
    EXPECT_EQ(EXP__get_multi_exp_dialog(part, &present, &chosen), MT_OK);
    // The choice replaces what the set held on entry: it came in with a and leaves with c alone.
    EXPECT_EQ(chosen, QDS::OM::Set{wanted});
}

}  // namespace
