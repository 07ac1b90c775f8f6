// Lists and tables.
#include "qdutilsint/blocks/lists.h"

#include "application/sample_part.h"
#include "modelstore/context.h"
#include "tests/blocks/blocks.h"
#include "undoledger/undo.h"
#include "widgetry/trees/tl.h"

namespace {

using L = BLK_ListBox;

TEST_F(Blocks, AListBoxTellsWhichRowsAreSelected) {
    BLK_block<L> block;
    {
        Shown shown(block);
        EXPECT_EQ(shown.text(), "== Block ==\n  List: [Item 1] | Item 2 | Item 3\n");
        EXPECT_THAT(shown.after("set List Item 3"), ElementsAre(Report(MT_ACTIVATED, L::list_item)));
        EXPECT_THAT(mtQueryList(shown.dialog, 0), ElementsAre(2));
        mtChangeItemRows(shown.dialog, 0, {});
        EXPECT_THAT(mtQueryList(shown.dialog, 0), IsEmpty());
        EXPECT_TRUE(is_refused("set List 1"));
    }
    block.set(L::label, "Parts");
    block.set(L::list_items, {"bolt", "nut and washer", "plate"});
    block.set(L::selection, L::multiple);
    Shown shown(block);
    EXPECT_THAT(mtQueryList(shown.dialog, 0), IsEmpty());
    EXPECT_THAT(shown.after("set Parts plate and nut and washer"), ElementsAre(Report(MT_ACTIVATED, L::list_item)));
    for (const char* wrong : {"set Parts bolt and", "set Parts bolt plate", "set Parts screw"})
        EXPECT_TRUE(is_refused(wrong)) << wrong;
    EXPECT_THAT(mtQueryList(shown.dialog, 0), ElementsAre(1, 2));
    EXPECT_EQ(shown.text(), "== Block ==\n  Parts: bolt | [nut and washer] | [plate]\n");
    UI_do("set Parts \"\"");
    EXPECT_THAT(mtQueryList(shown.dialog, 0), IsEmpty());
}

TEST_F(Blocks, AListBoxLeavesItsButtonsToItsOwner) {
    const std::string edit = "  <Add New Set>\n  <Delete Set>  (not now)\n",
                      move = "  <Move Down>  (not now)\n  <Move Up>  (not now)\n";
    BLK_block<L> block;
    block.set(L::list_items, {});
    const std::pair<L::Controls, std::string> cases[] = {
        {L::add_and_remove, edit}, {L::move_up_and_down, move}, {L::all_controls, edit + move}};
    for (const auto& [controls, buttons] : cases) {
        block.set(L::controls, controls);
        EXPECT_EQ(Shown(block).text(), "== Block ==\n  List: (empty)\n" + buttons);
    }
    EXPECT_THAT(Shown(block).after("press Add New Set"), ElementsAre(Report(MT_ACTIVATED, L::add_item)));
}

TEST_F(Blocks, ATableHasACellForEachRowAndColumn) {
    using T = BLK_IntDoubleTable;
    CONTEXT_set_root_part(create_sample_part());  // for expressions
    BLK_block<T> table;
    const auto count_items = [&] { return Shown(table).dialog->item(0).part->items.size(); };
    EXPECT_EQ(count_items(), 3 * 9 + 3 + 3u);
    table.set(T::row_titles, {"x", "y"});
    {
        Shown shown(table);
        UI_do("set y Col 1 2.5");
        EXPECT_THAT(shown.text(), HasSubstr("Enter a whole number"));
        const int cell = T::cell_item(1, 0, 3);
        EXPECT_THAT(shown.after("set y Col 1 7"), testing::Contains(Report(MT_ACTIVATED, cell)));
        table.set(T::cell_type, BLK_ask_type("Double"));  // the dialog goes on with the former cells
        int number = 0;
        EXPECT_TRUE(mtAskItemValue(table.component()->dialog(), cell, &number));
        EXPECT_EQ(number, 7);
    }
    for (const char* type : {"Double", "Expression"}) {
        table.set(T::cell_type, BLK_ask_type(type));
        const Shown shown(table);
        UI_do("set x Col 3 2.5");
        EXPECT_THAT(shown.text(), HasSubstr("x Col 3: 2.5"));
    }
    table.set(T::cell_type, BLK_ask_type("Label"));
    EXPECT_THAT(take_assertions(), ElementsAre("false"));
    table.set(T::column_titles, {});
    EXPECT_EQ(count_items(), 2u);
}

using S = BLK_SetList;

TEST_F(Blocks, ASetListNamesItsColumns) {
    BLK_block<S> block;
    block.set(S::column_count, 5);
    block.set(S::column_count, 0);
    EXPECT_THAT(block.ask(S::column_titles), ElementsAre("Parameter", "Value", "Expression", "Col4", "Col5"));
    const Shown shown(block);
    TL_column_data_t last;
    ASSERT_TRUE(shown.item(S::tree_item).tree->GetColumnData(4, &last));
    EXPECT_EQ(last.title, "Col5");
    EXPECT_EQ(last.width, 190 / 5);
    block.set(S::column_titles, {"a", "b"});
    EXPECT_EQ(block.ask(S::column_count), 2);
}

TEST_F(Blocks, ASetListDeletesTheSelectedRowsThoughOthersHaveTheirNumbers) {
    int sets = 3;
    const BLK_block<S> block(&sets);
    Shown shown(block);
    UI_do("press List");
    UI_do("press Add New Set");
    EXPECT_THAT(shown.after("press Add New Set"), ElementsAre(Report(MT_CHANGED, S::tree_item)));
    EXPECT_EQ(sets, 5);
    EXPECT_EQ(shown.value<int>(), 5);
    EXPECT_THAT(shown.text(), HasSubstr("<Delete Set>\n    Set 1\n    Set 2\n    Set 3\n    Set 1\n    Set 2\n"));
    QDS::TL_tree_list& tree = *shown.item(S::tree_item).tree;
    for (const int row : {1, 3}) tree.SelectItem(tree.GetAllItems()[row], true, true);
    EXPECT_THAT(shown.after("press Delete Set"), ElementsAre(Report(MT_CHANGED, S::tree_item)));
    EXPECT_EQ(sets, 3);
    EXPECT_THAT(shown.after("press Delete Set"), IsEmpty()) << "nothing is selected";
    EXPECT_THAT(shown.text(), testing::EndsWith("<Delete Set>\n    Set 1\n    Set 3\n    Set 2\n"));
}

TEST_F(Blocks, ASetListCountsWhatAnUndoLeavesOfItsRows) {
    int sets = 2;
    const BLK_block<S> block(&sets);
    const UNDO_change before_the_dialog("Before");
    const Shown shown(block);
    const auto undone = [&](std::initializer_list<const char*> steps, int meanwhile) {
        const UNDO_change trial("Trial", UNDO_hidden);
        for (const char* step : steps) UI_do(step);
        EXPECT_EQ(sets, meanwhile);
    };
    UI_do("press List");
    undone({"press Add New Set"}, 3);
    EXPECT_EQ(sets, 2);
    undone({"select all", "press Delete Set"}, 0);
    EXPECT_EQ(sets, 2);
    UI_do("press Add New Set");
    UNDO_QD_undo_to_mark(before_the_dialog.mark());  // leaves the dialog as it is
    EXPECT_EQ(sets, 3);
    EXPECT_THAT(shown.text(), testing::EndsWith("<Delete Set>\n    Set 1\n    Set 2\n    Set 2\n"));
}

TEST_F(Blocks, ASetListAppearsWithItsFirstSetAndLeavesMovingToItsOwner) {
    BLK_block<S> block;
    block.set(S::show_reorder_controls, true);
    Shown shown(block);
    EXPECT_EQ(shown.text(), "== Block ==\n  <Add New Set>\n");
    UI_do("press Add New Set");
    UI_do("press List");
    EXPECT_THAT(shown.after("press Move Up"), ElementsAre(Report(MT_ACTIVATED, S::move_up_item)));
}

}  // namespace
