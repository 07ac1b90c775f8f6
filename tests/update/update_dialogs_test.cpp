// The dialogs that interrupt an update: when they come, what they answer, and what the update makes of it.
#include "featurecore/delete_cm.h"
#include "modelstore/update_failure.h"
#include "qdutilsint/update/bui_update.h"
#include "qdutilsint/update/bui_util.h"
#include "scriptrec/modeling.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"
#include "viewkit/dss_hilt.h"
#include "viewkit/dss_update.h"
#include "viewkit/view.h"
#include "widgetry/windows/frame.h"

using namespace testing;
using OrvaneOpen::SessionModeling;

namespace {

const char title[] = "Edit During Update";

// Offers two ways to a dialog: ask calls a handler directly with made-up findings, while thicken
// makes a real update fail at the blend.
class UpdateDialog : public Bracket {
protected:
    int ask(int error, int warnings, int flags, UPDATE_failure_handler_t dialog = BUI_UPDATE__new_error_recovery_dlg) {
        return dialog(blend, error, nullptr, warnings, nullptr, flags);
    }
    // The handler has to be in place before the height changes, since the edit runs the update
    // that calls it.
    int thicken() {  // too much for the blend
        UPDATE_set_failure_handler(BUI_UPDATE__new_error_recovery_dlg);
        return set("height", "90");
    }
    // Names come in the order of the part's features, which the tests rely on when they compare
    // the list.
    std::vector<std::string> left_out() const {
        std::vector<std::string> names;
        for (const FEATURE_RECORD* feature : FREC_ask_features_of_part(part))
            if (feature->IsSuppressed()) names.push_back(feature->GetUserObjectName());
        return names;
    }
    // Returns a step, so the text is taken from the last dialog shown at the time the script gets
    // there.
    static UI_script::Step sees(Matcher<std::string> what) {
        return [what] { EXPECT_THAT(UI_show().back(), what); };
    }

