// The Part Navigator, off the road of its recorded session.
#include "application/nav/part_navigator.h"

#include "corebase/cfi.h"
#include "corebase/heap.h"
#include "modelstore/duc.h"
#include "modelstore/history_free.h"
#include "modelstore/part_file.h"
#include "modelstore/solid.h"
#include "tests/nav/navigator_fixture.h"
#include "tests/support/automation.h"
#include "tests/support/bracket.h"
#include "tests/support/script.h"

using namespace navigator_test;
using testing::Contains;
using testing::Not;

namespace {

// Fixture that opens the navigator on the part that Bracket supplies. Tests act through UI_do as
// the user would, or change the model directly, and then compare rows(). In those texts a leading
// space marks a row inside a group and a trailing star a selected one.
class PartNavigator : public Bracket {
protected:
    // Runs before the destructor of Bracket, so the navigator closes first. Some tests have closed
    // it themselves by then, so closing twice must do no harm.
    ~PartNavigator() override { close_part_navigator(); }
    // Asks for the view anew at every call, since it changes with the work part. Not to be called
    // after the part is closed, when there is no active view.
    TL_tree_list* tree() const { return navigator->GetActiveView()->GetTreeList(); }
    Texts rows() const { return rows_of(tree()); }
    Navigator* navigator = open_part_navigator();
};

TEST_F(PartNavigator, LeavesFeaturesAloneInHistoryFreeMode) {
    PART_set_history_free(part, true);
    // The answer is set up before the command that brings up the message: it checks the text and
    // then presses OK.
    const UI_script user{
        {"Message", {[] { EXPECT_THAT(UI_show().back(), testing::HasSubstr("History-Free Mode")); }, "press OK"}}};
    UI_do("popup Hole(4) Suppress");
    EXPECT_FALSE(TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->IsSuppressed());
}

TEST_F(PartNavigator, WhatIsSuppressedAlongWithAnotherComesBackWithIt) {
    const auto is_out = [&](const char* name) { return TAG_ask<FEATURE_RECORD>(find(name))->IsSuppressed(); };
    UI_do("select Extrude(3) and Hole(4)");
    UI_do("popup Extrude(3) Suppress");
    EXPECT_TRUE(is_out("Hole(4)"));
    // With both rows still selected, the next command would not be about the hole alone.
    UI_do("unselect");
    const UI_script user{{"Message", {"press OK"}}};  // it can't come back alone, and the user is told
    UI_do("popup Hole(4) Unsuppress");
    // Hole(4) was suppressed together with Extrude(3), so this one command has to bring back both.
    UI_do("popup Extrude(3) Unsuppress");
    EXPECT_FALSE(is_out("Extrude(3)"));
    EXPECT_FALSE(is_out("Hole(4)"));
}

TEST_F(PartNavigator, NewFeaturesGoThroughFilterAndGroupsAndTheLastTakesItsFolder) {
    UI_do("popup Name Hide Datums");
    UI_do("popup Name Group by Type");
    const Texts before = rows();
    FREC_create(part, "Datum Axis", "Axis");
    const tag_t note = FREC_create(part, "Note", "Remark")->tag();
    UPDATE_do_update();
    // The two new rows are the note and the folder made for its type. The axis adds none, because
    // the filter hides datums.
    EXPECT_EQ(rows().size(), before.size() + 2);
    EXPECT_EQ(rows().back(), " Remark");
    // The note was alone in its folder, so both rows must go.
    UPDATE_log_entity_to_delete(note);
    UPDATE_do_update();
    EXPECT_EQ(rows(), before);
}

TEST_F(PartNavigator, SaysWhatWaitsForADelayedUpdate) {
    const auto late = [] {
        return std::ranges::count_if(UI_show(), [](auto& row) { return row.find("| Out of Date") != row.npos; });
    };
    DUC_delay_model(part, true);
    // Set after the delay is switched on, so undo takes back the edit and leaves the delay in
    // force.
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    EXP_edit(EXP_generic_ask_exp_of_var(part, "hole_diameter"), "9");
    UPDATE_do_update();
    EXPECT_EQ(late(), 1);
    UNDO_undo_latest();
    EXPECT_EQ(late(), 0);
    EXP_edit(EXP_generic_ask_exp_of_var(part, "height"), "9");
    UPDATE_do_update();
    EXPECT_EQ(late(), 1);
    // Lifting the delay lets the next update reach the feature that was still waiting.
    DUC_delay_model(part, false);
    UPDATE_do_update();
    EXPECT_EQ(late(), 0);
}

TEST_F(PartNavigator, AFeatureCanGoWhileItWaitsForItsUpdate) {
    DUC_delay_model(part, true);
    EXP_edit(EXP_generic_ask_exp_of_var(part, "pocket_diameter"), "9");
    UPDATE_do_update();
    const std::vector<tag_t> waiting = DUC_ask_waiting(part);
    // Has to stop the test on failure, as front() of an empty list is undefined.
    ASSERT_EQ(waiting.size(), 1U);
    const std::size_t before = rows().size();
    UPDATE_log_entity_to_delete(waiting.front());
    UPDATE_do_update();
    EXPECT_LT(rows().size(), before);  // and no assertion has failed
}

TEST_F(PartNavigator, AFilterTakesWhatItHidesWithTheFolderThatThisEmpties) {
    UI_do("popup Name Group by Type");
    const Texts before = rows();
    UI_do("popup Name Hide Datums");
    Texts others = before;
    // Drops folders and features alike, as both have "Datum" in their text. A folder left behind
    // empty would make the comparison below fail.
    std::erase_if(others, [](const std::string& row) { return row.find("Datum") != std::string::npos; });
    EXPECT_EQ(rows(), others);
    // Makes sure that there was something to hide.
    EXPECT_LT(others.size(), before.size());
    // The same command switches the filter off again. It is a step of its own, so the first undo
    // below hides the datums and the second shows them.
    UI_do("popup Name Hide Datums");
    EXPECT_EQ(rows(), before);
    UNDO_undo_latest();
    EXPECT_EQ(rows(), others);
    UNDO_undo_latest();
    EXPECT_EQ(rows(), before);
}

TEST_F(PartNavigator, WhatAFilterHasHiddenComesBackIntoItsPlace) {
    const Texts before = rows();
    // With a datum in the first row, rows that were merely appended on their return would show up
    // as a wrong order.
    ASSERT_THAT(before.front(), testing::StartsWith("Datum"));
    UI_do("popup Name Hide Datums");
    const Texts others = rows();
    UI_do("popup Name Hide Datums");
    EXPECT_EQ(rows(), before);
    UNDO_undo_latest();
    EXPECT_EQ(rows(), others);
}

TEST_F(PartNavigator, WhatHappensToHiddenRowsShowsWhenTheyComeBack) {
    const tag_t axis = FREC_create(part, "Datum Axis", "Axis")->tag();
    const tag_t plane = FREC_create(part, "Datum Plane", "Plane")->tag();
    UPDATE_do_update();
    // The two new features are the last rows here: Axis, then Plane.
    Texts expected = rows();
    UI_do("popup Name Hide Datums");
    const Texts others = rows();
    UNDO_QD_set_mark(UNDO_visible, "Change");
    TAG_ask<FEATURE_RECORD>(plane)->SetName("Roof");
    UPDATE_log_entity_to_delete(axis);
    UPDATE_do_update();
    // The plane is picked while it has no row, so the tree has nothing to select; the mark must
    // appear when the row returns.
    PSCM_tag_selected(plane);
    EXPECT_EQ(rows(), others);
    EXPECT_TRUE(tree()->GetSelectedItems().empty());
    UI_do("popup Name Hide Datums");
    std::erase(expected, "Axis");
    // With Axis erased, Plane is last, and it comes back renamed and selected.
    expected.back() = "Roof*";
    EXPECT_EQ(rows(), expected);
    UNDO_undo_latest();
    EXPECT_EQ(rows(), others);
    // The first undo took back the filter, this one the rename and the deletion.
    UNDO_undo_latest();
    UI_do("popup Name Hide Datums");
    // The end of the list goes from "Roof*" to "Axis", "Plane*". The old name is back, but the
    // star stays, since undo doesn't touch what is picked.
    expected.back() = "Axis";
    expected.push_back("Plane*");
    EXPECT_EQ(rows(), expected);
}

TEST_F(PartNavigator, ARowIsUnmarkedWhenItsFeatureIsUnpickedElsewhere) {
    UI_do("select Hole(4)");
    UI_do("pick Hole(5)");
    UI_do("unpick Hole(4)");
    EXPECT_THAT(tree()->GetSelectedItems(), testing::SizeIs(1));
}

TEST_F(PartNavigator, WhatASortedColumnHoldsEqualStaysInOrderWhenAFilterGoes) {
    // Two features of one type with another between them, so that the sorted column holds equal
    // values whose order could get lost.
    FREC_create(part, "Datum Plane", "After the point");
    FREC_create(part, "Body", "First");
    FREC_create(part, "Datum Plane", "After the body");
    UPDATE_do_update();
    tree()->UserSorts(1);
    const Texts before = rows();
    UI_do("popup Name Hide Datums");
    UI_do("popup Name Hide Datums");
    EXPECT_EQ(rows(), before);
}

TEST_F(PartNavigator, ItFollowsTheWorkPartWithItsColumnsAndGroups) {
    UI_do("popup Name Columns > Type");
    UI_do("popup Name Group by Type");
    const tag_t other = PART_create("Other", "", PART_metric);
    FREC_create(other, "Note", "Remark");
    CONTEXT_set_root_part(other);
    // The grouping chosen for the first part applies to the other one too, as does the hidden Type
    // column below.
    EXPECT_THAT(rows(), ElementsAre("Note", " Remark"));
    EXPECT_THAT(header_of(tree()), ElementsAre("Name", "Timestamp", "Status"));
    // Changed while the other part is shown, and expected to hold when the first one returns.
    UI_do("popup Name Columns > Status");
    PART_close(other);
    CONTEXT_set_root_part(part);
    EXPECT_THAT(rows(), Contains(" Hole(4)"));
    EXPECT_THAT(header_of(tree()), ElementsAre("Name", "Timestamp"));
}

TEST_F(PartNavigator, TheFirstRowHasTheNameThatThePartWasSavedUnder) {
    // The mark is older than the save, so undo goes back past it; the name of the saved file must
    // stay nevertheless.
    UNDO_QD_set_mark(UNDO_visible, "Note");
    FREC_create(part, "Note", "Remark");
    ASSERT_EQ(PART_save_as(part, CFI_ask_temporary_directory() + "/plate.prt"), 0);
    const auto name = [&] { return tree()->GetCellText(navigator->GetActiveView()->GetRootItem()->GetTreeItem(), 0); };
    EXPECT_EQ(name(), "plate");
    UNDO_undo_latest();
    EXPECT_EQ(name(), "plate");
}

TEST_F(PartNavigator, APartThatTheUserHasClosedOpensOnlyForHim) {
    // When the part is closed up, its own row is the one item left in view.
    const auto is_closed = [&] { return tree()->GetShownItems().size() == 1; };
    UI_do("popup Name Hide Datums");
    UI_do("pick Hole(4)");
    tree()->ExpandItem(tree()->GetRootItem(), TL_collapse, true);
    // Undo changes the rows under the closed part, which must not open it.
    UNDO_undo_latest();
    EXPECT_TRUE(is_closed());
    UI_do("popup Name Group by Type");  // makes the rows anew
    EXPECT_TRUE(is_closed());
    ASSERT_EQ(PART_save_as(part, CFI_ask_temporary_directory() + "/plate.prt"), 0);
    EXPECT_TRUE(is_closed());
}

TEST_F(PartNavigator, WhatIsPickedStaysSoWhenItsRowsGo) {
    // Picked in the part's selection and not in the tree, which has to follow. The list must
    // outlast a change of work part, when the rows go, and the closing of the navigator.
    for (const tag_t picked : {top, find("Hole(4)")}) PSCM_tag_selected(picked);
    CONTEXT_set_work_part(PART_create("other", "", PART_metric));
    EXPECT_TRUE(PSCM_is_on_list(top) && PSCM_is_on_list(find("Hole(4)")));
    CONTEXT_set_work_part(part);
    EXPECT_THAT(rows(), testing::IsSupersetOf({"Extrude(3)*", "Hole(4)*"}));
    close_part_navigator();
    EXPECT_TRUE(PSCM_is_on_list(top) && PSCM_is_on_list(find("Hole(4)")));
}

TEST_F(PartNavigator, AQuietChangeOfTheWorkPartLeavesNoViewBehind) {
    const Texts before = rows();
    // Whether or not the navigator hears of this change, the one back to the part must give the
    // same rows as before.
    CONTEXT_set_work_part_quiet(PART_create("other", "", PART_metric));
    CONTEXT_set_work_part(part);
    EXPECT_EQ(rows(), before);
    close_part_navigator();  // which logs a failed assertion for whoever still observes
}

TEST_F(PartNavigator, APartThatUndoOpensAgainGetsItsRowsBack) {
    const Texts before = rows();
    UNDO_QD_set_mark(UNDO_visible, "Close");
    PART_close(part);
    EXPECT_EQ(navigator->GetActiveView(), nullptr);
    // rows() can't be used here, as there is no view to ask; the whole screen is searched instead.
    EXPECT_THAT(UI_show(), Not(Contains(testing::HasSubstr("Hole(4)"))));
    UNDO_undo_latest();
    // Sweeps before the rows are read, so rows that rest on discarded objects would be noticed.
    OM_sweep();
    EXPECT_EQ(rows(), before);
    UI_script user{{"Notification", {"press OK"}}};
    // The rows must do more than look right: a command on one of them has to reach its feature.
    UI_do("popup Hole(5) Delete");
    EXPECT_THAT(rows(), Not(Contains("Hole(5)")));
}

TEST_F(PartNavigator, WhatFailsLeavesPartAndRowsAsTheyWere) {
    const Texts before = rows();
    // Tries a rename with no name at all and one with a quoted name of two blanks.
    for (const char* name : {"", " \"  \""}) EXPECT_THROW(UI_do("rename Hole(4) to" + std::string(name)), UI_refused);
    EXPECT_THROW(UI_do("rename Hole(4) in Type to Slot"), UI_refused);
    EXPECT_THROW(UI_do("drop Sketch(2) on Hole(4)"), Error::Exception) << "it would follow its child";
    // Makes the update inside the rename fail, after the command has been accepted. The new name
    // must then be taken back.
    JAM_fail_next("OrvaneOpen.Update.DoUpdate", 1);
    EXPECT_THROW(UI_do("rename Hole(4) to Bolt"), Error::Exception);
    EXPECT_EQ(rows(), before);
    EXPECT_TRUE(find("Hole(4)"));
    // An empty name means that there is nothing to undo: none of the failed commands has left a
    // step.
    EXPECT_EQ(UNDO_undo_latest(), "");
}

TEST_F(PartNavigator, UndoLeavesTheOrderAndTheSelectionThatTheUserChose) {
    UI_do("popup Name Hide Datums");
    UI_do("select Hole(4) and Hole(5)");
    UI_do("sort Name");
    // Sorting the same column a second time turns the order round, hence std::greater below.
    UI_do("sort Name");
    UNDO_undo_latest();
    const Texts shown = rows();
    EXPECT_TRUE(std::ranges::is_sorted(shown, std::greater()));
    EXPECT_THAT(shown, testing::IsSupersetOf({"Hole(4)*", "Hole(5)*"}));
    UI_script user{{"Notification", {"press OK"}}};
    // Hole(4) is still selected too, so the command takes both holes away.
    UI_do("popup Hole(5) Delete");
    EXPECT_THAT(rows(), Not(Contains(testing::StartsWith("Hole"))));
}

TEST_F(PartNavigator, RedoHasNoStepInAPanelThatUndoHasOutlived) {
    close_part_navigator();
    // This step is older than the panel that is opened below.
    UNDO_QD_set_mark(UNDO_visible, "Rename");
    TAG_ask<FEATURE_RECORD>(find("Hole(4)"))->SetName("Bore");
    open_part_navigator();
    UI_do("sort Type");
    UI_do("popup Name Hide Datums");
    // Sorting comes between the two but is no step, so its name doesn't turn up.
    for (const char* name : {"Hide Datums", "Rename"}) EXPECT_EQ(UNDO_undo_latest(), name);
    // Undo has gone back to before the panel was opened. Redo offers the rename and then nothing,
    // as the filter step belonged to that panel.
    for (const char* name : {"Rename", ""}) EXPECT_EQ(UNDO_redo_latest().name, name);
}

TEST_F(PartNavigator, ARenamedFeatureFindsItsPlaceAmongTheSorted) {
    UI_do("sort Name");
    UI_do("rename Hole(4) to A hole");
    // The new name moves the row to the front without another sort, and undo must move it back.
    EXPECT_EQ(rows().front(), "A hole");
    UNDO_undo_latest();
    EXPECT_TRUE(std::ranges::is_sorted(rows()));
}

TEST_F(PartNavigator, AFeatureShowsAndHidesWhatItHasMadeAsAWhole) {
    const auto* body = TAG_ask<RM_entity>(find("Extrude(3) body"));
    const auto* axis = TAG_ask<RM_entity>(find("Datum Axis(7) axis"));
    UI_do("select Hole(4) and Datum Axis(7)");
    UI_do("popup Hole(4) Hide");
    // The hole has no body of its own to hide: what gets blanked is the body found under
    // Extrude(3).
    EXPECT_TRUE(body->IsBlanked() && axis->IsBlanked());
    // Otherwise the command below could act on the old selection as well.
    UI_do("unselect");
    UI_do("popup Extrude(3) Show");
    EXPECT_FALSE(body->IsBlanked());
    EXPECT_EQ(UNDO_undo_latest(), "Show");
    EXPECT_EQ(UNDO_undo_latest(), "Hide");
    // Undoing Show and then Hide leads back to the start, where both were visible.
    EXPECT_FALSE(body->IsBlanked() || axis->IsBlanked());
}

TEST_F(PartNavigator, APanelObeysNoButtonThatItDoesNotShow) {
    for (const char* button : {"OK", "Cancel"}) EXPECT_THROW(UI_do("press " + std::string(button)), UI_refused);
    EXPECT_THAT(UI_show(), Contains(testing::HasSubstr("Hole(4)")));
}

TEST_F(PartNavigator, ARowIsSelectedWhileAnythingOfItsFeatureIsPicked) {
    // Index 2 is the third feature, Extrude(3). It must have made at least three entities, or at()
    // throws.
    const auto made = RM_ask_entities_of_feature(FREC_ask_features_of_part(part)[2]->tag());
    const tag_t one = made.at(1)->tag(), other = made.at(2)->tag();
    PSCM_tag_selected(one);
    PSCM_tag_selected(other);
    PSCM_tag_deselected(one);
    // One of the two entities is still picked, so the star has to stay until the second goes.
    EXPECT_THAT(rows(), Contains("Extrude(3)*"));
    PSCM_tag_deselected(other);
    EXPECT_THAT(rows(), Contains("Extrude(3)"));
    PSCM_tag_selected(one);
    // Works in the other direction as well: unselecting the row drops the entity, although the row
    // itself was never clicked.
    UI_do("unselect Extrude(3)");
    EXPECT_FALSE(PSCM_is_on_list(one));
}

TEST_F(PartNavigator, AFeatureThatCameChangedAndWentLeavesNothingButItsUndo) {
    const tag_t notes = PART_create("Notes", "", PART_metric);
    CONTEXT_set_root_part(notes);
    UPDATE_do_update();
    const auto live = [&](int rounds) {
        for (int i = 0; i < rounds; ++i) {
            UNDO_QD_set_mark(UNDO_visible, "Note");
            FEATURE_RECORD* note = FREC_create(notes, "Note", "Remark");
            UPDATE_do_update();
            note->SetName("Warning");
            UPDATE_do_update();
            // On failure this leaves just the lambda, not the test. A row left over from an
            // earlier round would show here.
            ASSERT_THAT(rows(), ElementsAre("Warning"));
            UPDATE_log_entity_to_delete(note->tag());
            UPDATE_do_update();
            // The mark goes before the sweep, so that undo no longer holds on to the deleted note.
            UNDO_QD_delete_mark(UNDO_QD_ask_latest_mark());
            OM_sweep();
        }
    };
    constexpr int rounds = 1000;
    // A hundred rounds first, so that what is allocated once and kept doesn't count as growth.
    live(rounds / 10);
    const long before = heap_in_use();
    live(rounds);
    // The heap may grow by less than one tag a round: a list that kept a single tag for every
    // deleted note would already fail.
    EXPECT_LT(heap_in_use() - before, rounds * long{sizeof(tag_t)});
    PART_close(notes);
}

}  // namespace
