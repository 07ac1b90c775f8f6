// The module root: how changes of the model, undo and closing parts reach navigators and their rows.
#include "corebase/error.h"
#include "corebase/om_class_id.h"
#include "corebase/reg.h"
#include "prefstore/pman.h"
#include "tests/nav/navigator_fixture.h"

using namespace navigator_test;

namespace {

// An observer that spoils the object it is told about and then raises an error, so a test can see
// whether the spoiled size is taken back. It fails as often as failures says and stays quiet
// afterwards.
class Clumsy : public OM::MethodicObject, public UI::IObserver {
public:
    void OnNotification(const UI::IObservable*, const std::vector<OM::Object*>& news) override {
        // The count goes down on each call: with 1 the first call raises and the second returns
        // here.
        if (failures-- <= 0) return;
        static_cast<Thing*>(static_cast<UI::Notification*>(news[0])->GetObject())->size = -1;
        ERROR_raise(1, "test", 0, "Clumsy.");
    }
    int failures = 1000;
};
const OM::Class<Clumsy, OM::MethodicObject> clumsy_class{"QDS::Test::Clumsy", "QDS::Test::Nav", 30};

using NavigatorRoot = Things;

TEST_F(NavigatorRoot, ObserversHearOfTheirObjectsAndClassesAlone) {
    root->ObserveObject(navigator, a);
    // Observed twice, yet the rename below is told once.
    root->ObserveObject(navigator, a);
    root->ObserveObject(navigator, b);
    root->ObserveClass(navigator, OM_ask_class_id<Thing>());
    root->ObserveClass(navigator, OM_ask_class_id<DisplayableObject>());
    a->SetName("renamed");
    c->size = 1;
    create<Thing>(part, "d");
    UPDATE_log_entity_to_delete(b->tag());
    UPDATE_do_update();
    // The deletion comes first, then the change, then the creation. d is told twice because both
    // its class and its base class are observed; the new size of c is not told, although its class
    // is observed.
    EXPECT_THAT(take_heard(), ElementsAre("gone b", "changed renamed by name", "new d", "new d"));
    root->UnObserveObject(navigator, a);
    a->size = 1;
    UPDATE_do_update();
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_TRUE(root->IsObservedObject(a)) << "by the view";
}

TEST_F(NavigatorRoot, JustTheRowsThatAreConcernedChangeAndUndoBringsThemBack) {
    root->ObserveClass(view, OM_ask_class_id<Thing>());
    // Kept to compare the pointer at the end: c's row must survive both the edit and the undo
    // without being rebuilt.
    INavigatorItem* untouched = view->GetItem(c);
    UI_do("select b");
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    a->SetName("renamed");
    create<Thing>(part, "d");
    // Belongs to another part, so the view gives it no row although its class is observed.
    create<Thing>(PART_create("Other", "", PART_metric), "foreign");
    UPDATE_log_entity_to_delete(b->tag());
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("renamed", "c", "d*"));
    EXPECT_EQ(navigator->GetSelectionCount(), 0);
    EXPECT_TRUE(UPDATE_is_list_empty()) << "rows are no change to the model";
    UNDO_undo_latest();
    OM_sweep();
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));
    b->SetName("back");
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("a", "back", "c"));
    EXPECT_EQ(view->GetItem(c), untouched);
}

TEST_F(NavigatorRoot, UndoToBeforeAViewWasOpenedShowsTheModelAsItIsThen) {
    navigator->Close();
    // Set while no view is open, so the undo goes back past the opening of the view made below.
    UNDO_QD_set_mark(UNDO_visible, "Edit");
    OM_delete_object(a);
    create<Thing>(part, "d");
    UPDATE_do_update();
    navigator->Initialize(part);
    tree = navigator->GetActiveView()->GetTreeList();
    UNDO_undo_latest();
    OM_sweep();
    b->SetName("still observed");
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("a", "still observed", "c"));
    navigator->Close();
    OM_delete_object(navigator);
    OM_delete_object(root);  // asserts that nothing is left
}

TEST_F(NavigatorRoot, ABroadChangeIsNotToldButRefreshesAtTheEndOfTheUpdate) {
    root->ObserveObject(navigator, a);
    create<Thing>(part, "d");
    // These flags do not reach the navigator as a change of a; they lead to a refresh at the next
    // update, which also brings in d.
    root->NotifyObjectChanged(a, OM::ChangedFlags(2));
    EXPECT_THAT(heard, IsEmpty());
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c", "d"));
    EXPECT_FALSE(root->GetRefreshFlag());
    // Told at once, without waiting for an update. The deletion notice takes a's row away although
    // a itself still exists.
    root->NotifyObjectChanged(a, OM::ChangedFlags(UPDATE_name_change));
    root->NotifyObjectDeleted(a);
    EXPECT_THAT(heard, ElementsAre("changed a by name", "gone a"));
    EXPECT_THAT(rows(), ElementsAre("b", "c", "d"));
}

