// A navigator: its life, filters, commands, selection and drops.
#include "corebase/error.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorFilter.h"
#include "tests/nav/navigator_fixture.h"

using namespace navigator_test;

namespace {

// A filter that passes things above a limit and writes its name to heard each time it is asked, so
// a test can follow the order of the chain.
class Larger : public NavigatorFilter {
public:
    void InitCreate(const char* name, int its_least) {
        NavigatorFilter::InitCreate(name);
        least = its_least;
    }
    bool DoFilterObject(const OM::Object* object) override {
        heard.push_back(GetName().to_locale());
        // The cast is unchecked, so this filter is for Things alone. The limit itself is rejected:
        // with 10, a size of 30 passes and 10 does not.
        return static_cast<const Thing*>(object)->size > least;
    }
    int least = 0;
};
const OM::Class<Larger, NavigatorFilter> filter_class{"QDS::Test::Larger", "QDS::Test::Nav", 10};

// A command whose answers the test sets from outside: work is its deed, checked its mark and can
// its readiness. work must be set before the command is executed.
class Deed : public NavigatorCommand {
public:
    using NavigatorCommand::InitCreate;
    bool IsChecked(NavigatorView*, NavigatorColumn*) override { return checked; }
    bool CanExecute(NavigatorView* view, NavigatorColumn* column) override {
        return can && NavigatorCommand::CanExecute(view, column);
    }
    bool DoExecute(NavigatorView*, NavigatorColumn* column) override { return work(column); }
    std::function<bool(NavigatorColumn*)> work;
    bool checked = false, can = true;
};
const OM::Class<Deed, NavigatorCommand> deed_class{"QDS::Test::Deed", "QDS::Test::Nav", 11};

class Navigators : public Things {
protected:
    // A null view makes a command that is not tied to one view. The navigator owns the command
    // from AddCommand on and deletes it when it closes.
    Deed* add_deed(NavigatorView* its_view, int id, const char* name) {
        Deed* deed = create<Deed>(its_view, id, name);
        navigator->AddCommand(deed);
        return deed;
    }
    NavigatorView* add_view_of_other_part() { return navigator->CreateViews(PART_create("Other", "", PART_metric)); }
    static bool is_gone(const OM::Object* object) { return !TAG_ask_pointer_of_tag(object->tag()); }
};

TEST_F(Navigators, CloseTakesAllItOwnsAndItCanBeginAgain) {
    EXPECT_THAT(UI_show(), ElementsAre(testing::StartsWith("== Thing Navigator - All ==")));
    auto* filter = create<Larger>("large", 10);
    navigator->AddFilter(filter);
    const std::vector<OM::Object*> owned{view, add_view_of_other_part(), view->GetColumn(0), filter,
                                         add_deed(view, 1, "Deed")};
    navigator->SelectObject(a);
    navigator->Close();
    // SelectObject brought no entry of its own; Close hides the window first and then clears the
    // selection.
    EXPECT_THAT(take_heard(), ElementsAre("hidden", "selection"));
    EXPECT_TRUE(std::ranges::all_of(owned, is_gone));
    EXPECT_FALSE(navigator->IsInitialized() || navigator->FindView(0, 1) || PSCM_is_on_list(a->tag()) ||
                 root->IsObservedObject(a));
    EXPECT_THAT(UI_show(), IsEmpty());
    // Part 0 stands for the root part that the fixture set, as the view is then found under part.
    EXPECT_TRUE(navigator->Initialize(0));
    EXPECT_THAT(rows_of(navigator->FindView(part, 1)->GetTreeList()), ElementsAre("a", "b", "c"));
}

TEST_F(Navigators, OneThatIsDeletedWithoutClosingLeavesNoViewOnAFreedTree) {
    OM_delete_object(navigator);
    // The view outlives its navigator here, but its tree does not; the pointer must be null before
    // the view is deleted in turn.
    EXPECT_EQ(view->GetTreeList(), nullptr);
    EXPECT_FALSE(root->IsObservedObject(a) || root->GetNavigator("things"));
    OM_delete_object(view);
}

TEST_F(Navigators, OneWithoutInitCreateHasNoWindowAndSaysSo) {
    auto* early = OM_create_object<ThingNavigator>();
    const std::function<void()> steps[] = {[=] { early->Show(); },
                                           [=] { early->Hide(); },
                                           [=] { EXPECT_FALSE(early->Initialize(0)); },
                                           [=] { early->CreateViewsForPart(0); },
                                           [=, this] { early->SetActiveView(view); },
                                           [=, this] { early->ShowView(view); },
                                           [=] { early->Close(); }};
    for (const auto& step : steps) {
        step();
        // Taking the assertions empties the list, so each step has to raise its own.
        EXPECT_THAT(take_assertions(), testing::Contains(testing::HasSubstr("m_treeManager != NULL")));
    }
    OM_delete_object(early);
}

TEST_F(Navigators, WhatADerivedClassLeavesOutRaisesAnErrorThatNamesIt) {
    EXPECT_THAT([] { OM_create_object<Navigator>()->CreateViewsForPart(0); },
                testing::ThrowsMessage<Error::Exception>(testing::ContainsRegex(
                    "abstract method Navigator::CreateViews on .* of class QDS::Nav::Navigator$")));
    // The cast matters: the interface is a base within the navigator, so its address may differ
    // from that of the whole object.
    EXPECT_EQ(navigator->GetInterfaceByName("QDS::UI::ISelectionManager"),
              static_cast<UI::ISelectionManager*>(navigator));
    EXPECT_EQ(view->GetInterfaceByTypeInfo(typeid(UI::IObserver))->GetBaseOMObject(), view);
    EXPECT_EQ(view->GetInterfaceByName("QDS::UI::IObservable"), nullptr);
}

TEST_F(Navigators, FiltersAreChainedWhereTheyAreApplied) {
    auto *large = create<Larger>("large", 10), *huge = create<Larger>("huge", 100);
    navigator->AddFilter(large);
    navigator->AddFilter(huge);
    // The sizes are 30, 4 and 200. large passes what is above 10, so a and c remain once filters
    // are applied.
    large->SetIsActive(true);
    EXPECT_EQ(navigator->GetFilteredObjects().size(), 3u) << "not applied yet";
    navigator->SetApplyFilters(0, true);
    EXPECT_THAT(navigator->GetFilteredObjects(), ElementsAre(a->tag(), c->tag()));
    huge->SetIsActive(true);
    // Reversed, huge passes what is not above 100. Chained after large this leaves a alone, since
    // c has 200.
    huge->SetIsReversed(true);
    navigator->Refresh();
    EXPECT_THAT(rows(), ElementsAre("a"));
    heard.clear();
    EXPECT_FALSE(navigator->FilterObject(b));
    EXPECT_THAT(heard, ElementsAre("large")) << "the first that rejects is the last that is asked";
    EXPECT_EQ(navigator->FindFilter("HUGE"), huge);
    EXPECT_EQ(navigator->GetFilter(2), nullptr);
    EXPECT_THAT(take_assertions(), ElementsAre("nIndex < GetNumberOfFilters()"));
}

TEST_F(Navigators, ACommandKeepsItsMarkOnlyWhenItSucceeds) {
    Deed* deed = add_deed(nullptr, 7, "Grow");
    bool succeeds = false;
    int data = 0;
    deed->work = [&](NavigatorColumn* column) {
        EXPECT_EQ(column, view->FindColumn("size"));
        EXPECT_EQ(deed->GetUserData(), &data);
        static_cast<Thing*>(deed->GetTargetItem()->GetObject())->size = 5;
        return succeeds;
    };
    // Column 2 is Size, so the deed gets that column, and b's row as its target.
    const TL_cell_t cell{view->GetItem(b)->GetTreeItem(), 2};
    EXPECT_FALSE(navigator->OnCommand(8, cell, &data));
    // True says that a command with this number was found, not that it succeeded; 8 is unknown and
    // gives false.
    EXPECT_TRUE(navigator->OnCommand(7, cell, &data));
    // The deed had written 5; its failure brings back 4 and removes the mark.
    EXPECT_EQ(b->size, 4);
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
    succeeds = true;
    navigator->OnCommand(7, cell, &data);
    EXPECT_EQ(b->size, 5);
    EXPECT_EQ(UNDO_undo_latest(), "Grow");
    succeeds = false;
    deed->SetIsUndoable(false);
    navigator->OnCommand(7, cell, &data);
    EXPECT_EQ(b->size, 5) << "without a mark nothing is taken back";
}

TEST_F(Navigators, ACommandsErrorIsShownAndUndone) {
    Deed* deed = add_deed(nullptr, 7, "Grow");
    // The return type is written out because the body has no return statement; ERROR_raise leaves
    // by an exception.
    deed->work = [&](NavigatorColumn*) -> bool {
        b->size = 5;
        ERROR_raise(1, "test", 0, "Too large.");
    };
    // The script has to stand ready before Execute, which does not return until the dialog named
    // after the command is answered. Its first step runs while the dialog is up.
    UI_script user{{"Grow",
                    {[&] {
                         EXPECT_THAT(UI_show().back(), testing::HasSubstr("Too large."));
                         EXPECT_FALSE(deed->CanExecute(view, nullptr)) << "while a dialog waits";
                     },
                     "press OK"}}};
    EXPECT_FALSE(deed->Execute(view, nullptr, nullptr));
    EXPECT_EQ(b->size, 4);
}

TEST_F(Navigators, MenuEntriesAreMarkedByTheCommandsOfTheViewsPart) {
    // Four cases: a command without a view, one of this view, one of a second view of the same
    // part and one of another part's view.
    add_deed(nullptr, 1, "checked")->checked = true;
    add_deed(view, 2, "not now")->can = false;
    add_deed(create<View>(navigator, "Second", part, 2), 3, "of another view");
    add_deed(add_view_of_other_part(), 4, "of another part");
    TL_menu_entry_s cascade[] = {{TL_menu_command, 0, 2}, {}};
    TL_menu_entry_s menu[] = {{TL_menu_command, 0, 1},
                              {.kind = TL_menu_cascade, .submenu = cascade},
                              {TL_menu_command, 0, 3},
                              {TL_menu_command, 0, 4},
                              {}};
    view->menu = menu;
    // The result is a marked copy: the flags in menu stay 0, and the caller frees the copy.
    TL_menu_entry_s* marked = view->OnContextMenu(nullptr, nullptr);
    EXPECT_EQ(marked[0].flags, TL_menu_checked);
    EXPECT_EQ(marked[1].submenu->flags, TL_menu_insensitive | TL_menu_unchecked);
    // Command 3 belongs to another view of this part and is hidden. Command 4 is unknown to the
    // part, so its entry stays as it was written.
    EXPECT_EQ(marked[2].flags, TL_menu_hidden);
    EXPECT_EQ(marked[3].flags | menu[0].flags, 0);
    QDTL_free_menu(marked);
    EXPECT_TRUE(navigator->FindCommand(3) && navigator->FindCommandByName("NOT NOW"));
    EXPECT_FALSE(navigator->FindCommand(4));
}

TEST_F(Navigators, FreezingAndResizingReachTheViewsOfOtherParts) {
    NavigatorView* other = add_view_of_other_part();
    NavigatorCommand *freeze = FreezeColumnsFactory::Create(view, 1, "Freeze"),
                     *unfreeze = UnFreezeColumnsFactory::Create(view, 2, "Unfreeze");
    // Writes a letter for each command that a column is offered. After freezing at column 1 the
    // text is "fuf": there unfreezing is offered instead, and the other columns can still be
    // frozen.
    const auto offered = [&] {
        std::string marks;
        for (NavigatorColumn* column : view->GetColumnsRange())
            marks += std::string(freeze->IsAvailable(view, column) ? "f" : "") +
                     (unfreeze->IsAvailable(view, column) ? "u" : "");
        return marks;
    };
    EXPECT_FALSE(freeze->Execute(view, nullptr, nullptr));
    EXPECT_TRUE(freeze->Execute(view, view->GetColumn(1), nullptr));
    EXPECT_EQ(offered(), "fuf");
    EXPECT_EQ(other->GetTreeList()->GetFrozenColumns(), 2);
    EXPECT_TRUE(unfreeze->Execute(view, view->GetColumn(1), nullptr));
    EXPECT_EQ(offered(), "fff");
    EXPECT_EQ(UNDO_undo_latest(), "Unfreeze");
    EXPECT_EQ(tree->GetFrozenColumns(), 2);

    // The width dragged in the shown tree is found in the column of the same title in the other
    // part's view, after that column is saved.
    UI_do("resize Size 150");
    other->FindColumn("Size")->Save();
    EXPECT_EQ(other->FindColumn("Size")->ask_width(), 150);
}

TEST_F(Navigators, RowsAndTheSessionsSelectionFollowEachOther) {
    PSCM_tag_selected(a->tag());
    EXPECT_THAT(rows(), ElementsAre("a*", "b", "c"));
    heard.clear();
    UI_do("select b to c");
    EXPECT_THAT(take_heard(), ElementsAre("selection")) << "once, and not for its own echoes";
    EXPECT_TRUE(!PSCM_is_on_list(a->tag()) && PSCM_is_on_list(b->tag()) && PSCM_is_on_list(c->tag()));
    EXPECT_TRUE(navigator->DeselectObject(b));
    // Each of these changes nothing and so gives false: b is already out, c already in, and null
    // is no object.
    EXPECT_FALSE(navigator->DeselectObject(b) || navigator->SelectObject(c) || navigator->SelectObject(nullptr));
    // Filled beforehand to show that GetSelectedObjects appends and does not clear.
    std::vector<tag_t> tags{part};
    navigator->GetSelectedObjects(tags);
    EXPECT_THAT(tags, ElementsAre(part, c->tag()));
    PSCM_remove_all_objects(-1);
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));
    EXPECT_EQ(navigator->GetSelectionCount(), 0);
    UI_do("select a to c");
    navigator->DeselectAll();
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));

    // This name is the one IsPrivateSelection looks for, so a is selected here but kept off the
    // session's list.
    a->SetName("private");
    EXPECT_TRUE(navigator->SelectObject(a));
    EXPECT_FALSE(PSCM_is_on_list(a->tag()));
}

