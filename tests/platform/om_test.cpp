// The promises of the object store, each told once, and random work that must read as before after every undo.
#include "corebase/om.h"

#include <gmock/gmock.h>

#include <random>
#include <set>

#include "corebase/memory_statistics.h"
#include "corebase/om_log.h"
#include "tests/support/checks.h"

using namespace QDS::OM;
using testing::ElementsAre;
using testing::UnorderedElementsAre;

namespace {

class Navigator : public TaggedObject {};

class View : public TaggedObject {
public:
    String m_name{27, "m_name"};
    Value<int> m_viewID{28, "m_viewID", -1};
    Ref<Navigator> m_navigator{30, "m_navigator"};
    Array<int> m_widths{34, "m_widths"};
    LinkSet<Object> m_observed{35, "m_observed"};
    RefArray<Object> m_history{36, "m_history"};
    Value<bool> m_active{37, "m_active", false, not_undoable};
    Ref<Object> m_pointed_at{38, "m_pointed_at", not_undoable};

    static inline std::function<void(View*)> asked_to_go, destroying, outliving;
    static inline std::function<void(View*, AttributeId, Object*)> reference_deleted;
    int outlived = 0;

    void destroy() override {
        if (asked_to_go) asked_to_go(this);
    }
    void cascade_destroy() override {
        if (destroying) destroying(this);
    }
    void on_reference_deleted(Object*, AttributeId attribute, Object* referenced, int*) override {
        if (reference_deleted) reference_deleted(this, attribute, referenced);
    }
    void on_outlived_undo() override {
        ++outlived;
        if (outliving) outliving(this);
    }
};
class Window : public View {};
class Stub : public View {
    bool outlives_undo() override { return true; }
};
class Listing : public View {};

const Class<Navigator, TaggedObject> navigator_class{"QDS::Test::Navigator", "QDS::Test", 1};
const Class<View, TaggedObject> view_class{"QDS::Test::View", "QDS::Test", 2};
const Class<Window, View> window_class{"QDS::Test::Window", "QDS::Test", 3, ordinary | window};
const Class<Stub, View> stub_class{"QDS::Test::Stub", "QDS::Test", 4, ordinary | on_demand};
const Class<Listing, View> listing_class{"QDS::Test::Listing", "QDS::Test", 7, ordinary | window | follower};

std::vector<std::pair<Object*, int>> referrers_of(const Object* object) {
    std::vector<std::pair<Object*, int>> result;
    for (const Referrer& referrer : object->referrers())
        result.emplace_back(referrer.object, referrer.attribute->id & 0xffff);
    return result;
}
auto by(Object* object, int attribute) { return std::pair(object, attribute); }

class ObjectStore : public testing::Test {
protected:
    void TearDown() override {
        View::asked_to_go = View::destroying = nullptr;
        View::reference_deleted = nullptr;
    }
    Navigator* navigator = OM_create_object<Navigator>();
    Navigator* other = OM_create_object<Navigator>();
    View* view = OM_create_object<View>();
};

TEST_F(ObjectStore, UndoRestoresEveryKindOfAttribute) {
    view->m_name = "a first name that is long enough for the heap";
    view->m_navigator = navigator;
    view->m_widths = {0, 0, 80};
    view->m_observed.add(navigator), view->m_observed.add(other), view->m_observed.add(view);
    view->m_history = {other, navigator};
    const mark_t mark = set_mark();
    for (int i = 0; i < 3; ++i) {
        view->m_name = "a second name that is long enough for the heap";
        view->m_viewID = i;
        view->m_navigator = other;
        view->m_widths.edit()[0] = i;
        view->m_history = {view};
    }
    EXPECT_TRUE(view->m_observed.remove(other));
    EXPECT_FALSE(view->m_observed.remove(other));
    EXPECT_TRUE(view->m_observed.remove(navigator) && view->m_observed.add(navigator));
    view->m_active = true;

    undo_to(mark);
    EXPECT_EQ(view->m_name.get(), "a first name that is long enough for the heap");
    EXPECT_EQ(view->m_viewID, -1);
    EXPECT_THAT(view->m_widths.get(), ElementsAre(0, 0, 80));
    EXPECT_THAT(view->m_observed.all(), ElementsAre(navigator, other, view));
    EXPECT_THAT(view->m_history.get(), ElementsAre(other, navigator));
    EXPECT_TRUE(view->m_active);
    EXPECT_THAT(referrers_of(navigator), UnorderedElementsAre(by(view, 30), by(view, 35), by(view, 36)));
    EXPECT_THAT(referrers_of(other), UnorderedElementsAre(by(view, 35), by(view, 36)));
}

TEST_F(ObjectStore, TellsWhoAsksByAnAttributeThatNobodyHas) {
    view->m_navigator = navigator;
    EXPECT_THAT(OM_ask_referrers<View>(navigator, "m_navigator"), ElementsAre(view));
    EXPECT_THAT(OM_ask_referrers<TaggedObject>(navigator, "m_navigator"), ElementsAre(view));
    EXPECT_THAT(take_assertions(), testing::IsEmpty());
    OM_ask_referrers<View>(navigator, "navigator");
    OM_ask_referrers<Navigator>(navigator, "m_navigator");
    EXPECT_EQ(take_assertions().size(), 2u);
}

TEST_F(ObjectStore, DeletedObjectsComeBackInPlaceWithTheirReferences) {
    view->m_navigator = navigator;
    view->m_history = {navigator};
    const tag_t tag = view->tag();
    const mark_t mark = set_mark();
    OM_delete_object(view);
    OM_delete_object(navigator);
    EXPECT_EQ(TAG_ask_pointer_of_tag(tag), nullptr);
    OM_sweep();
    undo_to(mark);
    EXPECT_EQ(TAG_ask<View>(tag), view);
    EXPECT_EQ(view->m_navigator, navigator);
    OM_delete_object(navigator);
    EXPECT_FALSE(view->m_navigator);
    EXPECT_THAT(view->m_history.get(), ElementsAre(nullptr));
}

TEST_F(ObjectStore, UndoingACreationClearsReferencesAndNeverReusesTags) {
    const mark_t mark = set_mark();
    auto* born = OM_create_object<Navigator>();
    const tag_t tag = born->tag();
    view->m_navigator = born;
    view->m_pointed_at = born;
    undo_to(mark);
    OM_sweep();
    EXPECT_FALSE(TAG_ask_pointer_of_tag(tag));
    EXPECT_FALSE(view->m_pointed_at);
    EXPECT_GT(OM_create_object<Navigator>()->tag(), tag);
}

TEST_F(ObjectStore, NestedMarksMergeIntoTheOneBefore) {
    view->m_viewID = 0;
    const mark_t outer = set_mark();
    view->m_viewID = 1;
    const mark_t inner = set_mark();
    view->m_viewID = 2;
    undo_to(inner);
    EXPECT_EQ(view->m_viewID, 1);
    view->m_viewID = 3;
    view->m_name = "inner";
    OM_delete_object(other);
    delete_mark(inner);
    EXPECT_EQ(view->m_viewID, 3);
    undo_to(outer);
    EXPECT_EQ(view->m_viewID, 0);
    EXPECT_EQ(view->m_name.get(), "");
    EXPECT_EQ(TAG_ask_pointer_of_tag(other->tag()), other);
}

TEST_F(ObjectStore, CallbacksOfADeletionMayDeleteMoreAndMayRefuse) {
    auto* second = OM_create_object<View>();
    view->m_navigator = navigator, second->m_navigator = navigator;
    const mark_t mark = set_mark();
    std::vector<AttributeId> told;
    View::reference_deleted = [&](View* holder, AttributeId attribute, Object*) {
        told.push_back(attribute);
        OM_delete_object(holder == view ? second : view);  // the one that would be told next
        OM_delete_object(holder);
        holder->m_viewID = 98;
    };
    OM_delete_object(navigator);
    EXPECT_THAT(told, ElementsAre(view->m_navigator.id()));
    View::reference_deleted = nullptr;
    OM_sweep();
    undo_to(mark);
    EXPECT_EQ(view->m_viewID, -1);
    EXPECT_THAT(referrers_of(navigator), UnorderedElementsAre(by(view, 30), by(second, 30)));

    View::destroying = [](View*) { throw std::runtime_error("still needed"); };
    EXPECT_THROW(OM_delete_object(view), std::runtime_error);
    EXPECT_EQ(TAG_ask_pointer_of_tag(view->tag()), view);
}

TEST_F(ObjectStore, TwoThatDeleteEachOtherGoOnce) {
    auto* second = OM_create_object<View>();
    int asked = 0;
    View::asked_to_go = [&](View* one) { ++asked, OM_delete_object(one == view ? second : view); };
    const mark_t mark = set_mark();
    OM_delete_object(view);
    EXPECT_EQ(asked, 2);
    undo_to(mark);
    EXPECT_TRUE(TAG_ask_pointer_of_tag(view->tag()) && TAG_ask_pointer_of_tag(second->tag()));

    View::asked_to_go = [](View*) { throw std::runtime_error("still needed"); };
    EXPECT_THROW(OM_delete_object(view), std::runtime_error);
    EXPECT_FALSE(view->is_being_deleted());
}

TEST_F(ObjectStore, CallbacksOfAnUndoMayDeleteWhatHasComeBackAndSetNoMarks) {
    view->m_navigator = navigator;
    const mark_t mark = set_mark();
    view->m_viewID = 1;
    add_step({[&] { OM_delete_object(navigator); }});
    add_step({[] { set_mark(); }});
    OM_delete_object(navigator);
    set_mark();
    view->m_name = "later";
    undo_to(mark);
    EXPECT_EQ(view->m_viewID, -1);
    EXPECT_EQ(view->m_name.get(), "");
    EXPECT_FALSE(view->m_navigator);
    OM_sweep();
    delete_mark(mark);
    OM_sweep();
}

TEST_F(ObjectStore, WhatCameAndWentInOneStepIsNeverReferredToAgain) {
    const mark_t mark = set_mark();
    auto* born = OM_create_object<Navigator>();
    auto* stub = OM_create_object<Stub>();
    stub->m_navigator = born;
    stub->m_history = {born};
    made_on_demand(*stub);
    OM_delete_object(born);
    OM_sweep();
    undo_to(mark);
    EXPECT_FALSE(stub->m_navigator);
    EXPECT_THAT(stub->m_history.get(), ElementsAre(nullptr));
}

TEST_F(ObjectStore, OnlyWhatIsStillDifferentCountsAsAChange) {
    view->m_name = "a name";
    view->m_widths = {1, 2};
    view->m_observed.add(navigator);
    view->m_history = {other};
    const auto changes = [&](const std::function<void()>& work) {
        const mark_t mark = set_mark();
        work();
        const bool changes = has_changes(mark);
        undo_to(mark);
        delete_mark(mark);
        return changes;
    };
    const auto make_stub = [&] {
        auto* stub = OM_create_object<Stub>();
        stub->m_observed.add(navigator);
        made_on_demand(*stub);
        return stub;
    };
    const std::pair<const char*, std::function<void()>> no_changes[] = {
        {"nothing", [] {}},
        {"the same again",
         [&] {
             view->m_name = "a name", view->m_widths = {1, 2}, view->m_history = {other};
         }},
        {"there and back", [&] { view->m_viewID = 5, view->m_viewID = -1; }},
        {"came and went", [&] { OM_delete_object(OM_create_object<Navigator>()); }},
        {"in and out", [&] { view->m_observed.add(other), view->m_observed.remove(other); }},
        {"in and out, by a mark within",
         [&] {
             const mark_t inner = set_mark();
             view->m_observed.add(other), view->m_viewID = 5;
             delete_mark(inner);
             view->m_observed.remove(other), view->m_viewID = -1;
         }},
        {"what is made on demand", [&] { make_stub(); }},
        {"a window", [] { OM_create_object<Window>()->m_viewID = 5; }},
        {"a follower", [] { add_follower([] {}); }}};
    for (const auto& [what, work] : no_changes) EXPECT_FALSE(changes(work)) << what;

    const std::pair<const char*, std::function<void()>> real_changes[] = {
        {"a value", [&] { view->m_viewID = 5; }},
        {"part of one", [&] { view->m_widths.edit()[1] = 3; }},
        {"a reference", [&] { view->m_navigator = navigator; }},
        {"a row of them",
         [&] {
             view->m_history = {other, other};
         }},
        {"one more", [&] { view->m_observed.add(other); }},
        {"one less", [&] { view->m_observed.remove(navigator); }},
        {"a new object", [] { OM_create_object<Navigator>(); }},
        {"a value of what was made on demand", [&] { make_stub()->m_viewID = 5; }},
        {"one less in what was made on demand", [&] { make_stub()->m_observed.remove(navigator); }},
        {"a deleted one", [&] { OM_delete_object(other); }},
        {"anything else that undo takes back", [] { add_step({[] {}}); }}};
    for (const auto& [what, work] : real_changes) EXPECT_TRUE(changes(work)) << what;
}

TEST_F(ObjectStore, UndoToBeforeAWindowWasOpenedLeavesTheWindowAsItIsAndClosedOnesStayClosed) {
    const mark_t before = set_mark();
    auto* window = OM_create_object<Window>();
    auto* row = OM_create_object<View>();
    row->belong_to(*window);
    window->m_observed.add(row);
    auto* feature = OM_create_object<Navigator>();
    row->m_navigator = feature;
    const mark_t after = set_mark();
    window->m_viewID = 5;
    auto* gone = OM_create_object<View>();
    gone->belong_to(*window);
    window->m_observed.add(gone);

    undo_to(after);  // the window was there: it is undone like everything else
    EXPECT_EQ(window->m_viewID, -1);
    EXPECT_THAT(window->m_observed.all(), ElementsAre(row));
    EXPECT_EQ(window->outlived, 0);

    set_mark();
    window->m_viewID = 7;
    undo_to(before);
    OM_sweep();
    EXPECT_EQ(window->m_viewID, 7);
    EXPECT_THAT(window->m_observed.all(), ElementsAre(row));
    EXPECT_FALSE(row->m_navigator) << "the feature's creation was undone";
    EXPECT_EQ(window->outlived, 1);
    EXPECT_EQ(row->outlived, 0);

    view->m_observed.add(row), view->m_observed.add(other);
    const mark_t open = set_mark();
    OM_delete_object(row);
    OM_delete_object(window);
    undo_to(open);
    EXPECT_THAT(view->m_observed.all(), ElementsAre(other));
    EXPECT_EQ(view->m_observed.size(), 1u);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(window->tag()));
    EXPECT_FALSE(TAG_ask_pointer_of_tag(row->tag()));
}

