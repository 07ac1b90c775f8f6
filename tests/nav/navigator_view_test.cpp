// A view: its rows, group levels and columns, and the layout that it keeps.
#include "corebase/error.h"
#include "corebase/reg.h"
#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"
#include "tests/nav/navigator_fixture.h"
#include "tests/support/automation.h"

using namespace navigator_test;

namespace {

using Relation = std::map<OM::Object*, std::vector<OM::Object*>>;

// Shares nothing with NavigatorItem but the interface, so it shows that views need no more than
// that. It fills just column 0, and it deletes itself when the tree lets go of it, so nobody else
// may delete it.
class OwnRow : public QDTL_node, public INavigatorItem {  // as another library may write one
public:
    void InitCreate(OM::TaggedObject* its_object, TL_tree_list* tree, INavigatorItem* parent) {
        object = its_object;
        item = tree->InsertItem(this, parent->GetTreeItem(), TL_last);
        tree->SetCellText(item, 0, its_object->GetUserObjectName());
    }
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    bool HasObject(const OM::TaggedObject* other) override { return object == other; }
    OM::TaggedObject* GetObject() const override { return object; }
    TL_item_s* GetTreeItem() override { return item; }
    INavigatorItem* GetParentItem() override { return nullptr; }
    UString GetItemText() override { return object->GetUserObjectName(); }
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return true; }
    int IsValidDropSite(TL_tree_list*, TL_cell_t, TL_cell_t) override { return TL_drop_on; }
    bool CanDropItem(INavigatorItem*) override { return true; }
    bool DropItems(const std::vector<INavigatorItem*>& dropped) override {
        for (INavigatorItem* row : dropped) heard.push_back(row->GetItemText().to_locale());
        return true;
    }
    OM::Ref<OM::TaggedObject> object{1, "object"};
    TL_item_s* item = nullptr;
};
const OM::Class<OwnRow, QDTL_node> own_row_class{"QDS::Test::OwnRow", "QDS::Test::Nav", 21};

// A level whose groups and children come from one map that the test fills, and which can be told
// to make rows of the class OwnRow.
class Level : public NavigatorGroupLevel {
public:
    using NavigatorGroupLevel::InitCreate;
    INavigatorItem* DoCreateItem(OM::TaggedObject* object, INavigatorItem* parent) override {
        // Raised for one name, so a single row fails among others that succeed.
        if (object->GetUserObjectName() == "broken") ERROR_raise(1, "test", 0, "No row.");
        if (makes_own_rows) return create<OwnRow>(object, GetView()->GetTreeList(), parent);
        return NavigatorItemFactory::Create(object, GetView(), parent);
    }
    // Looking up an object without an entry adds an empty one, so it counts as having no group.
    std::vector<OM::Object*> GetGroupObjects(OM::TaggedObject* object) override { return related[object]; }
    std::vector<OM::Object*> GetChildObjects(OM::TaggedObject* object) override { return related[object]; }
    void OnInitialize() override {
        heard.push_back(GetGroupLevelName().to_locale());
        NavigatorGroupLevel::OnInitialize();
    }
    Relation related;
    bool makes_own_rows = false;
};
const OM::Class<Level, NavigatorGroupLevel> level_class{"QDS::Test::Level", "QDS::Test::Nav", 20};

class NavigatorViews : public Things {
protected:
    // A thing of the other part: the view does not load it, so here it can appear only through a
    // level.
    Thing* foreign(const char* name) const { return create<Thing>(elsewhere, name); }
    // Opens a further view, which reads the stored layout afresh.
    NavigatorView* open_again() const { return navigator->CreateViews(elsewhere); }

    const tag_t elsewhere = PART_create("Elsewhere", "", PART_metric);
    const std::string key = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Things\All_View_Columns\)";
};