TEST_F(Navigators, ASuspendedSelectionIsNotFollowedAndARebuiltOneIsToldAgain) {
    // While the session's selection is stopped, the row of a stays marked although the session now
    // holds b. Resuming leaves it at that; a rebuilt selection gets a added again. In both rounds
    // c, selected afterwards, is followed.
    for (const auto [stop, go_on] : {std::pair(PSCM_suspended, PSCM_resumed), {PSCM_switched_off, PSCM_rebuilt}}) {
        UI_do("select a");
        PSCM_notify(stop);
        PSCM_remove_all_objects(-1);
        PSCM_tag_selected(b->tag());
        EXPECT_THAT(rows(), ElementsAre("a*", "b", "c"));
        PSCM_notify(go_on);
        EXPECT_EQ(PSCM_is_on_list(a->tag()), go_on == PSCM_rebuilt);
        PSCM_tag_selected(c->tag());
        EXPECT_THAT(rows(), ElementsAre("a*", "b", "c*"));
    }
}

TEST_F(Navigators, ADropIsKeptRefusedOrUndone) {
    // b is refused, c fails after a has been renamed, and anything else renames a and is kept.
    Row::on_drop = [&](INavigatorItem* dropped) {
        heard.push_back(dropped->GetItemText().to_locale());
        if (dropped->GetObject() == b) return false;
        a->SetName("dropped");
        if (dropped->GetObject() == c) ERROR_raise(1, "test", 0, "No.");
        return true;
    };
    EXPECT_THROW(UI_do("drop a on a"), UI_refused);
    EXPECT_THROW(UI_do("drop c on b"), Error::Severe);
    EXPECT_EQ(a->GetName(), "a");
    // b is selected first, so it is offered first; its refusal ends the drop before a is reached.
    UI_do("select b and a");
    heard.clear();
    UI_do("drop a on c");
    EXPECT_THAT(heard, ElementsAre("b")) << "the selection goes along, up to the first refusal";
    EXPECT_EQ(UNDO_QD_ask_latest_mark(), UNDO_no_mark);
    UI_do("unselect b");
    UI_do("drop a on c");
    // The drop has run the update itself, as the new name already shows.
    EXPECT_THAT(rows(), ElementsAre("dropped*", "b", "c"));
    EXPECT_EQ(UNDO_undo_latest(), "Drag and Drop");
}

