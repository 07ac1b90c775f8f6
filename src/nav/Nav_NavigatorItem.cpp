#include "qdutilsint/nav/Nav_NavigatorItem.h"

#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"
#include "widgetry/menus/mb.h"

namespace QDS::Nav {

static const OM::Interface<INavigatorItem> item_interface{"QDS::Nav::INavigatorItem"};
static const OM::Class<NavigatorItem, QDTL_node> item_class{"QDS::Nav::NavigatorItem", schema, 0x48};

// ---- The interface ----
[[noreturn]] static void left_out(const INavigatorItem* item, const std::string& method) {
    raise_abstract(item->GetBaseOMObject(), ("INavigatorItem::" + method).c_str());
}

bool INavigatorItem::HasObject(const OM::TaggedObject*) { left_out(this, "HasObject"); }
OM::TaggedObject* INavigatorItem::GetObject() const { left_out(this, "GetObject"); }
bool INavigatorItem::IsEqual(const INavigatorItem*) { left_out(this, "IsEqual"); }
TL_item_s* INavigatorItem::GetTreeItem() { left_out(this, "GetTreeItem"); }
UString INavigatorItem::GetItemText() { left_out(this, "GetItemText"); }
bool INavigatorItem::CanDropItem(INavigatorItem*) { left_out(this, "CanDropItem"); }
bool INavigatorItem::DropItem(INavigatorItem*) { left_out(this, "DropItem"); }
bool INavigatorItem::DropItems(const std::vector<INavigatorItem*>&) { left_out(this, "DropItems"); }
INavigatorItem* INavigatorItem::GetParentItem() { left_out(this, "GetParentItem"); }
int INavigatorItem::GetItemState() { left_out(this, "GetItemState"); }
std::string INavigatorItem::GetItemIcon() { left_out(this, "GetItemIcon"); }

// ---- Life ----
static bool takes_rows(const NavigatorView* view) {
    return require(view, "pView != NULL") && require(view->GetTreeList(), "pView->GetTreeList() != NULL");
}

void NavigatorItem::InitCreate(OM::TaggedObject* object, NavigatorView* view, INavigatorItem* parent) {
    if (!takes_rows(view)) return;
    m_view = view;
    SetObject(object);
    if (object) SetItemText(object->GetUserObjectName());
    Tree()->InsertItem(this, parent ? parent->GetTreeItem() : TL_root, TL_last);
}

void NavigatorItem::InitCreate(NavigatorView* view, INavigatorItem* parent, const char* text) {
    if (text) SetItemText(text);
    InitCreate(nullptr, view, parent);
}

NavigatorItem* NavigatorItemFactory::Create(OM::TaggedObject* object, NavigatorView* view, INavigatorItem* parent) {
    if (!takes_rows(view)) return nullptr;
    auto* item = OM_create_object<NavigatorItem>();
    item->InitCreate(object, view, parent);
    return item;
}

NavigatorItem* NavigatorItemFactory::Create(NavigatorView* view, INavigatorItem* parent, const char* text) {
    if (!takes_rows(view)) return nullptr;
    auto* item = OM_create_object<NavigatorItem>();
    item->InitCreate(view, parent, text);
    return item;
}

void NavigatorItem::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    tree->SetCellText(item, 0, GetItemText().to_locale());
    SetTreeItem(item);
    if (GetObject()) {
        const std::string icon = GetItemIcon();
        tree->SetItemIcons(item, icon, icon);
    }
    tree->SetItemState(item, TL_state_image, GetItemState());
    m_view->UpdateColumns(this);
}

void NavigatorItem::OnRemoveFromTree(TL_tree_list*, TL_item_s*) {
    if (m_view) SetObject(nullptr);
    OM_delete_object(this);
}

// ---- Its object ----
void NavigatorItem::SetObject(OM::TaggedObject* object) {
    if (!require(m_view, "GetView() != NULL")) return;
    if (m_taggedObject) m_view->UnObserveObject(m_taggedObject, this);
    m_taggedObject = object;
    if (object) m_view->ObserveObject(object);
}

OM::TaggedObject* NavigatorItem::GetObject() const { return m_taggedObject; }
bool NavigatorItem::HasObject(const OM::TaggedObject* object) { return object == GetObject(); }
void NavigatorItem::StandForOtherObjects() { m_view->m_rowsOfMany.add(this); }

UString NavigatorItem::GetItemText() { return m_strName.get(); }
std::string NavigatorItem::GetItemIcon() { return GetObject() ? GetObject()->ask_icon_name() : ""; }
int NavigatorItem::GetItemState() { return 0; }

// ---- Its place ----
NavigatorView* NavigatorItem::GetView() const { return m_view; }
Navigator* NavigatorItem::GetNavigator() const { return TAG_ask<Navigator>(m_navigator); }
void NavigatorItem::SetNavigator(Navigator* navigator) { m_navigator = OM_ask_object_tag(navigator); }
TL_tree_list* NavigatorItem::Tree() const { return m_view->GetTreeList(); }
TL_item_s* NavigatorItem::GetTreeItem() { return m_treeItem; }
bool NavigatorItem::IsExpanded() { return Tree()->GetItemState(m_treeItem, TL_expanded); }
bool NavigatorItem::IsSelected() { return Tree()->GetItemState(m_treeItem, TL_selected); }

INavigatorItem* NavigatorItem::GetParentItem() {
    return dynamic_cast<INavigatorItem*>(Tree()->GetNodeOfItem(Tree()->GetParentItem(m_treeItem)));
}

INavigatorItem* NavigatorItem::GetChildItem(OM::TaggedObject* object) {
    for (TL_item_s* child = Tree()->GetFirstChildItem(m_treeItem); child; child = Tree()->GetNextSiblingItem(child))
        if (INavigatorItem* row = row_of(Tree(), child); row && row->HasObject(object)) return row;
    return nullptr;
}

bool NavigatorItem::IsEqual(const INavigatorItem* other) {
    if (other == this) return true;
    if (!other || !HasObject(other->GetObject())) return false;
    INavigatorItem* parent = GetParentItem();
    return parent && parent->IsEqual(const_cast<INavigatorItem*>(other)->GetParentItem());
}

// ---- What the user does with it ----
void NavigatorItem::OnSelected(TL_tree_list* tree, TL_cell_t, bool selected) {
    require(Tree() == tree, "GetView()->GetTreeList() == tree");
    m_view->OnSelectItem(this, selected);
}

void NavigatorItem::OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) {
    NavigatorCommand* found = m_view->GetNavigator()->FindCommand(command);
    if (!found) {
        MB_activate_button(MB_ask_main_menubar(), command);
        return;
    }
    found->SetUserData(data);
    found->Execute(m_view, nullptr, row_of(tree, cell.item));
}

int NavigatorItem::IsValidDropSite(TL_tree_list* tree, TL_cell_t, TL_cell_t to) {
    require(tree == Tree(), "tree == GetView()->GetTreeList()");
    INavigatorItem* site = row_of(tree, to.item);
    if (!require(site, "pDropSite")) return m_view->IsValidDropSite(this, nullptr);
    return site->CanDropItem(this) ? TL_drop_on : TL_drop_refused;
}

bool NavigatorItem::CanDropItem(INavigatorItem* dragged) {
    return m_view->IsValidDropSite(dragged, this) == TL_drop_on;
}
bool NavigatorItem::DropItem(INavigatorItem*) { return false; }
bool NavigatorItem::DropItems(const std::vector<INavigatorItem*>& dropped) {
    return !dropped.empty() && std::ranges::all_of(dropped, [this](INavigatorItem* item) { return DropItem(item); });
}

}  // namespace QDS::Nav