TEST_F(NavigatorViews, AnObjectStandsUnderEachOfItsGroupsAndIsObservedUntilItsLastRowGoes) {
    Thing *left = foreign("left"), *right = foreign("right");
    auto *things = create<Level>(view, "things"), *groups = create<Level>(view, "groups");
    // a stands under right, b under left and right, and c has no group, so it stays at the top.
    groups->related = {{a, {right}}, {b, {left, right}}};
    things->SetParentGroup(groups);
    view->SetGroupLevel(things);
    view->Refresh();
    EXPECT_THAT(rows(), ElementsAre("right", " a", " b", "left", " b", "c"));
    EXPECT_EQ(view->GetGroupLevelByName("groups"), groups);
    EXPECT_EQ(view->GetItem(b)->GetParentItem()->GetObject(), right) << "the topmost, not the oldest";

    // Two rows of b differ when their parents differ. The second row made under left equals the
    // first, and it stays in the tree and is counted below.
    auto* under_left = static_cast<NavigatorItem*>(view->GetItem(left))->GetChildItem(b);
    EXPECT_FALSE(under_left->IsEqual(view->GetItem(b)));
    EXPECT_TRUE(under_left->IsEqual(NavigatorItemFactory::Create(b, view, view->GetItem(left))));
    // Takes one row, the topmost one under right; both rows under left remain and take the new
    // name d.
    view->DeleteItems({b->tag()});
    b->SetName("d");
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("right", " a", "left", " d", " d", "c"));
    // Takes all the rows that are left, so the second call finds none and b is no longer observed.
    EXPECT_TRUE(view->RemoveItem(b));
    EXPECT_FALSE(view->RemoveItem(b) || root->IsObservedObject(b));

    UI_do("expand right");
    // Builds the rows again, b's too, yet keeps right open.
    view->Refresh();
    EXPECT_TRUE(static_cast<NavigatorItem*>(view->GetItem(right))->IsExpanded());
    EXPECT_FALSE(static_cast<NavigatorItem*>(view->GetItem(left))->IsExpanded());
    view->ExpandAllNodes();
    // Things, right, a, b, left, b and c make 7; collapsed, Things, right, left and c make 4.
    EXPECT_EQ(tree->GetShownItems().size(), 7u);
    view->CollapseAllNodes();
    EXPECT_EQ(tree->GetShownItems().size(), 4u) << "the first row stays open";
}

TEST_F(NavigatorViews, LevelsFromTheTopMakeTheChildrenAndOneFailureStopsNoOther) {
    auto* things = create<Level>(view, "things", Level::TopDown);
    auto* pieces = create<Level>(view, "pieces", Level::TopDown);
    // Index 1 is refused while there is no child group at 0.
    EXPECT_THROW(things->SetChildGroup(1, pieces), Error::Exception);
    things->SetChildGroup(0, pieces);
    pieces->related = {{c, {foreign("leg")}}};
    view->SetGroupLevel(things);
    // The row of b fails in DoCreateItem; a and c are still made.
    b->SetName("broken");
    view->Refresh();
    EXPECT_THAT(rows(), ElementsAre("a", "c", " leg"));
    pieces->related[c].push_back(foreign("foot"));
    pieces->UpdateChildItems(c);
    EXPECT_THAT(rows(), ElementsAre("a", "c", " leg", " foot"));
    pieces->SetIsEnabled(false);
    view->Refresh();
    EXPECT_THAT(rows(), ElementsAre("a", "c"));
}

TEST_F(NavigatorViews, LevelsThatNameEachOtherAreInitializedAndDeletedOnce) {
    auto *upper = create<Level>(view, "upper"), *lower = create<Level>(view, "lower");
    lower->SetParentGroup(upper);
    // A ring: upper is its own parent and has lower as child, while lower has upper as parent.
    // Following the links without noting what was visited would not end.
    upper->SetParentGroup(upper);
    upper->SetChildGroup(0, lower);
    lower->Initialize();
    lower->Initialize();
    EXPECT_THAT(heard, ElementsAre("upper", "lower"));
    lower->Reset();
    EXPECT_FALSE(upper->GetIsInitialized() || lower->GetIsInitialized());
    OM_delete_object(lower);
    EXPECT_EQ(TAG_ask_pointer_of_tag(upper->tag()), nullptr);
}

TEST_F(NavigatorViews, ARowMayStandForOtherObjects) {
    auto* row = static_cast<Row*>(view->GetItem(a));
    EXPECT_EQ(tree->GetDisplay(row->GetTreeItem()).icon, "thing");
    // other is set first; HasObject then claims c for a's row as well, so selecting c marks both
    // rows.
    row->other = c;
    row->StandForOtherObjects();
    PSCM_tag_selected(c->tag());
    EXPECT_THAT(rows(), ElementsAre("a*", "b", "c*"));
}

TEST_F(NavigatorViews, RowsOfAnyClassAreFoundMarkedAndRemoved) {
    auto* things = create<Level>(view, "things");
    things->makes_own_rows = true;
    view->SetGroupLevel(things);
    view->Refresh();
    EXPECT_TRUE(view->GetItem(a));
    PSCM_tag_selected(a->tag());
    EXPECT_THAT(rows(), ElementsAre("a*", "b", "c"));

    // A second navigator on the same part with its own rows for the same things, to check that
    // removing a row in one view leaves the other's alone.
    auto* beside = create<ThingNavigator>(root);
    beside->Initialize(part);
    beside->Show();
    NavigatorView* other = beside->GetActiveView();
    auto* its_things = create<Level>(other, "things");
    its_things->makes_own_rows = true;
    other->SetGroupLevel(its_things);
    other->Refresh();
    EXPECT_TRUE(view->RemoveItem(a));
    EXPECT_THAT(rows(), ElementsAre("b", "c"));
    EXPECT_FALSE(view->RemoveItem(a));
    EXPECT_TRUE(other->GetItem(a));
}

