/*
 * Checks a list box that sits on a tree control: its rows, selection, check marks, tooltips and
 * editing in place. The fixture makes the dialog, takes the tree from it and puts the list on top,
 * with two rows known by the tags 8 and 6. Tests act on the list directly or as the user through
 * UI_do, and the callbacks write what they are told into the shared log that take_heard() empties.
 * An edit asked for by the program starts from a timeout, so a test has to call wait() before it
 * can see it.
 */
#include "corebase/clock.h"
#include "qdutilsint/nav/qdtl_listbox_app.h"
#include "tests/nav/navigator_fixture.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/session/evt_timeout.h"

using namespace navigator_test;

namespace {

class ListBox : public testing::Test {
protected:
    ListBox() {
        MT_manage_persistent_dialog(dialog);
        QDTL_LISTBOX_options_s options{
            .which = QDTL_LISTBOX_with_notify | QDTL_LISTBOX_with_editing | QDTL_LISTBOX_with_tooltips,
            .edit_status_text = "Type a name"};
        options.notify_cb = [](auto*, unsigned tag, int event, void*) {
            heard.push_back(std::to_string(tag) + ":" + std::to_string(event));
        };
        options.end_edit_cb = [](auto*, unsigned, int, const char* text, void*) {
            // Logged before the decision, so that a refused text is heard too; returning false for
            // "bad" refuses the edit.
            heard.push_back(text);
            return text != std::string("bad");
        };
        options.tooltip_cb = [](auto*, unsigned, int, void*) { return "a number"; };
        options.drag_allowed_cb = [](auto*, unsigned, void*) { return true; };  // not announced, so not taken
        list = QDTL_LISTBOX_appFactory::Create(tree, "Numbers", &options, dialog, nullptr);
        list->add_node(8, "Eight", 0);
        list->add_node(6, "Six", QDTL_LISTBOX_not_editable);
    }
    // Moving the clock does not run anything by itself; the timeouts that have become due are run
    // by the second call.
    static void wait() {
        CLOCK_advance(0.1);
        EVT_run_timeouts();
    }

    // Declared before tree, whose initializer needs the dialog.
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "List", {{MT_TREE}});
    TL_tree_list* tree = MT_ask_tree_control(dialog, 0);
    QDTL_LISTBOX_app* list;
};

TEST_F(ListBox, RowsGoByTheirTagsAlsoAfterAnUndo) {
    // Sorted puts "One" between "Eight" and "Six", while "Five" is simply added at the end.
    list->add_node(1, "One", QDTL_LISTBOX_sorted);
    list->add_node(5, "Five", 0);
    UNDO_QD_set_mark(UNDO_visible, "Swap");
    list->remove_node(1);
    list->add_node(2, "Two", 0);
    // Brings row 1 back and takes row 2 away, so selecting tag 2 below has no effect.
    UNDO_undo_latest();
    OM_sweep();
    list->set_node_selected(1, true);
    list->set_node_selected(2, true);
    // The 99 shows that the set is emptied before it is filled.
    std::unordered_set<unsigned> tags{99};
    list->GetSelectedObjects(tags);
    EXPECT_THAT(tags, ElementsAre(1));
    Texts texts;
    for (TL_item_s* row : tree->GetAllItems()) texts.push_back(tree->GetCellText(row, 0));
    EXPECT_THAT(texts, ElementsAre("Eight", "One", "Six", "Five"));
    // Starts with a wrong count, to show that it is set to 0 for a tag that has no row.
    int count = 7;
    char** cells = nullptr;
    list->ask_node_text(2, &count, &cells);
    EXPECT_EQ(count, 0);
    // Tag 5 is in use, so this raises an assertion.
    list->add_node(5, "Again", 0);
    EXPECT_EQ(take_assertions().size(), 1u);
}

TEST_F(ListBox, TheOwnerHearsWhatTheUserDoes) {
    const char* icon = "checkred";
    list->set_checkmark_icons(1, &icon);
    list->set_node_checked(8, TL_unchecked);
    list->set_node_checked(6, TL_first_own_image);
    for (const char* step : {"check Eight", "check Six", "select Six", "select Eight", "tip Six", "tip Eight"})
        UI_do(step);
    // Selecting Eight first reports that Six lost the selection (6:1) and then that Eight got it
    // (8:0). Tooltips do the same: Six's ends (6:3) before Eight's begins (8:2).
    EXPECT_THAT(take_heard(), ElementsAre("8:4", "6:5", "6:0", "6:1", "8:0", "6:2", "6:3", "8:2"));
    EXPECT_THAT(UI_show().back(), testing::HasSubstr("[x] Eight *\n    [checkred] Six"));
    EXPECT_THAT(UI_take_answers(), testing::HasSubstr("a number"));
    EXPECT_EQ(list->AskCheckmarkIcon(TL_unchecked), nullptr);
    // The count is one past the last valid state, so it is refused by an assertion.
    list->set_node_checked(8, TL_image_count);
    EXPECT_THAT(take_assertions(), ElementsAre("state < 16"));
}

TEST_F(ListBox, ACheckMarkIsNoMatterOfUndo) {
    list->set_node_checked(8, TL_unchecked);
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    // The check comes after the mark, yet the undo must not take it back.
    UI_do("check Eight");
    UNDO_undo_latest();
    EXPECT_EQ(list->ask_node_checked(8), TL_checked);
}

TEST_F(ListBox, EditingIsRefusedByFlagEmptyTextAndOwner) {
    for (const char* step : {"rename Six to Seven", "rename Eight to", "rename Eight to bad"})
        EXPECT_THROW(UI_do(step), UI_refused) << step;
    UI_do("rename Eight to Nine");
    // Six is refused by its flag and the empty text by the list, so the owner is asked only about
    // the last two.
    EXPECT_THAT(take_heard(), ElementsAre("bad", "Nine"));
    EXPECT_EQ(MT_ask_status_area(), "Type a name");
}

TEST_F(ListBox, AnEditThatWasAskedForBeginsLaterUnlessRowOrListAreGone) {
    list->do_edit_in_place(8, 0);
    EXPECT_EQ(tree->GetEditedCell().item, nullptr);
    wait();
    EXPECT_EQ(tree->GetEditedCell().item, tree->GetRootItem());
    // The row is removed while the edit is still waiting, so the timeout must find out that it is
    // gone and start nothing.
    list->do_edit_in_place(8, 0);
    list->remove_node(8);
    OM_sweep();
    wait();
    EXPECT_EQ(tree->GetEditedCell().item, nullptr);
    list->do_edit_in_place(6, 0);
    // Taken beforehand, because the list goes with the dialog and its pointer must not be used
    // afterwards. The timeout that is still due then has to cope without the list.
    const tag_t tag = list->tag();
    MT_delete_persistent_dialog(dialog);
    OM_sweep();
    wait();
    EXPECT_EQ(TAG_ask_pointer_of_tag(tag), nullptr);
}

}  // namespace