TEST_F(Navigators, RowsThatAreDraggedOutHandOverTheirTags) {
    // Four items: the root, then a, b and c. The first call offers just the root, which has no
    // object to hand over.
    std::vector<TL_item_s*> items = tree->GetAllItems();
    int formats = 0, *sizes = nullptr;
    char** names = nullptr;
    void** data = nullptr;
    EXPECT_EQ(navigator->OnExtDragStart(tree, 1, items.data(), 0, &formats, &names, &sizes, &data), 0);
    ASSERT_EQ(navigator->OnExtDragStart(tree, 4, items.data(), 0, &formats, &names, &sizes, &data), 4);
    EXPECT_EQ(formats, 1);
    EXPECT_STREQ(names[0], "Navigator Search");
    // Three tags of four bytes each; the root adds none.
    ASSERT_EQ(sizes[0], 12);
    EXPECT_EQ(static_cast<tag_t*>(data[0])[2], c->tag());
    // The list is filled before the first block is freed, so names[0] and data[0] can still be
    // read. All five blocks belong to the caller.
    for (void* block : std::initializer_list<void*>{names[0], names, sizes, data[0], data}) SM_free(block);
}

// ---- In a dialog ----
class InDialog : public NavigatorDialog {
public:
    using NavigatorDialog::InitCreate;
    // Makes two views with different columns for one part. Tree and titles are set before
    // OnInitialUpdate, which builds on them; view 1 is returned and becomes the active one.
    NavigatorView* CreateViews(tag_t part) override {
        for (const int id : {1, 2}) {
            View* view = create<View>(this, "View", part, id);
            view->titles = id == 1 ? Texts{"Name", "Type"} : Texts{"Size"};
            if (gives_tree) view->SetTreeList(GetTreeList());
            view->OnInitialUpdate();
        }
        return FindView(part, 1);
    }
    // When false, the views are not given the dialog's tree at first and move into it when they
    // become active.
    bool gives_tree = true;
};
const OM::Class<InDialog, NavigatorDialog> dialog_class{"QDS::Test::InDialog", "QDS::Test::Nav", 12};