TEST_F(NavigatorViews, ARowOfAnyClassCanBeDroppedOnAnother) {
    // Put straight into the tree, past the view, so the drop has to find its target by the
    // interface alone.
    create<OwnRow>(create<Thing>(part, "shelf"), tree, view->GetRootItem());
    UI_do("drop b on shelf");
    EXPECT_THAT(take_heard(), ElementsAre("b"));
    auto* things = create<Level>(view, "things");
    things->makes_own_rows = true;
    view->SetGroupLevel(things);
    view->Refresh();
    UI_do("drop a on c");
    // Contains, because the level has written its own name to heard as well.
    EXPECT_THAT(heard, testing::Contains("a"));
}

TEST_F(NavigatorViews, WhatIsGoneGetsNoRow) {
    const tag_t gone = b->tag();
    OM_delete_object(b);
    UPDATE_do_update();
    // One tag of a deleted object and one that lies far beyond the newest part's; both are passed
    // over.
    view->AddItems({gone, PART_create("Other", "", PART_metric) + 1000});
    EXPECT_THAT(rows(), ElementsAre("a", "c"));
}

TEST_F(NavigatorViews, CellsShowNumbersAsThePartOrTheCallerSays) {
    NavigatorColumn* column = view->GetColumn(1);
    TL_item_s* row = tree->GetRootItem();
    const auto written = [&](double value, const char* format) {
        column->SetItemValueDouble(row, value, format);
        return tree->GetCellText(row, 1);
    };
    // Five places come from the part. A value that rounds to zero gets no minus sign.
    EXPECT_EQ(written(-1e-11, nullptr), "0.00000");
    EXPECT_EQ(written(3.14159, "%.2f"), "3.14");
    // Makes the question for the part's decimal places fail once, and ten places are used instead.
    JAM_fail_next("OrvaneOpen.Preferences.PartUserInterface.GetDecimalPlaces", 1);
    EXPECT_EQ(written(-0.5, nullptr), "-0.5000000000");
    column->SetIntegerDisplayFormat("%03d");
    // Without a format from the caller the column's own counts, so 7 becomes 007.
    column->SetItemValueInteger(row, 7, nullptr);
    EXPECT_EQ(tree->GetCellText(row, 1), "007");
    column->SetItemValueBoolean(row, false);
    EXPECT_EQ(tree->GetCellText(row, 1), "FALSE");
}

TEST_F(NavigatorViews, TheLayoutIsStoredAsTheUserLeftIt) {
    const auto stored = [&] {
        std::string text;
        view->Save();
        REG_ask_binary_string(key, "Column Headers", &text);
        return text;
    };
    view->FindColumn("Type")->Hide();
    UI_do("resize Size 150");
    view->SetFrozenColumns(2);
    // One entry for each column in order of display: title, On or Off, width, with a colon between
    // entries. The hidden Type stays listed, but a removed column drops out.
    EXPECT_EQ(stored(), "Name,On,100:Type,Off,100:Size,On,150");
    EXPECT_EQ(open_again()->GetFrozenColumns(), 2);
    view->SetFrozenColumns(0);
    view->RemoveColumn(view->FindColumn("Type"));
    EXPECT_EQ(stored(), "Name,On,100:Size,On,150");
    EXPECT_EQ(open_again()->GetFrozenColumns(), 1) << "and not the former count";
}

TEST_F(NavigatorViews, OnlyWhatTheUserHasChangedInTheLayoutIsStored) {
    view->Save();
    // Stands in for another session that writes the same key while this view is open.
    const auto others = [&](const char* text) { REG_store_binary_string(key, "Column Headers", text); };
    const auto stored = [&] {
        std::string text;
        view->Save();
        REG_ask_binary_string(key, "Column Headers", &text);
        return text;
    };
    others("Size,On,70:Name,On,100:Type,Off,100");
    REG_store_int(key, "FrozenColumns", 2);
    EXPECT_EQ(stored(), "Size,On,70:Name,On,100:Type,Off,100");
    EXPECT_EQ(open_again()->GetFrozenColumns(), 2);
    // Only Name's width is merged into the text of the others; their order and the other widths
    // stay.
    UI_do("resize Name 150");
    EXPECT_EQ(stored(), "Size,On,70:Name,On,150:Type,Off,100");
    others("Name,On,60:Type,Off,100:Size,On,70");
    EXPECT_EQ(stored(), "Name,On,60:Type,Off,100:Size,On,70") << "his change was stored before";
}

