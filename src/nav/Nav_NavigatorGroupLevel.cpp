#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"

#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"

namespace QDS::Nav {

static const OM::Class<NavigatorGroupLevel, OM::MethodicObject> level_class{"QDS::Nav::NavigatorGroupLevel", schema,
                                                                            0x4b};

// ---- Life ----
void NavigatorGroupLevel::InitCreate(NavigatorView* view, const UString& name) { InitCreate(view, name, BottomUp); }

void NavigatorGroupLevel::InitCreate(NavigatorView* view, const UString& name, Traversal traversal) {
    if (view) belong_to(*view);
    m_view = view;
    m_groupLevelName = name.to_locale();
    m_enabled = true;
    m_traversal = traversal;
    m_initialized = false;
}

// Levels that name each other end here too, since the store deletes nothing twice.
void NavigatorGroupLevel::cascade_destroy() {
    m_view = nullptr;
    m_initialized = false;
    for (NavigatorGroupLevel* child : OtherChildren()) OM_delete_object(child);
    SetChildGroupLength(0);
    NavigatorGroupLevel* parent = OtherParent();
    m_groupParent = nullptr;
    OM_delete_object(parent);
    MethodicObject::cascade_destroy();
}

NavigatorView* NavigatorGroupLevel::GetView() const { return m_view; }
bool NavigatorGroupLevel::GetIsEnabled() { return m_enabled; }

// ---- Linked levels ----
NavigatorGroupLevel* NavigatorGroupLevel::GetChildGroup(int index) const {
    check_index(index, GetChildGroupLength());
    return m_groupChild[index];
}

void NavigatorGroupLevel::SetChildGroup(int index, NavigatorGroupLevel* level) {
    if (index == GetChildGroupLength()) SetChildGroupLength(index + 1);
    check_index(index, GetChildGroupLength());
    m_groupChild.set(index, level);
}

void NavigatorGroupLevel::SetChildGroupLength(int length) {
    std::vector<NavigatorGroupLevel*> levels = m_groupChild.get();
    levels.resize(length);
    m_groupChild = levels;
}

NavigatorGroupLevel* NavigatorGroupLevel::OtherParent() const {
    return m_groupParent == this ? nullptr : m_groupParent.get();
}

std::vector<NavigatorGroupLevel*> NavigatorGroupLevel::OtherChildren() const {
    std::vector<NavigatorGroupLevel*> levels = m_groupChild.get();
    std::erase_if(levels, [this](const NavigatorGroupLevel* level) { return !level || level == this; });
    return levels;
}

void NavigatorGroupLevel::Visit(NavigatorGroupLevel* level, void (NavigatorGroupLevel::*operation)()) {
    if (!level) return;
    require(level->GetTraversal() == GetTraversal(), "pNextLevel->GetTraversal() == GetTraversal()");
    (level->*operation)();
}

void NavigatorGroupLevel::Initialize() {
    if (m_initialized) return;
    Visit(OtherParent(), &NavigatorGroupLevel::Initialize);
    if (m_initialized) return;  // as a child of its parent
    OnInitialize();
    for (NavigatorGroupLevel* child : OtherChildren()) Visit(child, &NavigatorGroupLevel::Initialize);
}

void NavigatorGroupLevel::OnInitialize() { m_initialized = true; }

void NavigatorGroupLevel::Reset() {
    if (!m_initialized) return;
    Visit(OtherParent(), &NavigatorGroupLevel::Reset);
    m_initialized = false;
    for (NavigatorGroupLevel* child : OtherChildren()) Visit(child, &NavigatorGroupLevel::Reset);
}

// ---- Rows ----
INavigatorItem* NavigatorGroupLevel::CreateItem(OM::TaggedObject* object, INavigatorItem* parent) {
    if (m_traversal == TopDown) {
        INavigatorItem* item = DoCreateItem(object, parent);
        CreateChildItem(object, item);
        return item;
    }
    const std::vector<INavigatorItem*> groups = CreateGroupItem(object, parent);
    if (groups.empty()) return PlaceUnder(parent, object, parent);
    INavigatorItem* item = nullptr;
    for (INavigatorItem* group : groups) item = PlaceUnder(group, object, parent);
    return item;
}

// An object for which this level has no row may be one of the level above.
INavigatorItem* NavigatorGroupLevel::PlaceUnder(INavigatorItem* place, OM::TaggedObject* object,
                                                INavigatorItem* parent) {
    if (INavigatorItem* item = m_view->GetItem(object); item && item->GetParentItem() == place) return item;
    if (INavigatorItem* item = DoCreateItem(object, place)) return item;
    return OtherParent() ? OtherParent()->CreateItem(object, parent) : nullptr;
}

std::vector<INavigatorItem*> NavigatorGroupLevel::CreateGroupItem(OM::TaggedObject* object, INavigatorItem* parent) {
    NavigatorGroupLevel* level = OtherParent();
    if (!level || !level->GetIsEnabled()) return {};
    std::vector<INavigatorItem*> items;
    for (OM::Object* group : level->GetGroupObjects(object))
        if (auto* tagged = dynamic_cast<OM::TaggedObject*>(group))
            if (INavigatorItem* item = level->CreateItem(tagged, parent)) items.push_back(item);
    return items;
}

INavigatorItem* NavigatorGroupLevel::CreateChildItem(OM::TaggedObject* object, INavigatorItem* item) {
    INavigatorItem* last = nullptr;
    for (NavigatorGroupLevel* level : OtherChildren()) {
        if (!level->GetIsEnabled()) continue;
        for (OM::Object* child : level->GetChildObjects(object))
            if (auto* tagged = dynamic_cast<OM::TaggedObject*>(child)) last = level->CreateItem(tagged, item);
    }
    return last;
}

void NavigatorGroupLevel::UpdateChildItems(OM::TaggedObject* object) {
    INavigatorItem* parent = m_view->GetItem(object);
    for (OM::Object* child : GetChildObjects(object))
        if (auto* tagged = dynamic_cast<OM::TaggedObject*>(child); tagged && !m_view->GetItem(tagged))
            CreateItem(tagged, parent);
}

INavigatorItem* NavigatorGroupLevel::DoCreateItem(OM::TaggedObject*, INavigatorItem*) {
    raise_abstract(this, "NavigatorGroupLevel::DoCreateItem");
}
std::vector<OM::Object*> NavigatorGroupLevel::GetGroupObjects(OM::TaggedObject*) { return {}; }
std::vector<OM::Object*> NavigatorGroupLevel::GetChildObjects(OM::TaggedObject*) { return {}; }

}  // namespace QDS::Nav