TEST_F(Navigators, OneForADialogSaysThatItWasntGivenOne) {
    auto* early = OM_create_object<InDialog>();
    EXPECT_FALSE(early->Initialize(part));
    early->Close();
    EXPECT_THAT(take_assertions(), testing::Contains(testing::HasSubstr("m_treeManager != NULL")));
    OM_delete_object(early);
}

TEST_F(Navigators, AViewThatMovesIntoADialogLeavesNoRowsBehind) {
    navigator->Close();
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Choose", {{MT_TREE}});
    MT_manage_persistent_dialog(dialog);
    auto* inside = create<InDialog>(dialog, 0);
    inside->gives_tree = false;
    ASSERT_TRUE(inside->Initialize(part));
    for (const int id : {1, 2}) {
        NavigatorView* shown = inside->FindView(part, id);
        inside->SetActiveView(shown);
        EXPECT_EQ(TL_tree_list::GetTreeOfItem(shown->GetItem(a)->GetTreeItem()), inside->GetTreeList());
        // Three rows each time: those of the view shown before must have left the shared tree.
        EXPECT_THAT(rows_of(inside->GetTreeList()), testing::SizeIs(3));
    }
    inside->Close();
    OM_delete_object(inside);
    MT_delete_persistent_dialog(dialog);
}

