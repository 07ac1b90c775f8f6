// The details of the selected feature.
#include "browser_fixture.h"
#include "modelstore/update.h"
#include "undoledger/undo.h"

namespace {

class Details : public Browser {
protected:
    const std::string titles = "\n    Parameter (ascending) | Value | Expression";
    // hole is built on block, so block has to stay declared first: members are initialised in the
    // order of their declaration.
    FEATURE_RECORD *block = make("Block"), *hole = make("Hole", {block});
};

TEST_F(Details, FollowTheSelectionAndTheModel) {
    DBW_create_details_dialog(&panel);
    pick(block);
    EXPECT_EQ(rows(), titles + "\n    Name | Block\n    Type | Feature\n");
    // The details are for a single object: a second one in the selection empties them until one of
    // the two is taken out again.
    pick_too(hole);
    EXPECT_EQ(rows(), titles + "\n  (empty)\n");
    unpick(block);
    hole->SetName("Wide Hole");
    UPDATE_do_update();
    EXPECT_EQ(rows(), titles + "\n    Name | Wide Hole\n    Type | Feature\n");
    UPDATE_log_entity_to_delete(hole->tag()), UPDATE_do_update();
    EXPECT_EQ(rows(), titles + "\n  (empty)\n");
}

TEST_F(Details, WaitForTheNextSelectionUnlessTheirDialogIsExpanded) {
    // The pick comes before the dialog exists, so the dialog opens empty. OnDialogExpand() makes
    // it catch up without another pick.
    pick(block);
    DLG_cb_data_s* dialog = DBW_create_details_dialog(&panel);
    EXPECT_EQ(rows(), titles + "\n  (empty)\n");
    DBW_get_current_dbw()->OnDialogExpand(dialog);
    EXPECT_EQ(rows(), titles + "\n    Name | Block\n    Type | Feature\n");
}

TEST_F(Details, SurviveUndoToAnyTime) {
    // Set after block and hole were made but before later, so undoing to it takes away later and
    // leaves the other two.
    const int before = UNDO_QD_set_mark(UNDO_visible, "Open");
    auto* later = make("Later");
    DBW_create_details_dialog(&panel);
    pick(block);
    const int shown = UNDO_QD_set_mark(UNDO_visible, "Rename");
    block->SetName("Base");
    UPDATE_do_update();
    UNDO_QD_undo_to_mark(shown);
    EVT_finish_event();
    EXPECT_EQ(rows(), titles + "\n    Name | Block\n    Type | Feature\n");
    pick(later);
    UNDO_QD_undo_to_mark(before);
    EVT_finish_event();
    EXPECT_EQ(rows(), titles + "\n  (empty)\n");
}

TEST_F(Details, AreShownAgainAfterAChangeThatFailed) {
    DBW_create_details_dialog(&panel);
    pick(block);
    // change is destroyed as the exception leaves the function, before EXPECT_THROW catches it.
    // The details are compared after that, with no new pick to fill them.
    const auto fail = [](auto&, auto&) {
        const UNDO_change change("Try");
        throw UI_refused("It can't be done.");
    };
    const UI_verb verb{{.name = "fail", .help = "", .run = fail}};
    EXPECT_THROW(UI_do("fail"), UI_refused);
    EXPECT_EQ(rows(), titles + "\n    Name | Block\n    Type | Feature\n");
}

TEST_F(Details, AreClearedWhileTheirObjectIsStillThere) {
    static std::vector<std::string> story;
    DBW_details_client_register([](QDS::OM::Object* object) { return dynamic_cast<PART_part*>(object) != nullptr; },
                                [](QDS::OM::Object* object, QDS::TL_tree_list*) -> void* {
                                    story.push_back("fill " + OM_ask_user_name(object->tag()));
                                    return nullptr;
                                },
                                [](QDS::OM::Object* object, QDS::TL_tree_list*, void*) {
                                    // Asking for the name needs an object that still exists, so
                                    // the entry "clear lid" proves that the clearing came before
                                    // the undo took the part away.
                                    story.push_back("clear " + OM_ask_user_name(object->tag()));
                                });
    DBW_create_details_dialog(&panel);
    const int before = UNDO_QD_set_mark(UNDO_visible, "New Part");
    PSCM_tag_selected(PART_create("lid", "", PART_metric));
    UNDO_QD_undo_to_mark(before);
    EVT_finish_event();
    EXPECT_THAT(story, testing::ElementsAre("fill lid", "clear lid"));
}

TEST_F(Details, TwoDialogsShowTheSameUntilOneCloses) {
    ERROR_set_checking_level(0);  // one is expected
    DBW_create_details_dialog(&panel);
    pick(block);
    // Opened after the pick, yet filled at once, unlike a lone dialog, which stays empty until it
    // is expanded or something is picked.
    DBW_create_details_dialog(&second_panel);
    EXPECT_EQ(rows(0), rows(1));
    EXPECT_THAT(rows(1), testing::HasSubstr("Block"));
    // Closing one dialog also empties the one that stays open, which fills again at the next pick.
    DBW_delete_details_dialog(&second_panel), second_panel.DeleteDialog();
    EXPECT_EQ(rows(), titles + "\n  (empty)\n");
    pick(hole);
    EXPECT_THAT(rows(), testing::HasSubstr("Hole"));
    panel.SetExpanded(false), pick(block), panel.SetExpanded(true);
    EXPECT_THAT(rows(), testing::HasSubstr("Block"));
}

TEST_F(Details, AreClearedByTheClientThatFilledThem) {
    ERROR_set_checking_level(0);
    // Accepts every object, features too, but its fill function only throws. With no rows of its
    // own it must not be asked to clear, and the features' rows have to appear all the same.
    DBW_details_client_register([](QDS::OM::Object*) { return true; },
                                [](QDS::OM::Object*, QDS::TL_tree_list*) -> void* { throw std::logic_error("second"); },
                                [](QDS::OM::Object*, QDS::TL_tree_list*, void*) { FAIL() << "it filled nothing"; });
    DBW_create_details_dialog(&panel);
    pick(block), pick(hole);
    EXPECT_THAT(rows(), testing::HasSubstr("Hole"));
}

TEST_F(Details, ColumnsSortNumbersByTheirValueAndEmptyCellsLast) {
    DLG_cb_data_s* dialog = DBW_create_details_dialog(&panel);
    QDS::TL_tree_list* tree = MT_ask_tree_control(dialog, 0);
    for (const char* value : {"", "10", "ab", "2", "abc", "0.5", "-3", "0.25", "-5", "2 of 10", "2 of 9"})
        tree->SetCellText(tree->InsertItem(nullptr), 1, value);
    // The first column is sorted from the start, as the titles show. Its order is switched off to
    // let the second column alone decide.
    tree->SetColumnData(0, {.mask = TL_column_sort, .sort = TL_unsorted});
    tree->SetColumnData(1, {.mask = TL_column_sort, .sort = TL_ascending});
    std::vector<std::string> values;
    for (TL_item_s* row : tree->GetShownItems()) values.push_back(tree->GetCellText(row, 1));
    // Numbers compare by value, also inside a text: 0.25 comes before 0.5, and "2 of 9" before "2
    // of 10". Where one text begins another, the longer goes first, so "abc" precedes "ab" and "2
    // of 10" precedes "2"; the empty cell is last.
    EXPECT_THAT(values,
                testing::ElementsAre("-5", "-3", "0.25", "0.5", "2 of 9", "2 of 10", "2", "10", "abc", "ab", ""));
}

}  // namespace
