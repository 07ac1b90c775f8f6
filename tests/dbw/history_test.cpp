// Back and Forward through the roots shown so far.
#include "browser_fixture.h"
#include "corebase/env.h"
#include "modelstore/update.h"
#include "occtree/occ.h"
#include "undoledger/undo.h"

namespace {

class History : public Browser {
protected:
    void SetUp() override {
        Browser::SetUp();
        DBW_create_dbw_dialog(&panel);
    }
    // Makes a new feature at each call, even for a name used before, and picks it so that it
    // becomes the root.
    FEATURE_RECORD* visit(const char* name) {
        FEATURE_RECORD* feature = make(name);
        pick(feature);
        return feature;
    }
    // Goes back to the oldest root, then forward to the newest.
    static std::string walk() {
        std::string names;
        const auto can = [](const char* name) { return buttons().find(name) != std::string::npos; };
        while (can("Back")) UI_do("press Back");
        // Starts with the oldest root and adds a blank and a name per step, so A, B and C give "A
        // B C", and a root without a name leaves only its blank.
        for (names = root(); can("Forward"); names += " " + root()) UI_do("press Forward");
        return names;
    }
    static std::string root() { return OM_ask_user_name(DBW_get_current_dbw()->GetRootEntity()); }
    static void delete_feature(const FEATURE_RECORD* feature) {
        UPDATE_log_entity_to_delete(feature->tag());
        UPDATE_do_update();
        EVT_finish_event();
    }
};

TEST_F(History, KeepsTheLastTenRoots) {
    // Twelve visits against room for ten: 1 and 2, the oldest, drop out.
    for (const char* name : {"1", "2", "3", "4", "5", "6", "7", "8", "9", "10", "11", "12"}) visit(name);
    EXPECT_EQ(walk(), "3 4 5 6 7 8 9 10 11 12");
}

TEST_F(History, ANewRootTakesThePlaceOfThoseAhead) {
    visit("A"), visit("B"), visit("C");
    UI_do("press Back"), UI_do("press Back");
    EXPECT_EQ(buttons(), "Forward Expand Next Level ");
    // visit() has already picked D, and the second pick adds no second entry. B and C lay ahead of
    // A and are gone.
    pick(visit("D"));
    EXPECT_EQ(walk(), "A D");
}

TEST_F(History, TheNewestEntryShownAgainBecomesTheCurrentOne) {
    auto* a = visit("A");
    pick(make("B", {a}));
    UI_do("press Back"), UI_do("select B");
    // The new dialog shows the selected B as the root. B is already the newest entry, so the index
    // moves from 0 to 1 and no third entry is added.
    DBW_create_dbw_dialog(&second_panel);
    EXPECT_EQ(root(), "B");
    EXPECT_EQ(DBW_get_current_dbw()->GetCurrentHistoryIndex(), 1);
    EXPECT_EQ(walk(), "A B");
}

TEST_F(History, ARootThatIsShownAnewStaysInItsPlace) {
    auto* a = visit("A");
    visit("B"), visit("C");
    // In the second round the newest entry is A as well, since pick(a) appended it after C.
    // Showing A anew must still keep the place at the oldest entry.
    for (const char* history : {"A B C", "A B C A"}) {
        while (buttons().find("Back") != std::string::npos) UI_do("press Back");
        DBW_create_dbw_dialog(&second_panel);
        EXPECT_EQ(buttons(), "Forward Expand Next Level ");
        EXPECT_EQ(walk(), history);
        DBW_delete_dbw_dialog(&second_panel), second_panel.DeleteDialog();
        pick(a);
    }
}

TEST_F(History, BackShowsTheRootAgainAfterTheSelectionWasCleared) {
    visit("A"), visit("B");
    PSCM_remove_all_objects(-1);
    EXPECT_EQ(rows(), "\n  (empty)\n");
    // While nothing is shown, the first Back returns to B, the current entry; only the second
    // moves on to A.
    UI_do("press Back");
    EXPECT_EQ(root(), "B");
    UI_do("press Back");
    PSCM_remove_all_objects(-1);
    // Forward, unlike Back, moves on at once from an emptied view: from A to B.
    UI_do("press Forward");
    EXPECT_EQ(root(), "B");
}

TEST_F(History, ADeselectionOffersBackToTheOnlyRoot) {
    for (const bool persistent : {true, false}) {
        ENV_set_variable("QDII_NON_PERSISTENT_DEPENDENCIES_PANEL", persistent ? nullptr : "1");
        // Drops the entry of the round before, so that A is again the only root.
        DBW_get_current_dbw()->ClearHistory();
        unpick(visit("A"));
        EXPECT_EQ(buttons(), "Back ") << persistent;
        UI_do("press Back"), PSCM_remove_all_objects(-1);
        EXPECT_EQ(buttons(), "Back ") << persistent;
    }
}

TEST_F(History, TheRootsOwnRowLeavesThoseAhead) {
    visit("A"), visit("B");
    UI_do("press Back"), UI_do("select A");
    EXPECT_EQ(buttons(), "Forward Expand Next Level ");
    EXPECT_EQ(walk(), "A B");
}

TEST_F(History, LeadsThroughWhatNoClientShows) {
    for (const char* name : {"A", "B"}) {
        PSCM_remove_all_objects(-1), PSCM_tag_selected(part);
        EXPECT_EQ(rows(), "\n  (empty)\n");
        visit(name);
    }
    // The steps add "", " A", " " and " B", which makes two blanks before B.
    EXPECT_EQ(walk(), " A  B") << "the oldest entry and the third show nothing";
}

TEST_F(History, ForgetsDeletedFeaturesUntilTheyComeBack) {
    auto *a = visit("A"), *b = visit("B");
    visit("C"), visit("D");
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    delete_feature(a);
    EXPECT_EQ(walk(), "B C D");
    UI_do("press Back"), UI_do("press Back");
    delete_feature(b);
    EXPECT_EQ(rows(), "\n  (empty)\n");
    EXPECT_EQ(DBW_get_current_dbw()->GetNumHistoryItems(), 0) << "what came after the current root goes with it";
    EXPECT_EQ(buttons(), "");
    // One mark was set before both deletions, so a single undo brings back A and B, and the
    // history regains all four entries.
    UNDO_undo_latest();
    EVT_finish_event();
    EXPECT_EQ(walk(), "A B C D");
}

TEST_F(History, TheOnlyRootTakesBackAlong) {
    const auto* only = visit("A");
    PSCM_remove_all_objects(-1);
    delete_feature(only);
    EXPECT_EQ(buttons(), "");
}

TEST_F(History, GoesWithThePartsItSpeaksOf) {
    visit("A"), visit("B");
    PSCM_remove_all_objects(-1);
    PART_close(PART_create("other", "", PART_metric));
    EXPECT_EQ(DBW_get_current_dbw()->GetNumHistoryItems(), 2);
    PART_close(part);
    EXPECT_EQ(DBW_get_current_dbw()->GetNumHistoryItems(), 0);
    part = PART_create("next", "", PART_metric);
    visit("C");
    // No part is closed here: setting the root part is enough to empty the history.
    CONTEXT_set_root_part(part);
    EXPECT_EQ(rows(), "\n  (empty)\n");
    EXPECT_EQ(buttons(), "");
}

TEST_F(History, GoesWithTheWorkPartButNotWithAnotherUseOfIt) {
    const tag_t top = PART_create("top", "/parts/top.prt", PART_metric);
    for (int use = 0; use < 2; ++use) ASSERT_EQ(OCC_add_instance(top, part, {}), 0);
    CONTEXT_set_root_part(top);
    const std::vector<tag_t> components = OCC_ask_children_of_part_occ(OCC_ask_root_of_occ_part(top));
    CONTEXT_set_work_occ(components[0]);
    visit("A"), visit("B");
    // The second component is another use of the same part, so the work part stays the same and
    // the history is kept.
    CONTEXT_set_work_occ(components[1]);
    EXPECT_EQ(walk(), "A B");
    CONTEXT_set_work_part(top);
    EXPECT_EQ(root(), "");
    EXPECT_EQ(buttons(), "");
}

TEST_F(History, OutlivesChangesOfTheModelOnlyInPersistentMode) {
    for (const bool persistent : {true, false}) {
        ENV_set_variable("QDII_NON_PERSISTENT_DEPENDENCIES_PANEL", persistent ? nullptr : "1");
        auto *a = visit("A"), *b = visit("B");
        UPDATE_do_update();
        // Without persistence the update leaves only B, the current root.
        EXPECT_EQ(walk(), persistent ? "A B" : "B");
        UPDATE_do_update();
        EXPECT_EQ(walk(), persistent ? "A B" : "B") << "nothing has changed";
        // Deleting both leaves no entries for the next round.
        delete_feature(b), delete_feature(a);
    }
}

}  // namespace
