// The dialogs for references to other parts.
#include "qdutilsint/expressions/exp_links.h"

#include "modelaid/prod_int.h"
#include "modelaid/prod_int_driven.h"
#include "occtree/occ.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "qdutilsint/expressions/exp_used_by.h"
#include "tests/expressions/exp_dialogs.h"
#include "toolshelf/listwin.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Plays the dialogs that create, redirect, delete and load references from the work part to
// expressions of other parts, and checks the formulas, values and undo marks they leave. A
// UI_script lists the expected dialogs with their answers before the call under test, which then
// runs through them. Input and result share one data record: a formula or name set beforehand
// steers the call, and the text to insert comes back in cur_formula. Successive calls continue the
// same script, so the order of calls and acts must agree.
constexpr char chooser[] = "Select Part", single[] = "Create Single Interpart Expression",
               multiple[] = "Edit Multiple Interpart Expressions", opener[] = "Open Referenced Parts";

// Wheel is a component of the work part from the start, while spare stays outside the assembly
// until a test adds it. Members are initialised before the constructor body, so wheel exists when
// it is added there.
struct ExpressionLinks : ExpressionDialogs {
    ExpressionLinks() {
        EXPECT_EQ(OCC_add_instance(part, wheel, {}), 0);
        EXP__init_exp_data_for_interpart_link(&data);
    }
    int link() { return EXP__create_single_interpart_expression(wheel, &data); }
    // Reads the state while the dialog is open, so it must be a step of the script and not a check
    // after the call.
    static UI_script::Step can_change(int item, bool expected) {
        return [=] { EXPECT_EQ(MT_dialogs_in_reach().at(0)->item(item).sensitive, expected); };
    }
    // Positions of the two toggles among the items of the single-expression dialog; item 0 is the
    // list of expressions.
    enum { convert_toggle = 1, override_toggle = 2 };

    // Wheel counts in inches, spare in the same unit as the work part. Conversion is therefore
    // needed for wheel only.
    const tag_t wheel = create_part("wheel", PART_english), spare = create_part("spare");
    // One expression with a unit and one plain number, since only the plain number can be
    // converted.
    EXP_generic *diameter = add(wheel, "diameter=10", inch), *gap = add(wheel, "gap=2");
    edit_exp_data_s data;
};

TEST_F(ExpressionLinks, APartWithoutExpressionsLeadsBackToTheChoice) {
    // Spare has no expressions yet, so choosing it brings a message and then the chooser again.
    UI_script user{{chooser, {"set Part Name spare", "press OK"}},
                   {"Reference Interpart Expression", {"press OK"}},
                   {chooser, {"set Part Name wheel", "press OK"}},
                   {single, {"set Expressions diameter=10", can_change(convert_toggle, false), "press OK"}}};
    EXPECT_EQ(EXP__create_link(&data), MT_OK);
    EXPECT_EQ(data.cur_formula, "p0");
    // The new expression keeps the inches of its source, so it shows 10 and not 254.
    EXPECT_EQ(EXP_print_expression_and_value(find(part, "p0")), "p0=\"wheel\"::diameter  10");
    // The work part itself must not be offered as the target of a reference.
    EXPECT_FALSE(EXP__interpart_part_filter(part));
}

TEST_F(ExpressionLinks, APlainNumberIsConverted) {
    // Without this option the reference goes straight into the formula text, and no expression
    // such as p0 is made for it.
    EXP_interpart_options().as_expressions = false;
    UI_script user{{single, {"set Expressions gap=2", can_change(convert_toggle, true), "press OK"}}};
    EXPECT_EQ(link(), MT_OK);
    // The bare 2 counts as inches in wheel, so the text is wrapped to keep its size in the
    // millimetres of the work part.
    EXPECT_EQ(data.cur_formula, "inch(\"wheel\"::gap)");
    EXPECT_THAT(EXP_ask_sorted_exps(part), IsEmpty());
}

TEST_F(ExpressionLinks, NothingIsConvertedBetweenEqualUnits) {
    EXP_interpart_options().as_expressions = false;
    add(spare, "size=1");
    UI_script user{{single, {"set Expressions size=1", can_change(convert_toggle, false), "press OK"}}};
    EXPECT_EQ(EXP__create_single_interpart_expression(spare, &data), MT_OK);
    EXPECT_EQ(data.cur_formula, "\"spare\"::size");
}

