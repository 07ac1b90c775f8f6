// Buttons and toggles.
#include "qdutilsint/blocks/buttons.h"

#include "tests/blocks/blocks.h"

namespace {

// The name by which a user finds the button is its label, or its tooltip if the label is empty.
// With a bitmap and both texts, the button item carries the tooltip and the label moves to a
// second item; in the third case the label serves for both.
TEST_F(Blocks, AButtonGoesByItsLabelOrElseItsTooltip) {
    const struct {
        const char *label, *tooltip, *bitmap, *on_the_button, *name;
        bool label_shown;
    } cases[] = {{"Go", "Starts", nullptr, "Go", "Go", false},
                 {"Go", "Starts", "run", "Starts", "Go", true},
                 {"Go", "", "run", "Go", "Go", true},
                 {"", "Starts", "run", "Starts", "Starts", false}};
    for (const auto& button : cases) {
        BLK_block<BLK_ActionButton> block;
        block.set(BLK_ActionButton::label, button.label);
        block.set(BLK_ActionButton::tooltip, button.tooltip);
        block.set(BLK_ActionButton::bitmap, button.bitmap);
        Shown shown(block);
        EXPECT_EQ(shown.item(0).label, button.on_the_button);
        EXPECT_EQ(shown.item(1).visible, button.label_shown);
        EXPECT_EQ(shown.text(), std::string("== Block ==\n  <") + button.name + ">\n");
        EXPECT_THAT(shown.after(std::string("press ") + button.name), ElementsAre(Report(MT_ACTIVATED, 0)));
    }
}

TEST_F(Blocks, ThePressOfAnEmbeddedButtonReachesTheOwner) {
    const BLK_block<BLK_AlternateSolution> block;
    EXPECT_THAT(Shown(block).after("press Alternate Solution"), ElementsAre(Report(MT_ACTIVATED, 0)));
}

// One block reports for several items, so inner_item has to tell them apart. The check boxes
// report a change, the button an activation.
TEST_F(Blocks, APreviewSaysWhichOfItsItemsWasUsed) {
    using P = BLK_Preview;
    BLK_block<P> block;
    block.set(P::show_result_label, "Display");
    {
        Shown shown(block);
        EXPECT_EQ(shown.text(), "== Block ==\n  [x] Preview\n  [ ] Display\n");
        EXPECT_THAT(shown.after("press Preview"), ElementsAre(Report(MT_CHANGED, P::preview_item)));
        EXPECT_THAT(shown.after("press Display"), ElementsAre(Report(MT_CHANGED, P::show_result_item)));
    }
    // The first dialog has been closed by now, so the new settings are seen in a fresh one. With
    // both boxes off only the button is left, and as it has no label it goes by its tooltip.
    block.set(P::dynamic_preview, false);
    block.set(P::show_result, false);
    block.set(P::alternate_solution, true);
    Shown shown(block);
    EXPECT_EQ(shown.text(), "== Block ==\n  <alternate_solution_tooltip>\n");
    EXPECT_THAT(shown.after("press alternate_solution_tooltip"),
                ElementsAre(Report(MT_ACTIVATED, P::alternate_solution_item)));
}

// Each round starts from the mixed state. With on_off_only, pressing leads to on and then
// alternates, never returning to mixed; otherwise it runs through off, on and mixed.
TEST_F(Blocks, AToggleMayBeMixed) {
    int state = MT_OFF;
    BLK_block<BLK_Toggle> block(&state);
    for (const bool on_off_only : {true, false}) {
        block.set(BLK_Toggle::on_off_only, on_off_only);
        Shown shown(block);
        // Set after the dialog is shown, so the open dialog has to follow the block.
        block.set(BLK_Toggle::value, MT_MIXED);
        EXPECT_THAT(shown.text(), HasSubstr("[-] Toggle"));
        std::vector<int> states;
        for (int i = 0; i < 3; ++i) states.push_back(shown.after("press Toggle").at(0).integer);
        EXPECT_EQ(states,
                  (on_off_only ? std::vector<int>{MT_ON, MT_OFF, MT_ON} : std::vector<int>{MT_OFF, MT_ON, MT_MIXED}));
        EXPECT_EQ(shown.value<int>(), states.back());
        // Setting the block's value writes to the bound variable, but pressing does not: in the
        // first round the dialog ends at on while the variable is still mixed.
        EXPECT_EQ(state, MT_MIXED);
    }
}

}  // namespace
