// A small navigator of things, which writes down what its hooks are told.
#pragma once
#include <gmock/gmock.h>

#include "modelstore/displayable.h"
#include "modelstore/update.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorDialog.h"
#include "qdutilsint/nav/Nav_NavigatorItem.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "tests/support/checks.h"
#include "tests/support/script.h"
#include "undoledger/undo.h"

namespace navigator_test {

using namespace QDS;
using namespace QDS::Nav;
using testing::ElementsAre;
using testing::IsEmpty;
using Texts = std::vector<std::string>;

// One list for the whole program, since it is inline; it outlives a test, and Things() empties it.
inline Texts heard;
// Hands over the entries and leaves the list empty, so that a second look sees just what came
// after.
inline Texts take_heard() { return std::exchange(heard, {}); }

// Creates in two steps, construction and then InitCreate. Arguments are taken by value, so a
// string literal arrives as a const char*; the caller gets a bare pointer.
template <class T, class... Arguments> T* create(Arguments... arguments) {
    T* object = OM_create_object<T>();
    object->InitCreate(arguments...);
    return object;
}

class Thing : public DisplayableObject {
public:
    void InitCreate(tag_t part, const char* name, int its_size = 0) {
        InitDisplayable(TAG_ask<PART_part>(part));
        SetName(name);
        size = its_size;
    }
    RM_kind_s GetEntityKind() const override { return {RM_point}; }
    std::string GetUserObjectName() const override { return GetName(); }
    std::string ask_icon_name() const override { return "thing"; }
    // Assigning here is enough to count as a change: the next update reports it to observers, and
    // an undo restores the former number.
    OM::Value<int> size{1, "size"};
};

class Row : public NavigatorItem {
public:
    using NavigatorItem::InitCreate;
    using NavigatorItem::StandForOtherObjects;
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return true; }
    // Runs the function that the test has put in on_drop. Calling an empty std::function throws,
    // so it must be set before anything is dropped on a Row.
    bool DropItem(INavigatorItem* dropped) override { return on_drop(dropped); }
    bool HasObject(const OM::TaggedObject* object) override {
        // The check of other keeps a null object from matching a row that stands for nothing else.
        return (other && object == other) || NavigatorItem::HasObject(object);
    }
    static inline std::function<bool(INavigatorItem*)> on_drop;
    const Thing* other = nullptr;
};

class Column : public NavigatorColumn {  // "Size" shows the size, "Note" nothing, all others the name
public:
    using NavigatorColumn::InitCreate;
    void SetColumnItemValue(INavigatorItem* item) override;
};

class View : public NavigatorView {
public:
    using NavigatorView::InitCreate;
    void CreateColumns() override;
    void LoadObjects(std::vector<tag_t>& out) override;
    INavigatorItem* CreateRootItem() override { return NavigatorItemFactory::Create(this, nullptr, "Things"); }
    // With a group level the base class makes the row, by way of the level; otherwise a Row is
    // made directly, so tests may cast the items of a plain view to Row.
    INavigatorItem* CreateItem(OM::TaggedObject* object, INavigatorItem* parent, const char*, void*) override {
        return GetGroupLevel() ? NavigatorView::CreateItem(object, parent, nullptr, nullptr)
                               : create<Row>(object, this, parent);
    }
    TL_menu_entry_s* GetContextMenu(INavigatorItem*) override { return menu; }
    // Read by CreateColumns, so other titles must be set before OnInitialUpdate.
    Texts titles{"Name", "Type", "Size"};
    TL_menu_entry_s* menu = nullptr;
};

class ThingNavigator : public Navigator {
public:
    using Navigator::InitCreate;
    using Navigator::SetDestroyOnPartClose;
    std::string ShortName() override { return "Things"; }
    std::string LongName() override { return "Thing Navigator"; }
    std::string Identifier() override { return "things"; }
    // Gives the part one view with the number 1, by which FindView(part, 1) finds it again.
    NavigatorView* CreateViews(tag_t part) override {
        View* view = create<View>(this, "All", part, 1);
        view->OnInitialUpdate();
        return view;
    }
    bool IsPrivateSelection(const OM::TaggedObject* object) override {
        return object->GetUserObjectName() == "private";
    }
    void OnSelectionChanged() override { heard.push_back("selection"); }
    void OnWindowCreated() override { heard.push_back("created"); }
    void OnWindowShown() override { heard.push_back("shown"); }
    void OnWindowHidden() override { heard.push_back("hidden"); }
    void OnPartCloseStart(tag_t) override { heard.push_back("closing"); }
    void OnObjectCreated(OM::TaggedObject* object) override { heard.push_back("new " + object->GetUserObjectName()); }
    void OnObjectDeleted(OM::TaggedObject* object) override { heard.push_back("gone " + object->GetUserObjectName()); }
    void OnObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags& flags) override {
        // The suffix appears when the name bit is among the flags, so a change of size alone reads
        // "changed c".
        heard.push_back("changed " + object->GetUserObjectName() +
                        (flags.ToInt() & UPDATE_name_change ? " by name" : ""));
    }
};

Texts rows_of(TL_tree_list* tree);    // each indented by its depth, and with "*" when it is selected
Texts header_of(TL_tree_list* tree);  // the titles of the columns that are shown

// A work part with the things a, b and c, and an open navigator that follows the session's selection.
class Things : public testing::Test {
protected:
    Things();
    Texts rows() const { return rows_of(tree); }

    // These initializers run in this order before the constructor's body: the things need the
    // part, and the root is there before the navigator.
    const tag_t part = PART_create("Shelf", "", PART_metric);
    Thing *a = create<Thing>(part, "a", 30), *b = create<Thing>(part, "b", 4), *c = create<Thing>(part, "c", 200);
    NavigatorModuleRoot* root = NavigatorModuleRootFactory::Create();
    // Static because the selection callback has no captures to reach the fixture by.
    static inline ThingNavigator* navigator;
    View* view;
    TL_tree_list* tree;
};

}  // namespace navigator_test