TEST_F(ObjectStore, ClassesKnowTheirNamesParentsAndAttributes) {
    const ClassInfo& info = OM_create_object<Window>()->om_class();
    EXPECT_STREQ(info.name, "QDS::Test::Window");
    EXPECT_EQ(info.attributes.size(), 8u);
    EXPECT_TRUE(IsSubClass(info, view->om_class()));
    EXPECT_FALSE(IsSubClass(view->om_class(), info));
    EXPECT_THROW(View on_the_stack, std::logic_error);
    class Namesake : public TaggedObject {};
    EXPECT_THROW((Class<Namesake, TaggedObject>("QDS::Test::View", "QDS::Test", 2)), std::logic_error);
}

class SplitView : public View {
public:
    Ref<Object> m_twin{30, "m_twin"};  // the number of m_navigator
};
const Class<SplitView, View> split_view_class{"QDS::Test::SplitView", "QDS::Test", 6};

TEST_F(ObjectStore, TellsAttributesWithOneNumberApart) {
    auto* split = OM_create_object<SplitView>();
    split->m_twin = other;
    AttributeId told = 0;
    View::reference_deleted = [&](View*, AttributeId attribute, Object*) { told = attribute; };
    OM_delete_object(other);
    EXPECT_EQ(told, split->m_twin.id());
    EXPECT_NE(told, split->m_navigator.id());
}

