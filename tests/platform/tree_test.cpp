// Tree lists and their nodes, with the user's gestures and undo.
#include <gmock/gmock.h>

#include "tests/support/script.h"
#include "undoledger/undo.h"
#include "userwords/screen.h"
#include "widgetry/palettes/thumbnail.h"
#include "widgetry/trees/qdtl.h"

using namespace QDS;
using testing::ElementsAre;

namespace {

// A feature in a tree. Opening it deletes it, which can be undone.
class Node : public QDTL_node {
public:
    static Node* make(const std::string& name, int holes = 0) {
        auto* node = OM_create_object<Node>();
        node->m_name = name;
        node->m_holes = holes;
        return node;
    }
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override { return m_holes; }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override { tree->SetCellText(item, 0, m_name); }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnExpand(TL_tree_list* tree, TL_item_s* item) override {
        for (int i = 1; i <= m_holes; ++i) tree->InsertItem(make("Hole(" + std::to_string(i) + ")"), item);
    }
    void OnDefaultAction(TL_tree_list*, TL_cell_t) override {
        UNDO_QD_set_mark(UNDO_visible, "Delete");
        OM_delete_object(this);
    }

private:
    OM::String m_name{10, "name"};
    OM::Value<int> m_holes{11, "holes"};
};
const OM::Class<Node, QDTL_node> node_class{"QDS::Test::Node", "QDS::Test", 10};

class Application : public QDTL_tree_list_application {
public:
    bool OnNotify(int event, void*) override {
        events.push_back(event);
        return false;
    }
    std::vector<int> events;
};
const OM::Class<Application, QDTL_tree_list_application> application_class{"QDS::Test::Application", "QDS::Test", 11};

class TreeList : public testing::Test {
protected:
    void SetUp() override {
        dialog = MT_create_persistent_dialog("", "Part", {{MT_TREE}});
        MT_manage_persistent_dialog(dialog);
        tree = MT_ask_tree_control(dialog, 0);
        tree->SetTreeOwner(application);
    }
    void TearDown() override { MT_delete_persistent_dialog(dialog); }
    std::vector<std::string> shown() {
        std::vector<std::string> names;
        for (TL_item_s* item : tree->GetShownItems()) names.push_back(tree->GetCellText(item, 0));
        return names;
    }
    DLG_cb_data_s* dialog;
    TL_tree_list* tree;
    Application* application = OM_create_object<Application>();
};

TEST_F(TreeList, UndoBringsRowsAndNodesBackTogether) {
    TL_item_s* body = tree->InsertItem(Node::make("Body", 3));
    tree->ExpandItem(body, TL_expand);
    EXPECT_TRUE(application->events.empty()) << "only the user's gestures are told";
    auto* hole = tree->GetNodeOfItem(tree->GetShownItems()[2]);
    UI_do("open Body > Hole(2)");
    UI_do("collapse Body");
    EXPECT_THAT(application->events, ElementsAre(TL_expansion_toggled));
    EXPECT_EQ(TAG_ask_pointer_of_tag(hole->tag()), nullptr);
    OM_sweep();
    UNDO_QD_undo_to_mark(UNDO_QD_ask_latest_mark());
    UI_do("expand Body");
    EXPECT_THAT(shown(), ElementsAre("Body", "Hole(1)", "Hole(2)", "Hole(3)"));
    EXPECT_EQ(tree->GetNodeOfItem(tree->GetShownItems()[2]), hole);
}

TEST_F(TreeList, UndoToBeforeAWindowLeavesItsRowsAndAClosedOneStaysGone) {
    const int before = UNDO_QD_set_mark(UNDO_visible, "Before");
    DLG_cb_data_s* later = MT_create_persistent_dialog("", "Later", {{MT_TREE}});
    TL_tree_list* list = MT_ask_tree_control(later, 0);
    const tag_t node = list->GetNodeOfItem(list->InsertItem(Node::make("Body")))->tag();
    UNDO_QD_undo_to_mark(before);
    EXPECT_EQ(list->GetCellText(list->GetRootItem(), 0), "Body");
    const int open = UNDO_QD_set_mark(UNDO_visible, "Open");
    MT_delete_persistent_dialog(later);
    UNDO_QD_undo_to_mark(open);
    EXPECT_EQ(TAG_ask_pointer_of_tag(node), nullptr);
}

TEST_F(TreeList, ColumnsLineUpAlsoInARowThatIsPrintedAlone) {
    for (const char* title : {"Name", "", "Note"}) tree->InsertColumn({.title = title});
    tree->SetFrozenColumns(1);
    const std::string endless(80, 'x');
    for (const std::string& name : {std::string("Größe"), std::string("穴あ"), endless}) {
        TL_item_s* row = tree->InsertItem(Node::make(name));
        tree->SetCellText(row, 1, "80 mm");
        tree->SetCellText(row, 2, "n\tm");
    }
    tree->InsertItem(Node::make("Point"));
    UI_screen screen;
    const std::string rows =
        "    Name  ||      | Note\n"
        "    Größe | 80 mm | n m\n"
        "    穴あ  | 80 mm | n m\n";
    EXPECT_EQ(screen.take_changes(), "== Part ==\n" + rows + "    " + endless + " | 80 mm | n m\n    Point\n");
    tree->SetCellText(tree->GetShownItems()[1], 1, "7");
    EXPECT_EQ(screen.take_changes(), "-- Part --\n    穴あ  | 7     | n m\n");
}

TEST_F(TreeList, RowsAreWalkedInOrderAndSortedByTheColumnThatSaysSo) {
    TL_item_s* first = tree->InsertItem(Node::make("b", 2));
    tree->InsertItem(Node::make("c"));
    tree->InsertItem(Node::make("a"), TL_root, TL_first);
    tree->InsertItem(Node::make("b2"), TL_root, first);
    tree->ExpandItem(first, TL_expand);
    EXPECT_THAT(shown(), ElementsAre("a", "b", "Hole(1)", "Hole(2)", "b2", "c"));
    const TL_compare_t backwards = [](TL_tree_list* list, long column, TL_item_s* one, TL_item_s* other) {
        return list->GetCellText(other, column).compare(list->GetCellText(one, column));
    };
    const int column = tree->InsertColumn({.sort = TL_ascending, .compare = backwards});
    EXPECT_THAT(shown(), ElementsAre("c", "b2", "b", "Hole(2)", "Hole(1)", "a"));
    tree->SetColumnData(column, {.mask = TL_column_sort, .sort = TL_descending});
    EXPECT_THAT(shown(), ElementsAre("a", "b", "Hole(1)", "Hole(2)", "b2", "c"));
    std::vector<std::string> walked;
    for (TL_item_s* item = tree->GetRootItem(); item; item = tree->GetNextItem(item))
        walked.push_back(tree->GetCellText(item, 0));
    EXPECT_EQ(walked, shown());
    tree->DeleteItem(first);
    EXPECT_THAT(shown(), ElementsAre("a", "b2", "c"));
}

TEST_F(TreeList, SelectingARowReplacesTheSelection) {
    tree->InsertItem(Node::make("a")), tree->InsertItem(Node::make("b"));
    UI_do("select a"), UI_do("select b");
    ASSERT_EQ(tree->GetSelectedItems().size(), 1u);
    EXPECT_EQ(tree->GetCellText(tree->GetSelectedItems()[0], 0), "b");
}

TEST_F(TreeList, TheSelectedStandInTheirOrderWhicheverGo) {
    std::vector<TL_item_s*> rows;
    for (const char* name : {"a", "b", "c", "d", "e", "f"}) rows.push_back(tree->InsertItem(Node::make(name)));
    const auto selected = [this] {
        std::string names;
        for (TL_item_s* item : tree->GetSelectedItems()) names += tree->GetCellText(item, 0);
        return names;
    };
    for (const int row : {5, 0, 4, 1, 3, 2}) tree->SelectItem(rows[row], true, true);
    for (const int row : {5, 4, 0}) tree->SelectItem(rows[row], false);
    EXPECT_EQ(selected(), "bdc");
    UNDO_QD_set_mark(UNDO_visible, "Delete");
    tree->DeleteItem(rows[1]);
    tree->SelectItem(rows[1], true, true);  // too late
    tree->SelectItem(rows[3], false);
    EXPECT_EQ(selected(), "c");
    UNDO_undo_latest();
    EXPECT_EQ(selected(), "c") << "a row that comes back is unmarked";
    tree->SelectItem(rows[1], true, true);
    EXPECT_EQ(selected(), "cb");
}

TEST_F(TreeList, ARowThatWasExpandedSinceAMarkStaysOpenWhenThatIsUndone) {
    TL_item_s* above = tree->InsertItem(Node::make("a"));
    tree->InsertItem(Node::make("b"), above);
    UNDO_QD_set_mark(UNDO_visible, "Change");
    tree->ExpandItem(above, TL_expand);
    UNDO_undo_latest();
    EXPECT_THAT(shown(), ElementsAre("a", "b"));
}

TEST_F(TreeList, AHiddenRowIsUnmarkedAndGoesWithTheOthers) {
    TL_item_s *a = tree->InsertItem(Node::make("a")), *b = tree->InsertItem(Node::make("b"));
    tree->SelectItem(a, true);
    tree->HideItem(a);
    EXPECT_TRUE(tree->GetSelectedItems().empty());
    EXPECT_THAT(shown(), ElementsAre("b"));
    tree->MoveItem(a, TL_root, b);
    EXPECT_THAT(shown(), ElementsAre("b", "a"));
    tree->HideItem(b);
    tree->DeleteAllItems();
    EXPECT_TRUE(tree->GetHiddenItems().empty());
}

TEST_F(TreeList, ARowGoesBeforeAPalettesEntryOfItsName) {
    static std::vector<std::string> opened;
    TNL_tab_s* tab = MT_register_thumbnail_list({.url = "/features.pax", .title = "Library"});
    auto* list = MT_create_thumbnail_list(tab, {.activate = [](auto* list, TNL_place_s place) {
                                              opened.push_back(MT_ask_item_by_index(list, place)->label);
                                          }});
    const int group = MT_insert_group(list, {"my_group"});
    for (const char* name : {"Slot", "Slot", "Slot wide", "Rib"}) MT_insert_item(list, {"Feature", name}, group);
    tree->InsertItem(Node::make("Slot"));
    UI_do("palette Library");
    UI_do("open Slot");
    EXPECT_THAT(shown(), ElementsAre());
    tree->InsertItem(Node::make("Slot")), tree->InsertItem(Node::make("Rib"));
    UI_do("open Slot wide"), UI_do("open Library > Rib");
    EXPECT_THAT(opened, ElementsAre("Slot wide", "Rib"));
    EXPECT_THAT(shown(), ElementsAre("Slot", "Rib"));
    MT_unregister_thumbnail_list(tab);
}

}  // namespace
