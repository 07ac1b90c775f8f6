/*
 * Drags the height of a plate with the arrow in its Edit Parameters dialog and checks the
 * expression, the body and the undo marks afterwards. A script is set up first; edit_parameters
 * then opens the dialog, and the steps play inside that call, with lambdas among them to look at
 * the state halfway. The height starts at 12, and the arrow stands on the top of the plate, so its
 * Z equals the height. Cancel has to bring back the old state, while OK leaves one change to undo
 * if anything is different.
 */
#include "application/dlog_comp/edit_parameters.h"
#include "modelaid/px.h"
#include "modelstore/exp_text.h"
#include "occtree/occ.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "tests/handles/handles.h"
#include "undoledger/undo.h"

using namespace testing;

namespace {
class HeightArrow : public Handles {
protected:
    HeightArrow() { DLOG_register_ui_component(); }
    // Runs after each test of this fixture, so an arrow or a dialog left over by an error, a
    // closed part or a Cancel fails that test.
    ~HeightArrow() override {
        EXPECT_THAT(DISP_OBJ_ask_objects(), IsEmpty());
        EXPECT_THAT(MT_dialogs_in_reach(), IsEmpty());
    }
    Point3 arrow() const { return DISP_OBJ_ask_location_for_handle(DISP_OBJ_ask_handles().at(0), view()); }
    FEATURE_RECORD* const plate = TAG_ask<FEATURE_RECORD>(find("Extrude(3)"));
};
}  // namespace