TEST_F(ObjectStore, ChangesAreListedOnceForTheUpdateCycle) {
    take_changes();
    view->m_viewID = 1, view->m_viewID = 2;
    auto* born = OM_create_object<View>();
    born->m_viewID = 1;
    const tag_t gone = other->tag();
    OM_delete_object(other);
    const Changes changes = take_changes();
    EXPECT_THAT(changes.changed, ElementsAre(view->tag()));
    EXPECT_THAT(changes.created, ElementsAre(born->tag()));
    EXPECT_THAT(changes.deleted, ElementsAre(gone));
    EXPECT_TRUE(take_changes().changed.empty());
}

class Row : public MethodicObject {
public:
    ~Row() override { ++gone; }
    static inline int gone = 0;
};
const Class<Row, MethodicObject> row_class{"QDS::Test::Row", "QDS::Test", 5};

TEST_F(ObjectStore, FreesWhatNoMarkCanBringBack) {
    auto* old = OM_create_object<Row>();
    const mark_t mark = set_mark();
    auto* young = OM_create_object<Row>();
    view->m_pointed_at = young;
    OM_delete_object(old), OM_delete_object(young);
    Row::gone = 0;
    OM_sweep();
    EXPECT_EQ(Row::gone, 1);
    undo_to(mark);
    EXPECT_EQ(TAG_ask_pointer_of_tag(old->tag()), old);
}

