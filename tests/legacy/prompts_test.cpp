// The dialogs and menus that the numbered routines stand on.
#include "qdutilsint/legacy/lists.h"
#include "tests/legacy/legacy.h"
#include "widgetry/dialogs/mt_list.h"

using Prompts = Legacy;

// The fixed buttons take 1 to 4 and the menu's own entries count on from 5. The count of 2 limits
// the menu to Yes and No, so the third name in the text is no button.
TEST_F(Prompts, AMenuAnswersByTheNumberOfItsEntry) {
    const std::pair<const char*, int> cases[] = {{"press Back", 1}, {"press Cancel", 2}, {"press OK", 3},
                                                 {"press Skip", 4}, {"press Yes", 5},    {"press No", 6}};
    for (const auto& [step, expected] : cases) {
        UI_script user{{"Job", {refused("press Maybe"), step}}};
        gt101(cue, {2, "Yes *No  *Maybe*  "}, 0, GT_offer_extra, &response);
        EXPECT_EQ(response, expected) << step;
    }
}

// A length of 3 cuts the text to "old", and each rejected entry brings that back. More than 8
// characters are refused while typing. The last script entry serves two calls: Cancel keeps the
// text of the first call, and the rest answers the third.
TEST_F(Prompts, ANameIsAskedForUntilItIsSound) {
    const int kind = 1, flags = 2, most = 8;
    std::string text = "old name";
    int length = 3;
    UI_script user{{"Job", {shows("Text: old\n"), "set Text a*b", "press OK"}},
                   {"Message", {shows("Invalid character in Name."), "press OK"}},
                   {"Job", {shows("Text: old\n"), "set Text \"\"", "press OK"}},
                   {"Message", {shows("No characters specified for Name"), "press OK"}},
                   {"Job", {refused("set Text much too long"), "set Text rib 2", "press OK"}},
                   {"Job", {"set Text lost", "press Cancel", "set Text \"\"", "press OK"}}};
    at110(&cue, &kind, &flags, &most, &text, &length, &response);
    EXPECT_EQ(std::tuple(text, length, response), std::tuple("rib 2", 5, 5));
    at110(&cue, &kind, &flags, &most, &text, &length, &response);
    EXPECT_EQ(std::tuple(text, length, response), std::tuple("rib 2", 5, 2));
    // The response is read on entry too: with this value an empty text is accepted and answered
    // with 3 instead of 5.
    response = AT_may_be_empty;
    at110(&cue, &kind, &flags, &most, &text, &length, &response);
    EXPECT_EQ(std::tuple(text, length, response), std::tuple("", 0, 3));
}

TEST(ItemDialog, TheSelectionOfAListGoesWithItsRowsAndOnlyTheUserFiresCallbacks) {
    std::vector<int> reasons;
    const auto edit = [](DLG_cb_data_s* dialog, auto*) {
        // The rows c and d go in selected. Inserting a and b before them moves the selection from
        // 0 and 1 to 2 and 3.
        mtInsertListItems(dialog, 0, MT_LIST_END, {"c", "d"}, true);
        mtInsertListItems(dialog, 0, 0, {"a", "b"});
        EXPECT_THAT(mtQueryList(dialog, 0), ElementsAre(2, 3));
        mtSelectFromListItem(dialog, 0, 0);
        // Removes b and c, so the selected d moves up to row 1 beside a.
        mtDeleteFromListItem(dialog, 0, 1, 2);
        EXPECT_THAT(dialog->item(0).rows, ElementsAre("a", "d"));
        EXPECT_THAT(mtQueryList(dialog, 0), ElementsAre(0, 1));
        mtDeselectFromListItem(dialog, 0, 0);
        EXPECT_THAT(mtQueryList(dialog, 0), ElementsAre(1));
    };
    const auto note = [&](auto*, QDUI_value_cb_s* value) {
        // Entering and leaving the field are left out. The reasons noted come from the double
        // click alone, so none of the calls in edit has fired the callback.
        if (value->reason != MT_ENTERED && value->reason != MT_LEFT) reasons.push_back(value->reason);
    };
    UI_script user{{"Rows", {"double-click a", "press Done"}}};
    const MT_items items{{MT_MULTIPLE_LIST, "", MT_on(MT_ANY_REASON, note)}, {MT_BUTTON, "Done"}, {MT_START_CB, edit}};
    EXPECT_EQ(mtDialogExtended("", "Rows", items), 1);
    EXPECT_THAT(reasons, ElementsAre(MT_CHANGED, MT_ACTIVATED, MT_DOUBLE_CLICK));
}