TEST_F(NavigatorRoot, ANavigatorTellsAllObserversAndSelectsWhatItCreated) {
    root->RegisterObserver(navigator);
    // Notify only spreads the news: b is still in the model, yet its row goes.
    navigator->Notify(b, UI::Notification::ObjectDeleted);
    Thing* made = create<Thing>(part, "d");
    navigator->Notify(made, UI::Notification::ObjectCreated);
    EXPECT_THAT(heard, ElementsAre("gone b", "new d"));
    EXPECT_THAT(rows(), ElementsAre("a", "c", "d*"));
    EXPECT_TRUE(PSCM_is_on_list(made->tag()));
}

TEST_F(NavigatorRoot, WhatAFailingObserverDidIsTakenBackAndTheUpdateGoesOn) {
    Thing* watched = create<Thing>(part, "watched", 1);
    UPDATE_do_update();
    root->ObserveObject(OM_create_object<Clumsy>(), watched);
    watched->size = 2;
    EXPECT_EQ(UPDATE_do_update(), 0);
    // Clumsy's -1 is gone, while the 2 that caused the notice stays.
    EXPECT_EQ(watched->size, 2);
    a->SetName("renamed");
    root->UnObserveObject(view, watched);
    OM_delete_object(watched);
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("renamed", "b", "c"));
}

TEST_F(NavigatorRoot, OneFailureCostsNobodyTheNewsOfTheUpdate) {
    auto* clumsy = OM_create_object<Clumsy>();
    clumsy->failures = 1;
    root->ObserveObject(clumsy, a);
    a->SetName("a2");
    b->SetName("b2");
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("a2", "b2", "c"));
    // Enough to make each later notice to Clumsy fail, while the navigator, which observes the
    // same class, must still hear of both things.
    clumsy->failures = 1000;
    root->ObserveClass(clumsy, OM_ask_class_id<Thing>());
    root->ObserveClass(navigator, OM_ask_class_id<Thing>());
    for (const char* name : {"d", "e"}) create<Thing>(part, name);
    UPDATE_do_update();
    EXPECT_THAT(take_heard(), ElementsAre("new d", "new e"));
    // A second update stays silent, so news that met a failure is not sent again.
    UPDATE_do_update();
    EXPECT_THAT(heard, IsEmpty());
}

TEST_F(NavigatorRoot, AClosingPartTakesItsViewsOrTheWholeNavigator) {
    const tag_t other = PART_create("Other", "", PART_metric), unconcerned = PART_create("Third", "", PART_metric);
    create<Thing>(other, "foreign");
    navigator->CreateViews(other);
    PART_close(other);
    EXPECT_THAT(heard, ElementsAre("closing"));
    EXPECT_EQ(navigator->FindView(other, 1), nullptr);
    navigator->SetDestroyOnPartClose(true);
    PART_close(unconcerned);
    EXPECT_EQ(root->GetNavigator("THINGS")->GetActiveView(), view);
    // The tags are noted first because the pointers are no good once the part has closed.
    const tag_t navigator_tag = navigator->tag(), root_tag = root->tag();
    PART_close(part);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(navigator_tag) || TAG_ask_pointer_of_tag(root_tag));
    UPDATE_do_update();
}

TEST_F(NavigatorRoot, LayoutsAreSavedAtExitWhenTheUserPrefersThat) {
    const std::string key = R"(HKEY_CURRENT_USER\Software\Quadrel Solutions\###\@@@@\General\Things\All_View_Columns\)";
    // False must come first: a layout stored in the true round would still be found afterwards.
    for (const bool preferred : {false, true}) {
        PMAN_set("QD_saveLayoutAtExit", preferred);
        CALLBACK_call_list(CALLBACK_add_reason("QDII: bui session store before exit"), nullptr);
        std::string text;
        EXPECT_EQ(REG_ask_binary_string(key, "Column Headers", &text) == 0, preferred);
    }
}

TEST_F(NavigatorRoot, OneThatIsDeletedTooEarlySaysWhatIsLeft) {
    root->ObserveClass(view, OM_ask_class_id<Thing>());
    OM_delete_object(root);
    // The navigator and the observations of the view are still registered, hence the assertions;
    // the last one is matched by its beginning only.
    EXPECT_THAT(
        take_assertions(),
        ElementsAre("m_observers->ask_size() == 0", "OM_ask_link_count(this, m_objectsAttId) == 0",
                    "OM_ask_link_count(this, m_navigatorsAttId) == 0", testing::StartsWith("nClassElements == 0")));
    // With the root gone nobody passes the rename on, so the row keeps its old text.
    a->SetName("unheard");
    UPDATE_do_update();
    EXPECT_THAT(rows(), ElementsAre("a", "b", "c"));
}

}  // namespace