TEST_F(ObjectStore, TheOldestMarkFreesWhatItAloneKeepsAlthoughLaterOnesStay) {
    auto* row = OM_create_object<Row>();
    const mark_t oldest = set_mark();
    OM_delete_object(row);
    OM_sweep();
    set_mark();
    view->m_viewID = 1;
    Row::gone = 0;
    OM_sweep();
    EXPECT_EQ(Row::gone, 0);
    delete_mark(oldest);
    OM_sweep();
    EXPECT_EQ(Row::gone, 1);
}

TEST_F(ObjectStore, RedoHasWhatItNeedsUntilItIsForgotten) {
    auto* old = OM_create_object<Row>();
    set_mark();
    view->m_viewID = 1;
    const mark_t mark = set_mark();
    auto* young = OM_create_object<Row>();
    view->m_observed.add(young), view->m_observed.add(old);
    OM_delete_object(old);
    Row::gone = 0;
    for (int i = 0; i < 2; ++i) {
        undo_for_redo(mark), delete_mark(mark);
        OM_sweep();
        EXPECT_TRUE(view->m_observed.empty());
        EXPECT_EQ(TAG_ask_pointer_of_tag(old->tag()), old);
        if (i == 0) redo();
        OM_sweep();
        EXPECT_EQ(Row::gone, 0);
    }
    forget_undone();
    OM_sweep();
    EXPECT_EQ(Row::gone, 1) << "the young one, although a mark remains";
}