TEST_F(Navigators, ViewsTakeTurnsInTheTreeOfADialog) {
    navigator->Close();
    DLG_cb_data_s* dialog = MT_create_persistent_dialog("", "Choose", {{MT_TREE}});
    MT_manage_persistent_dialog(dialog);
    auto* inside = create<InDialog>(dialog, 0);
    tree = inside->GetTreeList();
    ASSERT_TRUE(inside->Initialize(part));
    EXPECT_THAT(header_of(tree), ElementsAre("Name", "Type"));
    UI_do("expand Things");
    UI_do("select b");
    EXPECT_THAT(rows(), ElementsAre("a", "b*", "c"));
    // The mark in this dialog's tree stays there: neither the navigator nor the session counts b
    // as selected.
    EXPECT_FALSE(inside->IsSelected(b) || PSCM_is_on_list(b->tag()));

    inside->GetActiveView()->FindColumn("Type")->Hide();
    UI_do("resize Name 250");
    inside->SetActiveView(inside->FindView(part, 2));
    EXPECT_THAT(header_of(tree), ElementsAre("Size"));
    UI_do("sort Size");
    // Size is now column 0, so rows() shows the sizes; as numbers 4 comes before 30, where text
    // would put 200 first.
    EXPECT_THAT(rows(), ElementsAre("4", "30", "200"));
    inside->Save();
    inside->SetActiveView(inside->FindView(part, 1));
    EXPECT_THAT(header_of(tree), ElementsAre("Name")) << "as the user left it";
    UI_do("resize Name");
    EXPECT_EQ(UI_take_answers(), "Name is 250 pixels wide.\nName is 250 pixels wide.\n") << "before and after";
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));

    const tag_t other = PART_create("Other", "", PART_metric);
    inside->CreateViewsForPart(other);
    inside->SetActiveView(inside->FindView(part, 1));
    inside->RemoveViewsForPart(other);
    EXPECT_THAT(header_of(tree), ElementsAre("Name"));
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));

    MT_delete_persistent_dialog(dialog);  // before the navigator that stands in it
    UI_do("show");
    EXPECT_EQ(inside->GetTreeList(), nullptr);
    inside->Close();
    OM_delete_object(inside);
}

}  // namespace