TEST_F(HeightArrow, StandsOnTheComponentInAnAssemblyOfAnotherUnit) {
    const tag_t assembly = PART_create("rack", "", PART_english);
    ASSERT_EQ(OCC_add_instance(assembly, part, {{10, 0, 0}}, "B"), 0);
    CONTEXT_set_root_part(assembly);
    CONTEXT_set_work_part(part);
    look(from_the_front);
    // The part is in millimetres and the assembly in inches: a height of 25.4 puts the arrow at Z
    // 1, and dragging it by 0.5 adds 12.7, which makes 38.1.
    UI_script user{{"Edit Parameters",
                    {"set height 25.4", [&] { EXPECT_THAT(arrow(), IsAt(10 + 40 / 25.4, 20 / 25.4, 1)); },
                     "drag arrow 1 by 0.5", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_NEAR(value("height"), 38.1, 1e-9);
}

TEST_F(HeightArrow, TakesTheBodyAlongUntilCancel) {
    look(from_the_front);
    auto* height = EXP_generic_ask_exp_of_var(part, "height");
    // The remark after the slashes has to survive the drag and the new value; it is looked for
    // after OK.
    ASSERT_TRUE(EXP_edit(height, "12 // of the rim"));
    const tag_t top = find("Extrude(3) top");
    const auto expect_top_at = [=](double height) {
        // Returns a step to be played later, when the body has followed the move before it.
        return [=] { EXPECT_NEAR(PX_ask_point_on(top).z, height, 1e-9); };
    };
    // Played twice: Cancel must put the height back to 12, from which the second round starts. The
    // move to -5 is not taken, so the top stays at 30, and 1 with the unit set to inches becomes
    // 25.4.
    const auto play = [&](const char* end) {
        UI_script user{{"Edit Parameters",
                        {"hold arrow 1", "move to 0,0,30", expect_top_at(30), "move to 0,0,-5", expect_top_at(30),
                         "move to 0,0,18", expect_top_at(18), "release", "set height 1", "set height Unit in",
                         expect_top_at(25.4), end}}};
        edit_parameters(plate);
    };
    play("press Cancel");
    expect_top_at(12)();
    EXPECT_EQ(value("height"), 12);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
    play("press OK");
    expect_top_at(25.4)();
    EXPECT_EQ(QDS::ExpJq::ExtractComment(height), "of the rim");
    UNDO_undo_latest();
    expect_top_at(12)();
}

TEST_F(HeightArrow, LeavesNothingToUndoWhereItIsBackInItsPlace) {
    look(from_the_front);
    UI_script user{{"Edit Parameters", {"drag arrow 1 by 15", "drag arrow 1 by -15", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);

    const auto make_expression = [&] { EXP_create(part, "made_meanwhile", "1"); };
    // The height is back at 12 here too, but the expression made between the drags is a change, so
    // the mark must stay for undo to remove it.
    UI_script again{{"Edit Parameters", {"drag arrow 1 by 15", make_expression, "drag arrow 1 by -15", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_EQ(value("made_meanwhile"), 1);
    EXPECT_EQ(UNDO_undo_latest(), "Edit Parameters");
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "made_meanwhile"), nullptr);
}

TEST_F(HeightArrow, GoesWithAFormulaUntilThatIsMadeConstant) {
    look(from_the_front);
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "height"), "width / 4"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    // Wraps a step that the dialog must refuse, so that the script can go on after the exception.
    const auto refuses = [](const char* step) { return [=] { EXPECT_THROW(UI_do(step), UI_refused) << step; }; };
    // The formula gives 20. Arrow and field refuse to move until it is made constant; then 20 + 5
    // = 25.
    UI_script user{{"Edit Parameters",
                    {refuses("drag arrow 1 by 5"), refuses("set Distance 5"), "popup height Make Constant",
                     "drag arrow 1 by 5", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_EQ(value("height"), 25);
}

TEST_F(HeightArrow, KeepsTheNumberWhereItIsOnlyHeld) {
    look(from_the_front);
    // A number with more digits than a drag would keep, so that any rewriting at the release shows
    // in the formula.
    ASSERT_TRUE(EXP_edit(EXP_generic_ask_exp_of_var(part, "height"), "11.42857142857"));
    ASSERT_EQ(UPDATE_do_update(), 0);
    UI_script user{{"Edit Parameters", {"hold arrow 1", "release", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_EQ(EXP_generic_ask_exp_of_var(part, "height")->GetFormula(), "11.42857142857");
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
}

TEST_F(HeightArrow, GoesWithAnErrorInTheMiddleOfADrag) {
    look(from_the_front);
    // The error leaves through edit_parameters while the arrow is still held, and the height of 30
    // must not remain.
    UI_script user{{"Edit Parameters", {"hold arrow 1", "move to 0,0,30", [] { ERROR_raise(1); }}}};
    EXPECT_THROW(edit_parameters(plate), QDS::Error::Exception);
    EXPECT_EQ(value("height"), 12);
}

TEST_F(HeightArrow, GoesWithItsPartInTheMiddleOfADrag) {
    look(from_the_front);
    // Closing the part takes the handle away at once, though the dialog is still open, and the
    // call then returns false.
    UI_script user{{"Edit Parameters",
                    {"hold arrow 1", "move to 0,0,30", [&] { PART_close(part); },
                     [] { EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty()); }, "press Cancel"}}};
    EXPECT_FALSE(edit_parameters(plate));
}

TEST_F(HeightArrow, OutlastsTheUndoOfARefusedChange) {
    look(from_the_front);
    // One call goes through three dialogs. The drag leads to 12 - 20 = -8, which is refused at OK;
    // the second dialog shows no arrow. The third has it at -8 again, and 28 more gives 20. A
    // single undo then returns to 12.
    UI_script user{
        {"Edit Parameters", {"drag arrow 1 by -20", "press OK"}},
        {"Edit Parameters", {[] { EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty()); }, "press OK"}},
        {"Edit Parameters", {[&] { EXPECT_THAT(arrow(), IsAt(40, 20, -8)); }, "drag arrow 1 by 28", "press OK"}}};
    EXPECT_TRUE(edit_parameters(plate));
    EXPECT_EQ(value("height"), 20);
    UNDO_undo_latest();
    EXPECT_EQ(value("height"), 12);
}

TEST_F(HeightArrow, StaysWhereTheFormulaDependsOnTheHeight) {
    look(from_the_front);
    // The drag by 1 has put the arrow at 13, and neither formula may move it from there, though
    // the field keeps showing what was typed.
    const auto expect_to_stay = [&] { EXPECT_THAT(arrow(), IsAt(40, 20, 13)); };
    UI_script user{
        {"Edit Parameters",
         {"drag arrow 1 by 1", "set height height + 1", expect_to_stay, "set height hole_depth + 1", expect_to_stay,
          [] { EXPECT_THAT(UI_show(), Contains(HasSubstr("Distance: hole_depth + 1"))); }, "press Cancel"}}};
    edit_parameters(plate);
}

TEST_F(HeightArrow, IsNotOfferedForALockedHeight) {
    // The lock takes away the arrow, not the dialog, which still opens.
    EXP_generic_ask_exp_of_var(part, "height")->SetLock(QDS::EXP_generic::locked_by_user);
    UI_script user{{"Edit Parameters", {[] { EXPECT_THAT(DISP_OBJ_ask_handles(), IsEmpty()); }, "press Cancel"}}};
    edit_parameters(plate);
}