TEST_F(ObjectStore, RedoLeavesAloneWhatACallbackOfTheUndoHasDeleted) {
    const tag_t tag = navigator->tag();
    const mark_t mark = set_mark();
    add_step({[&] { OM_delete_object(TAG_ask_pointer_of_tag(tag)); }});
    OM_delete_object(navigator);
    undo_for_redo(mark), delete_mark(mark);
    OM_sweep();
    redo();
    EXPECT_FALSE(TAG_ask_pointer_of_tag(tag));
    undo_to(mark);
    EXPECT_FALSE(TAG_ask_pointer_of_tag(tag));
    forget_undone();
    delete_mark(mark);
    OM_sweep();
}

TEST_F(ObjectStore, RedoneStepsMayNameWhatTheOldestOneHasDeleted) {
    view->m_navigator = navigator;
    const mark_t oldest = set_mark();
    OM_delete_object(view);
    const mark_t later = set_mark();
    OM_delete_object(navigator);  // the dead view loses its reference
    for (const mark_t mark : {later, oldest}) undo_for_redo(mark), delete_mark(mark);
    redo(), redo();
    forget_undone();
    delete_mark(oldest);  // as undo's limit does
    OM_sweep();
    undo_to(later);
    EXPECT_EQ(TAG_ask_pointer_of_tag(navigator->tag()), navigator);
    delete_mark(later);
}

TEST_F(ObjectStore, WhatAWindowMakesWhenItHasOutlivedAnUndoSurvivesTheNextOnes) {
    const mark_t first = set_mark();
    view->m_viewID = 1;
    const mark_t second = set_mark();
    view->m_viewID = 2;
    undo_for_redo(second), delete_mark(second);
    auto* window = OM_create_object<Window>();
    View::outliving = [this](View*) {
        view->m_observed.clear();
        view->m_observed.add(OM_create_object<View>());
    };
    redo();
    undo_for_redo(second), delete_mark(second);
    forget_undone();
    undo_to(first);
    View::outliving = nullptr;
    EXPECT_EQ(window->outlived, 3);
    EXPECT_EQ(view->m_observed.size(), 1u);
    delete_mark(first);
}

struct Load {
    std::uint64_t bytes = 0;
};
std::size_t undo_bytes(const Load& load) { return load.bytes; }

class Carrier : public TaggedObject {
public:
    Value<Load> m_load{1, "m_load"};
    std::size_t undo_bytes() const override { return m_load->bytes; }
};
const Class<Carrier, TaggedObject> carrier_class{"QDS::Test::Carrier", "QDS::Test", 8};