TEST_F(NavigatorViews, UndoOfAColumnChangeLeavesALaterSortAndWidth) {
    UNDO_QD_set_mark(UNDO_visible, "Hide");
    view->FindColumn("Type")->Hide();
    UI_do("sort Size");
    UI_do("resize Name 150");
    // Brings Type back. The sort and the width came after the mark but are not part of what is
    // undone.
    UNDO_undo_latest();
    EXPECT_THAT(header_of(tree), ElementsAre("Name", "Type", "Size"));
    EXPECT_THAT(rows(), ElementsAre("b", "a", "c"));
    TL_column_data_t name;
    tree->GetColumnData(0, &name);
    EXPECT_EQ(name.width, 150);
}

TEST_F(NavigatorViews, AStoredLayoutCountsAsFarAsItIsSound) {
    const Texts standard{"Name", "Type", "Size"};
    // Titles match without regard to case, an unknown title is passed over, a repeated one counts
    // once, and columns not named follow at the end. An entry that is cut short, or has a negative
    // or too large width, makes the whole text void: "Size,On,80:Name,Of" does not even move Size.
    const std::pair<const char*, Texts> cases[] = {{"size,On,80:Name,On,100", {"Size", "Name", "Type"}},
                                                   {"Gone,On,9:Type,On,1:Name,Off,100", {"Type", "Size"}},
                                                   {"Size,On,80:Size,On,80:Type,On,1", {"Size", "Type", "Name"}},
                                                   {"Gone,On,100", standard},
                                                   {"Size,On,80:Name,Of", standard},
                                                   {"Size,Off,-3", standard},
                                                   {"Size,Off,99999999999", standard},
                                                   {":,:,,", standard},
                                                   {"", standard}};
    for (const auto& [text, titles] : cases) {
        REG_store_binary_string(key, "Column Headers", text);
        EXPECT_EQ(header_of(open_again()->GetTreeList()), titles) << text;
    }
}

TEST_F(NavigatorViews, AColumnMovesWithItsCellsAndItsOrderWhateverItsTitle) {
    // The title holds both separators of the stored text, so that text cannot just be split at
    // commas and colons.
    NavigatorColumn* odd = NavigatorColumnFactory::Create(view, "Mass, net: kg", 0, 0, false, nullptr, true, false, 0);
    REG_store_binary_string(key, "Column Headers", "Size,On,80:Mass, net: kg,On,55:Name,On,100");
    view->RestoreColumnLayout();
    EXPECT_THAT(header_of(tree), ElementsAre("Size", "Mass, net: kg", "Name", "Type"));
    EXPECT_EQ(odd->ask_width(), 55);
    UI_do("sort Size");
    b->size = -4;
    c->size = -200;
    // The sort survives the refresh and takes the new sizes; they show in rows() because Size is
    // column 0.
    view->Refresh();
    EXPECT_THAT(rows(), ElementsAre("-200", "-4", "30"));
}

TEST_F(NavigatorViews, AColumnThatLeavesItsCellsEmptyShowsNoFormerOnes) {
    create<Column>(view, "Note", 0, TL_unsorted, false, nullptr, true, false, 0);
    auto* box = create<Thing>(part, "box", 7);
    create<OwnRow>(box, tree, view->GetRootItem());
    REG_store_binary_string(key, "Column Headers", "Name,On,100:Note,On,100:Size,On,100");
    view->RestoreColumnLayout();
    const auto cells_of = [&](Thing* thing) {
        Texts cells;
        for (int column = 0; column < tree->GetColumnCount(); ++column)
            cells.push_back(tree->GetCellText(view->GetItem(thing)->GetTreeItem(), column));
        return cells;
    };
    // Note writes nothing and stays empty. Type is not in the layout, so it comes last, and it
    // shows the name.
    EXPECT_THAT(cells_of(a), ElementsAre("a", "", "30", "a"));
    // First Size stands in column 0, then Note, which writes nothing; the column must then show
    // the name of the row, not the 30 or 7 left from Size.
    for (const char* layout : {"Size,On,100", "Note,On,100"}) {
        REG_store_binary_string(key, "Column Headers", layout);
        view->RestoreColumnLayout();
    }
    EXPECT_EQ(cells_of(a).front(), "a");
    EXPECT_EQ(cells_of(box).front(), "box") << "and not the size that stood there";
    EXPECT_EQ(tree->GetCellText(tree->GetRootItem(), 0), "Things");
}

}  // namespace