TEST_F(ExpressionLinks, AReferenceThatDoesNotFitLeavesNothing) {
    // The formula is already so long that no reference fits behind it.
    data.cur_formula = std::string(1023, '1');
    UI_script user{{single, {"set Expressions diameter=10", "press OK"}},
                   {"Expressions", {shows("too long"), "press OK"}}};
    EXPECT_EQ(link(), MT_BACK);
    // The failed attempt must leave neither an expression nor an undo mark.
    EXPECT_THAT(EXP_ask_sorted_exps(part), IsEmpty());
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(ExpressionLinks, TheEditedOneIsReplacedUnderItsName) {
    EXP_generic* old = nullptr;
    ASSERT_EQ(EXP_create_interpart_exp(part, gap, &old), 0);
    const EXP_generic* user_of_it = add(part, "twice=2 * p0");
    // Naming p0 as the expression being edited turns the call into a replacement, for which the
    // override toggle is disabled.
    data.interpart_name = data.orig_name = "p0";
    UI_script user{{single, {can_change(override_toggle, false), "set Expressions diameter=10", "press OK"}}};
    EXPECT_EQ(link(), MT_OK);
    // There is nothing to insert, because p0 itself was changed.
    EXPECT_EQ(data.cur_formula, "");
    // 10 inches are 254 mm, and twice that is 508; the user of p0 follows the new source.
    EXPECT_EQ(EXP_print_expression_and_value(user_of_it), "twice=2 * p0  508");
    EXPECT_EQ(EXP_ask_sorted_exps(part).size(), 2u);
}

TEST_F(ExpressionLinks, OverridesAreMadeOrRefused) {
    add(spare, "size=1");
    add(wheel, "linked=spare::size");
    gap->SetOverrideLock(EXP_generic::no_override_by_user);
    // The toggle is pressed only in the first act and stays on for the next two rounds. Two
    // refusals come first: linked is itself a reference to spare, and gap is barred from
    // overriding.
    UI_script user{
        {single, {"press Override Expression in Component Part", "set Expressions linked=spare::size", "press OK"}},
        {"Expressions", {shows("Cannot override interpart expression"), "press OK"}},
        {single, {"set Expressions gap=2", "press OK"}},
        {"Expressions", {says({"The expression cannot be overridden.", "gap"}), "press OK"}},
        {single, {"set Expressions diameter=10", "press OK"}}};
    EXPECT_EQ(link(), MT_BACK);
    EXPECT_EQ(link(), MT_BACK);
    EXPECT_EQ(link(), MT_OK);
    EXPECT_EQ(data.link_object, diameter);
    // Only the override from the third round exists, so the refused rounds left nothing.
    EXPECT_THAT(EXP_ask_sorted_exps(part), ElementsAre(find(part, data.cur_formula)));
    // An override drives its source, whose own formula is therefore locked.
    EXPECT_TRUE(EXP_is_rhs_locked(diameter));
}

TEST_F(ExpressionLinks, AnOverrideIsUsedByWhatItSets) {
    EXP_generic* made = nullptr;
    ASSERT_EQ(EXP_create_override(part, gap, &made), 0);
    EXP__used_by_callback(made, part);
    // The override counts as used by the expression it sets, here gap in wheel.
    EXPECT_THAT(LISTWIN_ask_lines(), testing::Contains("gap=2"));
    UI_script user{{"Expression Used by", {"press OK"}}};
    EXP__used_by_callback(gap, wheel);
}

TEST_F(ExpressionLinks, AProductInterfaceLimitsTheChoiceAndGivesTheName) {
    EXP_generic* output = add(wheel, "output=diameter", inch);
    // Publishes diameter as rim and lets it drive output. With the rule below, only the published
    // expression may be chosen, although wheel has three.
    PROD_INT_drives().push_back({PROD_INT_add(diameter->tag(), "rim"), diameter->tag(), output->tag(), true});
    PROD_INT_set_rule(wheel, PROD_INT_not_allowed);
    const auto only_one = [] { EXPECT_THAT(MT_dialogs_in_reach().at(0)->item(0).rows, ElementsAre("diameter=10")); };
    UI_script user{{single, {only_one, "set Expressions diameter=10", "press OK"}}};
    EXPECT_EQ(link(), MT_OK);
    EXPECT_EQ(data.cur_formula, "rim");
    // The reference takes its name from the interface but reads output, the driven expression,
    // instead of diameter.
    EXPECT_EQ(find(part, "rim")->GetFormula(), "\"wheel\"::output");
}

TEST_F(ExpressionLinks, ReferencesAreRedirectedOrRefusedWithTheReason) {
    const EXP_generic* height = add(part, "height=wheel::diameter", mm);
    // Both rounds aim at spare, which has no diameter yet, so each ends in a complaint and height
    // stays at 254. They differ only in how the part is chosen: by name, then by its occurrence.
    for (const bool in_occurrences : {false, true}) {
        const auto old_is_not_offered = [&] { EXPECT_FALSE(EXP__interpart_part_filter(wheel)); };
        UI_script user{
            {multiple, {"set Parts wheel", "press Change Referenced Part"}},
            {chooser, {old_is_not_offered, in_occurrences ? "select SPARE" : "set Part Name spare", "press OK"}},
            {"Change Multiple Interpart References", {shows("Part: spare"), "press OK"}}};
        EXP_interpart_options().in_occurrences = in_occurrences;
        // Only the second round needs an occurrence to select, so spare joins the assembly just
        // for that one.
        ASSERT_EQ(in_occurrences ? OCC_add_instance(part, spare, {}) : 0, 0);
        EXPECT_TRUE(EXP__edit_link_for_expnav(&data));
        EXPECT_EQ(value(height), "254");
    }
    EXP_interpart_options().in_occurrences = false;
    // Now spare has an expression of the same name, so the redirection succeeds without a message.
    add(spare, "diameter=100");
    UI_script user{{multiple, {"set Parts wheel", "press Change Referenced Part"}},
                   {chooser, {"set Part Name spare", "press OK"}}};
    EXPECT_TRUE(EXP__edit_link_for_expnav(&data));
    EXPECT_EQ(value(height), "100");
    // One undo brings the old reference back.
    EXPECT_EQ(UNDO_undo_latest(), "Expression");
    EXPECT_EQ(value(height), "254");
}

TEST_F(ExpressionLinks, BackLeadsFromTheNewPartToTheListAndCancelOut) {
    add(part, "height=wheel::diameter", mm);
    // Back returns to the list of references, whereas Cancel in the chooser ends the whole
    // command, hence the false result.
    UI_script user{{multiple, {"set Parts wheel", "press Change Referenced Part"}},
                   {chooser, {"press Back"}},
                   {multiple, {"set Parts wheel", "press Change Referenced Part"}},
                   {chooser, {"press Cancel"}}};
    EXPECT_FALSE(EXP__edit_link_for_expnav(&data));
}

TEST_F(ExpressionLinks, ReferencesAreDeletedByPartOrAll) {
    add(spare, "size=1");
    const EXP_generic* sum = add(part, "sum=wheel::gap + spare::size");
    // One act serves all three calls: the first takes Cancel, the second deletes the references to
    // wheel, and the third deletes the rest.
    UI_script user{
        {multiple, {"press Cancel", "set Parts wheel", "press Delete Reference", "press Delete All References"}}};
    EXPECT_FALSE(EXP__edit_link_for_expnav(&data));
    EXPECT_TRUE(EXP__edit_link_for_expnav(&data));
    // A deleted reference is replaced by its present value in parentheses, so the formula still
    // works in its surroundings.
    EXPECT_EQ(sum->GetFormula(), "(2) + spare::size");
    EXPECT_TRUE(EXP__edit_link_for_expnav(&data));
    EXPECT_EQ(sum->GetFormula(), "(2) + (1)");
}

TEST_F(ExpressionLinks, ClosedPartsAreOpenedAndFollowed) {
    add(spare, "size=1");
    const EXP_generic* sum = add(part, "sum=wheel::gap + spare::size");
    // Changed before saving, so the sum can only reach 5 + 1 = 6 if wheel is really loaded again
    // and followed.
    EXP_edit(gap, "5");
    save_and_close(wheel);
    PART_close(spare);  // which was never saved
    // The first call loads wheel and ends with OK. The second goes on with the last step of the
    // same act and tries spare, which has no file, so "Load Status" reports it.
    UI_script user{
        {opener, {"set Parts All Referenced", "set Names wheel", "press OK", "press Load All Parts in List"}},
        {"Load Status", {shows("spare.prt"), "press OK"}}};
    EXP__open_linked_for_expnav(&data);
    EXPECT_EQ(value(sum), "6");
    EXP__open_linked_for_expnav(&data);
}

TEST_F(ExpressionLinks, ApplyOpensTheSelectedPartsAndListsTheRest) {
    add(spare, "size=1");
    add(part, "sum=wheel::gap + spare::size");
    save_and_close(wheel);
    save_and_close(spare);
    // Checked after Apply and before Cancel: the dialog stays open, and the opened part has left
    // the list of names.
    const auto one_is_left = [] { EXPECT_THAT(MT_dialogs_in_reach().at(0)->item(1).rows, ElementsAre("wheel")); };
    UI_script user{
        {opener, {"set Parts All Referenced", "set Names spare", "press Apply", one_is_left, "press Cancel"}}};
    EXP__open_linked_for_expnav(&data);
    // Cancel does not close again what Apply has opened.
    EXPECT_NE(EXP_ask_part_of_name("spare"), NULL_TAG);
    EXPECT_EQ(EXP_ask_part_of_name("wheel"), NULL_TAG);
}

}  // namespace