TEST_F(ObjectStore, UndoCountsWhatItHoldsAtTheMoment) {
    constexpr std::uint64_t heavy = 1'000'000;
    const auto held = [] { return OM_ask_statistics().undo_used / heavy; };
    auto *laden = OM_create_object<Carrier>(), *empty = OM_create_object<Carrier>();
    laden->m_load = {3 * heavy};
    const mark_t mark = set_mark();
    empty->m_load = {2 * heavy};
    OM_delete_object(laden);
    OM_create_object<Carrier>()->m_load = {4 * heavy};
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(held(), 3u);
        undo_for_redo(mark), delete_mark(mark);
        EXPECT_EQ(held(), 2u + 4u);
        redo();
    }
}

// ---- Random work ----
class RandomWork {
public:
    explicit RandomWork(int seed) : m_random(seed) {}
    void run() {
        for (int step = 0; step < 400 && !testing::Test::HasFailure(); ++step) take_step();
        for (const auto& [mark, text] : m_marks) delete_mark(mark);
        OM_sweep();
    }

private:
    std::size_t pick(std::size_t count) { return m_random() % count; }

    static std::string describe(const Object* object) {
        const auto* view = dynamic_cast<const View*>(object);
        if (!view) return "";
        std::string text = view->m_name.get() + " " + std::to_string(view->m_viewID);
        text += " " + std::to_string(OM_ask_object_tag(view->m_navigator)) + " [";
        for (const Object* observed : view->m_observed.all()) text += std::to_string(observed->tag()) + " ";
        for (const Object* entry : view->m_history.get()) text += std::to_string(OM_ask_object_tag(entry)) + ";";
        return text;
    }
    std::string describe_all() const {
        std::string text;
        for (const tag_t tag : m_tags) {
            const Object* object = TAG_ask_pointer_of_tag(tag);
            if (!object || dynamic_cast<const Stub*>(object)) continue;  // those made since the mark stay
            text += "\n" + std::to_string(tag) + ": " + describe(object);
            std::vector<std::string> referrers;
            for (const auto& [holder, attribute] : referrers_of(object))
                if (!dynamic_cast<const Stub*>(holder) && !dynamic_cast<const Listing*>(holder))
                    referrers.push_back("<" + std::to_string(holder->tag()) + "." + std::to_string(attribute));
            std::ranges::sort(referrers);
            for (const std::string& referrer : referrers) text += referrer;
        }
        return text;
    }

    void take_step() {
        std::vector<View*> views;
        std::vector<Object*> objects;
        for (const tag_t tag : m_tags)
            if (Object* object = TAG_ask_pointer_of_tag(tag)) {
                objects.push_back(object);
                if (auto* view = dynamic_cast<View*>(object)) views.push_back(view);
            }
        use_window();
        const auto action = pick(18);
        if (views.size() < 2 || action == 0) {
            m_tags.push_back(OM_create_object<View>()->tag());
            m_tags.push_back(OM_create_object<Navigator>()->tag());
            return;
        }
        View* view = views[pick(views.size())];
        Object* object = objects[pick(objects.size())];
        if (action == 1 && pick(4) == 0) return make_stub(object);
        if (action < 3)
            view->m_viewID = static_cast<int>(pick(100)), write_to_the_dead(view);
        else if (action < 4)
            view->m_name = std::string(pick(40), 'x');
        else if (action < 6)
            view->m_navigator = dynamic_cast<Navigator*>(object);
        else if (action < 8)
            view->m_observed.add(object);
        else if (action < 10)
            view->m_observed.remove(object);
        else if (action < 11)
            view->m_history = {object, view, object};
        else if (action < 12)
            OM_delete_object(object), m_dead.push_back(dynamic_cast<View*>(object));
        else if (action < 14)
            m_marks.emplace_back(0, describe_all()), m_marks.back().first = set_mark();
        else if (action < 15)
            OM_sweep(), m_dead.clear();
        else if (!m_marks.empty())
            action == 17 ? go_back_and_forth() : use_mark(pick(m_marks.size()), action == 15);
    }

