// One choice among several, and the kinds of a command.
#include "qdutilsint/blocks/enumeration.h"

#include "tests/blocks/blocks.h"

namespace {

using E = BLK_Enumeration;

TEST_F(Blocks, AnEnumerationReportsEachChoiceOnceInEveryForm) {
    const struct {
        E::Form form;
        int count, kind;
        bool bitmaps;
    } cases[] = {{E::automatic, 2, MT_RADIO_BOX, false},
                 {E::automatic, 3, MT_OPTION_MENU, false},
                 {E::option_menu, 2, MT_OPTION_MENU, false},
                 {E::radio, 4, MT_RADIO_BOX, false},
                 {E::tool_palette, 3, MT_TOOL_PALETTE, true}};
    for (const auto& [form, count, kind, bitmaps] : cases) {
        int option = 0;
        BLK_block<E> block(&option);
        block.set(E::form, form);
        block.set(E::option_count, count);
        Shown shown(block);
        EXPECT_EQ(shown.item(0).kind, kind);
        EXPECT_EQ(std::ssize(shown.item(0).row_bitmaps), bitmaps ? count : 0);
        EXPECT_THAT(shown.after("set <Label> Option 2"), ElementsAre(Report(MT_CHANGED, 0)));
        EXPECT_EQ(option, 1);
        block.set(E::initial_value, 0);
        EXPECT_THAT(shown.text(), HasSubstr("[Option 1] | Option 2"));
    }
}

TEST_F(Blocks, AnEnumerationKeepsABitmapForEachOption) {
    BLK_block<E> block;
    block.set(E::option_labels, {"alone"});
    block.set(E::option_count, 1);
    EXPECT_THAT(block.ask(E::option_labels), ElementsAre("Option 1", "Option 2", "Option 3"));
    block.set(E::option_bitmaps, {"x", "y"});
    block.set(E::option_labels, {"a", "b", "c", "d"});
    block.set(E::option_count, 5);
    EXPECT_THAT(block.ask(E::option_labels), ElementsAre("a", "b", "c", "d", "Option 5"));
    EXPECT_THAT(block.ask(E::option_bitmaps), ElementsAre("x", "y", "y", "y", "y"));
    const char* const bitmaps[] = {"p", "q", "unused"};
    BLK_set_enumeration_options(block.component(), 2, nullptr, bitmaps);
    EXPECT_THAT(block.ask(E::option_labels), ElementsAre("a", "b"));
    EXPECT_THAT(block.ask(E::option_bitmaps), ElementsAre("p", "q"));
    block.set(E::option_bitmaps, {});
    EXPECT_THAT(block.ask(E::option_bitmaps), ElementsAre("blank_sc.bmp", "blank_sc.bmp"));

    BLK_set_enumeration_options(block.component(), -1, nullptr, nullptr);
    BLK_set_enumeration_option_sensitivity(block.component(), 2, false);
    EXPECT_THAT(take_assertions(), ElementsAre("size >= 0", "index >= 0 && index < comp->n_options"));
    EXPECT_EQ(block.ask(E::option_count), 2);
}

TEST_F(Blocks, OnlyAMenuShowsTextWithBitmaps) {
    BLK_block<E> block;
    block.set(E::show_text_with_bitmaps, true);
    EXPECT_EQ(block.ask(E::form), E::option_menu);
    EXPECT_TRUE(block.ask(E::show_bitmaps));
    block.set(E::form, E::radio);
    EXPECT_FALSE(block.ask(E::show_text_with_bitmaps));
}

TEST_F(Blocks, AnOptionMayBeOutOfReach) {
    const BLK_block<E> block;
    BLK_set_enumeration_option_sensitivity(block.component(), 1, false);
    const Shown shown(block);
    EXPECT_THAT(shown.text(), HasSubstr("[Option 1] | Option 2 (not now) | Option 3"));
    EXPECT_TRUE(is_refused("set <Label> Option 2"));
    BLK_set_enumeration_option_sensitivity(block.component(), 1, true);
    UI_do("set <Label> Option 2");
    EXPECT_EQ(shown.value<int>(), 1);
}

TEST_F(Blocks, ATypesMenuAndShortcutsFollowEachOther) {
    BLK_block<BLK_Type> block;
    block.set(BLK_Type::option_labels, {"a", "b", "c", "d", "e"});
    EXPECT_THAT(Shown(block).text(), Not(HasSubstr("Shortcut")));
    block.set(BLK_Type::show_shortcut, true);
    const Shown shown(block);
    const std::pair<const char*, const char*> steps[] = {
        {"set Type d", "Type: a | b | c | [d] | e\n  Shortcut: c | [d] | e\n"},
        {"set Type b", "Type: a | [b] | c | d | e\n  Shortcut: c | d | e\n"},
        {"set Shortcut e", "Type: a | b | c | d | [e]\n  Shortcut: c | d | [e]\n"}};
    for (const auto& [step, seen] : steps) {
        UI_do(step);
        EXPECT_THAT(shown.text(), HasSubstr(seen));
    }
    EXPECT_EQ(block.ask(BLK_Type::initial_value), 4);
    block.set(BLK_Type::initial_value, 2);
    EXPECT_THAT(shown.text(), HasSubstr("Shortcut: [c] | d | e\n"));
}

TEST_F(Blocks, ATypeHasNoMoreShortcutsThanOptions) {
    const std::tuple<int, int, const char*> cases[] = {
        {9, 6, "  Shortcut: [a] | b\n"}, {1, 1, "  Shortcut: b\n"}, {-2, 0, ""}};
    for (const auto& [wanted, kept, palette] : cases) {
        BLK_block<BLK_Type> block;
        block.set(BLK_Type::option_labels, {"a", "b"});
        block.set(BLK_Type::show_shortcut, true);
        block.set(BLK_Type::button_count, wanted);
        EXPECT_EQ(block.ask(BLK_Type::button_count), kept);
        EXPECT_EQ(Shown(block).text(), std::string("== Block ==\n  Type: [a] | b\n") + palette);
    }
}

}  // namespace