    // The base class is built before this member, so the bracket already exists when the blend is
    // looked up.
    FEATURE_RECORD* const blend = TAG_ask<FEATURE_RECORD>(find("Edge Blend(6)"));
};

TEST_F(UpdateDialog, ThePreferencesSayWhetherTheUserIsAsked) {
    constexpr int asked = UPDATE_undo, unasked = 32768, abandon = 0x20000;
    // Each preference answers for its own kind of finding: an error alone does not ask under the
    // warning preference, nor a warning under the one for errors. Abandoning needs both an error
    // and the flag that offers it. Step mode asks even when nothing is wrong.
    const struct {
        bool on_error, on_warning, abandons, steps;
        int error, warnings, flags, answer;
    } cases[] = {
        {0, 0, 0, 0, 7, 1, 0, unasked},       {0, 1, 0, 0, 7, 0, 0, unasked}, {0, 1, 0, 0, 7, 1, 0, asked},
        {1, 0, 0, 0, 7, 0, 0, asked},         {1, 0, 0, 0, 0, 1, 0, unasked}, {1, 1, 0, 0, 0, 1, 0, asked},
        {0, 0, 1, 0, 7, 0, abandon, abandon}, {0, 0, 1, 0, 7, 0, 0, unasked}, {0, 0, 1, 0, 0, 1, abandon, unasked},
        {0, 0, 0, 1, 0, 0, 0, asked},
    };
    for (const auto& one : cases) {
        // The difference of the addresses is the number of the row, which a failure then reports.
        SCOPED_TRACE(&one - cases);
        // Set returns 0 on success. Every row sets all three preferences, so nothing is left over
        // from the row before.
        ASSERT_FALSE(SessionModeling.InterruptUpdateOnError.Set(one.on_error) ||
                     SessionModeling.InterruptUpdateOnWarning.Set(one.on_warning) ||
                     SessionModeling.AbandonOnError.Set(one.abandons));
        UPDATE_set_step_mode(one.steps);
        using Steps = std::vector<UI_script::Step>;
        const UI_script user{{title, one.answer == asked ? Steps{"press Undo"} : Steps()}};
        // Undo is offered in all rows, which gives the script a button to press where the user is
        // asked.
        EXPECT_EQ(ask(one.error, one.warnings, one.flags | UPDATE_undo), one.answer);
    }
    ASSERT_EQ(SessionModeling.InterruptUpdateOnError.Set(true), 0);
    // Errors would interrupt now, but not while this feature is being made current.
    CM_edit_state().being_made_current = blend->tag();
    EXPECT_EQ(ask(7, 0, UPDATE_undo), unasked);
}

TEST_F(UpdateDialog, WhatFailsInAnotherPartIsNamedWithThat) {
    EXPECT_EQ(UPDATE_name_failed(blend->tag()), "Edge Blend(6)");
    // With another part as the root, the feature's name alone no longer tells where it is.
    CONTEXT_set_root_part(PART_create("other", "", PART_metric));
    EXPECT_EQ(UPDATE_name_failed(blend->tag()), "Edge Blend(6) in bracket");
}

TEST_F(UpdateDialog, ItIsLeftOnlyByAnOptionUnlessTheChangeCanBeAbandoned) {
    // This tries to end the dialog as its window's close button would. The script goes on to press
    // Delete, so the dialog must still be there.
    const auto close = [] { mtEndEventLoop(MT_dialogs_in_reach()[0].get(), MT_CANCEL); };
    // One script serves the three calls below, and each takes its steps up to the button that
    // answers it.
    const UI_script user{{title,
                          {sees(Not(AnyOf(HasSubstr("<OK>"), HasSubstr("Delete Remaining")))), close, "press Delete",
                           "press Delete Remaining", "set Interrupt Update on Warning on", "press OK"}}};
    constexpr int offered = UPDATE_delete | UPDATE_delete_remaining | UPDATE_abandon;
    EXPECT_EQ(ask(7, 0, offered), 4096);
    // Delete Remaining was hidden in the first call although its flag was given. It is offered
    // once deletes do not propagate.
    PART_ask_cm_part(part).propagates_deletes = false;
    EXPECT_EQ(ask(7, 0, offered), 8192);
    // Now the change can be abandoned, so OK appears and gives that answer. The preference
    // switched on in the dialog beforehand has to be kept.
    ASSERT_EQ(SessionModeling.AbandonOnError.Set(true), 0);
    EXPECT_EQ(ask(7, 0, offered), 0x20000);
    EXPECT_TRUE(SessionModeling.InterruptUpdateOnWarning.IsOn());
    // With no options at all the handler raises an error, which ERROR_catch turns into a number.
    EXPECT_EQ(ERROR_catch("test", [&] { return ask(7, 0, 0); }), 670024);
}

// No script is there to answer, so the update has to end by itself instead of waiting.
TEST_F(UpdateDialog, WithNobodyThereTheUpdateFails) { EXPECT_EQ(thicken(), UPDATE_failed); }

TEST_F(UpdateDialog, TheFailureIsShownWhileTheDialogIsUpAndPauseAsksAgain) {
    *bui_Update_ask_edu_dialog_data() = {.wrap_enabled = true, .interface_mode = BUI_UPDATE_special_mode};
    // This has to run as a step, because the highlight and the special mode last only as long as
    // the dialog.
    const auto look = [&] { EXPECT_TRUE(DSS_HILT_is_highlighted(blend->tag()) && qdUIisInSpecial()); };
    // With Pause chosen, Suppress settles the failure but does not let the update run on: the
    // dialog comes back as paused and needs Continue.
    const UI_script user{{title,
                          {"press Show Failure Area", look, "set Post Recovery Update Status Pause", "press Suppress",
                           sees(HasSubstr("paused")), "press Continue"}}};
    EXPECT_EQ(thicken(), 0);
    EXPECT_THAT(left_out(), ElementsAre("Edge Blend(6)"));
    EXPECT_THAT(DSS_HILT_ask_highlighted(), IsEmpty());
}

TEST_F(UpdateDialog, PlaybackLeavesOutWhatComesLaterAndBringsItBack) {
    // This feature is left out by choice. Playback must not bring it back, and it is part of every
    // count below: 3 means that two others are left out by playback.
    TAG_ask<FEATURE_RECORD>(find("Point(8)"))->SetSuppressed(true);
    const auto left = [&](std::size_t count) { return [=, this] { EXPECT_EQ(left_out().size(), count); }; };
    // The script spans two updates. Undo ends the first, and the steps from the second Step Back
    // on belong to the update started below.
    const UI_script user{{title,
                          {"press Step Back", left(3), "press Go to Start", left(7), sees(Not(HasSubstr("Step Back"))),
                           "press Step", left(6), "press Undo", "press Step Back", "press Go to End",
                           sees(HasSubstr("cannot be blended")), "press Accept", "press Continue"}}};
    EXPECT_EQ(thicken(), UPDATE_failed);
    // Giving up in the middle of playback restores what it had left out, so only the point remains
    // suppressed.
    EXPECT_THAT(left_out(), ElementsAre("Point(8)"));
    EXPECT_EQ(UPDATE_do_update(), 0);
    // Going to the end meets the blend's failure again, and accepting that leaves the blend out.
    EXPECT_THAT(left_out(), ElementsAre("Edge Blend(6)", "Point(8)"));
}

TEST_F(UpdateDialog, TheBriefOneHasTheFirstThreeOptionsThatItKnows) {
    const UI_script user{{"Update",
                          {sees(AllOf(HasSubstr("Error"), Not(HasSubstr("Delete")))), "press Accept",
                           sees(HasSubstr("Warning")), "press Ignore"}}};
    // Four options are offered, but Delete is unknown to this dialog and takes no place. Accept is
    // therefore the third and can still be pressed.
    EXPECT_EQ(ask(7, 0, UPDATE_undo | UPDATE_delete | UPDATE_edit | UPDATE_accept, BUI_UPDATE__old_error_recovery_dlg),
              16384);
    // Step mode makes the dialog come for a mere warning. Ignore answers 0, which lets the update
    // go on.
    UPDATE_set_step_mode(true);
    EXPECT_EQ(ask(0, 1, UPDATE_edit, BUI_UPDATE__old_error_recovery_dlg), 0);
}

TEST_F(UpdateDialog, ARegenerationThatFailsIsReported) {
    EXPECT_EQ(BUI_UPDATE__protected_display_regeneration(), 0);
    // From here on each regeneration raises error 7. The call above shows that it succeeds without
    // this callback.
    CALLBACK_add_function(
        DSS_ask_regeneration_reason(), [](int, void*, void*) -> void* { ERROR_raise(7); }, nullptr);
    const UI_script user{{"Regenerate Display", {"press OK"}}};
    EXPECT_EQ(BUI_UPDATE__protected_display_regeneration(), 7);
}

TEST(UpdateSelection, AnswersTheRowOrWhatWasTyped) {
    const char* const choices[] = {"Face", "Edge"};
    // A chosen row wins over the typed text, so the first answer is Edge, number 1. In the second
    // call the typed Edge is enough. OK with neither and Cancel both give -1.
    const UI_script user{{"Update Selection",
                          {"set filter Face", "set Object Selection Edge", "press OK", "set filter Edge", "press OK",
                           "press OK", "set Object Selection Face", "press Cancel"}}};
    for (const int answer : {1, 1, -1, -1}) EXPECT_EQ(BUI_UPDATE__selection_dialog(choices, 2), answer);
    // The script has no steps left, so an empty list has to be answered without anyone pressing a
    // button.
    EXPECT_EQ(BUI_UPDATE__selection_dialog(choices, 0), -1);
}

TEST_F(UpdateDialog, ShowingFitsTheViewOnlyWhereThatIsWanted) {
    // The wish to fit is off at first, so nothing may reach the journal; the second call differs
    // only in that setting.
    BUI_DoFitOnShowOrHide();
    EXPECT_THAT(JAM_ask_journal(), IsEmpty());
    DISPLAY_SetDoFitAfterHideOrShow(true);
    BUI_DoFitOnShowOrHide();
    EXPECT_THAT(JAM_ask_journal(), ElementsAre(StartsWith("OrvaneOpen.View.Fit")));
}

TEST_F(UpdateDialog, APickSelectsTheRowOfItsView) {
    bui_View_row_s rows[] = {{ES_find_existing_view(part, "Top"), "Top", 1}, {DSS_VIEW_ask_work_view(), "Work"}, {}};
    bui_View_list_s list{rows, 0, 2, true};
    QDUI_selection_s selection;
    // The pick is made in the work view, which is the second row, so row 1 is the expected result.
    selection.gesture.vseq = DSS_VIEW_ask_work_vseq();
    QDUI_DIALOG_PICK_CB_s pick{SEL_pick_reason, &selection};
    int row = 0;
    const UI_script user{
        {"Views",
         {[&] { EXPECT_EQ(bui_View_SelectViewInList(MT_dialogs_in_reach()[0].get(), &list, &pick), 1); }, "press OK"}}};
    // The call returns after the script has pressed OK, and the pick happens inside it. That is
    // how row, which starts at 0, can come back as 1.
    mtDialogExtended("", "Views",
                     {{MT_LIST, "View", &row, MT_rows{"Top", "Work"}},
                      {MT_NAV_BUTTONS, "", MT_attribute(MT_SENSITIVE, 0, 0, 0, 1)}});
    EXPECT_EQ(row, 1);
    EXPECT_TRUE(!rows[0].selected && rows[1].selected && rows[1].vseq == selection.gesture.vseq);

    // With several rows allowed, a pick adds its view to the selection instead of replacing it.
    // Top is chosen by hand and Work by the pick, which gives rows 0 and 1, and the function
    // returns 0 instead of 1.
    list.single = false;
    const auto add_by_pick = [&] {
        DLG_cb_data_s* dialog = MT_dialogs_in_reach()[0].get();
        EXPECT_EQ(bui_View_SelectViewInList(dialog, &list, &pick), 0);
        EXPECT_THAT(mtQueryList(dialog, 0), ElementsAre(0, 1));
    };
    const UI_script again{{"Views", {"set View Top", add_by_pick, "press OK"}}};
    mtDialogExtended("", "Views", {{MT_MULTIPLE_LIST, "View", &row, MT_rows{"Top", "Work"}}});
}

}  // namespace