    void go_back_and_forth() {
        struct Undone {
            mark_t mark;
            std::string redone, before;  // what its redo has to bring back, and where that begins
        };
        std::vector<Undone> undone;
        for (int step = 0; step < 20 && !testing::Test::HasFailure(); ++step) {
            if (pick(3) == 0) leave_no_trace();
            if (pick(10) == 0) drop_oldest_mark();
            use_window();
            if (!undone.empty() && pick(4) == 0) show_something();
            if (!m_marks.empty() && pick(2) == 0) {
                const bool skips =
                    std::ranges::none_of(m_marks, [&](auto& mark) { return m_shown.contains(mark.first); });
                if (skips) m_marks.resize(pick(m_marks.size()) + 1);  // else one by one, as the user does
                const auto [mark, before] = m_marks.back();
                undone.push_back({mark, describe_all(), before});
                undo_for_redo(mark);
                delete_mark(mark);
                ASSERT_EQ(describe_all(), before);
                m_marks.pop_back();
                undone.erase(undone.begin() + count_undone() - 1, undone.end() - 1);
            } else if (!undone.empty()) {
                ASSERT_TRUE(can_redo());
                const Undone latest = undone.back();
                std::erase_if(m_marks, [&](const auto& mark) { return mark.first > latest.mark; });
                m_marks.emplace_back(latest.mark, latest.before);
                redo();
                ASSERT_EQ(describe_all(), latest.redone);
                undone.pop_back();
            }
        }
        forget_undone();
    }
    void show_something() {  // which ends no redo, and is undone and redone itself
        m_marks.emplace_back(0, describe_all()), m_marks.back().first = set_mark();
        m_shown.insert(m_marks.back().first);
        for (const tag_t tag : m_tags) {
            auto* view = pick(3) ? nullptr : TAG_ask<View>(tag);
            if (view) view->m_viewID = static_cast<int>(pick(100));
            if (view && pick(2)) view->m_observed.add(TAG_ask_pointer_of_tag(m_tags[pick(m_tags.size())]));
            if (pick(12) == 0) OM_delete_object(TAG_ask_pointer_of_tag(tag));
        }
        m_tags.push_back(OM_create_object<View>()->tag());
        settle();
    }
    void drop_oldest_mark() {  // as undo's limit does
        if (m_marks.empty()) return;
        delete_mark(m_marks.front().first);
        m_marks.erase(m_marks.begin());
        OM_sweep(), m_dead.clear();
    }
    void leave_no_trace() {
        OM_sweep(), m_dead.clear();
        const mark_t mark = set_mark();
        for (const tag_t tag : m_tags)
            if (pick(8) == 0) OM_delete_object(TAG_ask_pointer_of_tag(tag));
        undo_to(mark);
        delete_mark(mark);
    }

    // What it lists is nobody's business, but undo and redo have to find their way through it.
    void use_window() {
        auto* window = TAG_ask<Listing>(m_window);
        if (!window || pick(50) == 0) {
            OM_delete_object(window);
            window = OM_create_object<Listing>();
            m_window = window->tag();
        }
        for (const tag_t tag : m_tags)
            if (Object* object = pick(4) ? nullptr : TAG_ask_pointer_of_tag(tag))
                pick(2) ? window->m_observed.add(object) : window->m_observed.remove(object);
    }

    void make_stub(Object* shown) {
        auto* stub = OM_create_object<Stub>();
        stub->m_navigator = dynamic_cast<Navigator*>(shown);
        stub->m_history = {shown};
        made_on_demand(*stub);
        m_tags.push_back(stub->tag());
    }

    void write_to_the_dead(View* view) {  // a stale pointer is harmless until the next sweep
        for (View* dead : m_dead)
            if (dead && !TAG_ask_pointer_of_tag(dead->tag())) dead->m_name = "stale", dead->m_observed.add(view);
    }

    void use_mark(std::size_t index, bool undo) {
        if (undo) {
            std::vector<std::pair<tag_t, std::string>> before;
            if (!has_changes(m_marks[index].first))
                for (const tag_t tag : m_tags)
                    if (const Object* object = TAG_ask_pointer_of_tag(tag)) before.emplace_back(tag, describe(object));
            undo_to(m_marks[index].first);
            for (const auto& [tag, text] : before) ASSERT_EQ(describe(TAG_ask_pointer_of_tag(tag)), text);
            ASSERT_EQ(describe_all(), m_marks[index].second);
            m_marks.resize(index + 1);
        } else {
            delete_mark(m_marks[index].first);
            m_marks.erase(m_marks.begin() + static_cast<long>(index));
        }
    }

    std::mt19937 m_random;
    std::vector<tag_t> m_tags;
    std::vector<std::pair<mark_t, std::string>> m_marks;
    std::set<mark_t> m_shown;
    std::vector<View*> m_dead;
    tag_t m_window = NULL_TAG;
};

TEST(ObjectStoreAtRandom, EverythingReadsAsBeforeAfterAnUndoAndARedo) {
    for (int seed = 0; seed < 100 && !testing::Test::HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        RandomWork(seed).run();
    }
}

}  // namespace
