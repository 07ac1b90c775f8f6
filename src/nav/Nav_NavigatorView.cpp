// A view's life, rows and selection. Its columns and their layout stand in Nav_NavigatorViewColumns.cpp.
#include "qdutilsint/nav/Nav_NavigatorView.h"

#include <unordered_map>

#include "modelstore/part.h"
#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "qdutilsint/nav/nav.h"
#include "src/nav/Nav_Internal.h"
#include "src/nav/shared_tree.h"

namespace QDS::Nav {

// A window of its own, since the views of a part come and go while their navigator stays.
static const OM::Class<NavigatorView, OM::MethodicObject> view_class{"QDS::Nav::NavigatorView", schema, 0x45,
                                                                     OM::window};

// ---- Life ----
void NavigatorView::InitCreate(Navigator* navigator, const char* name, tag_t part, int viewId) {
    // Without a navigator the view gets no name, part or tree list, since nothing below this line
    // is reached.
    if (!require(navigator, "navigator != NULL")) return;
    m_navigator = navigator;
    m_name = name ? name : "";
    m_viewID = viewId;
    // OnObjectCreated compares new objects with this part, so it decides which of them get rows
    // here. With no part given it is the work part at the time of the call.
    m_associatedPart = part ? part : CONTEXT_ask_work_part();
    navigator->AddView(this, part, viewId);
    // A view may go on without a tree list when the navigator has no window yet, which is why the
    // methods below ask CheckTree or GetTreeList before they touch m_treeList.
    if (navigator->CheckWindow()) SetTreeList(navigator->GetTreeManager()->CreateTreeList());
}

// The order matters. Rows are deselected and deleted while the navigator and the list can still
// hear of it, columns go next because hiding them needs the list, and the list is released before
// its pointer is cleared. The base class comes last.
void NavigatorView::cascade_destroy() {
    if (GetTreeList()) {
        DeselectAll();
        DeleteTreeItems();
    }
    RemoveAllColumns();
    OM_delete_object(m_groupLevel);
    if (m_navigator && GetTreeList()) m_navigator->GetTreeManager()->ReleaseTreeList(GetTreeList());
    SetTreeList(nullptr);
    // The root would otherwise go on notifying a view that is gone.
    if (m_navigator && m_navigator->GetModuleRoot()) m_navigator->GetModuleRoot()->UnregisterObserver(this);
    MethodicObject::cascade_destroy();
}

// The model is as it was before these rows were made.
void NavigatorView::on_outlived_undo() {
    if (!m_navigator || !GetTreeList()) return;
    // Refresh deletes all items of the list, which a view must not do while its tree is lent.
    if (!has_lent_its_tree(this)) Refresh();
}

Navigator* NavigatorView::GetNavigator() const { return m_navigator; }
void NavigatorView::SetNavigator(Navigator* navigator) { m_navigator = navigator; }
NavigatorGroupLevel* NavigatorView::GetGroupLevel() const { return m_groupLevel; }
void NavigatorView::SetGroupLevel(NavigatorGroupLevel* level) { m_groupLevel = level; }
// Complains when there is no list, and returns false. Where a missing list is no mistake, as in
// cascade_destroy, GetTreeList is asked instead.
bool NavigatorView::CheckTree() const { return require(GetTreeList(), "this->GetTreeList() != NULL"); }

// The view's own level is tried first, then its children, then its parent, and the first match
// wins. The parent may be null, so the loop tests each level before asking its name.
NavigatorGroupLevel* NavigatorView::GetGroupLevelByName(UString name) const {
    if (!m_groupLevel) return nullptr;
    std::vector<NavigatorGroupLevel*> levels = m_groupLevel->GetGroupChildRange();
    levels.insert(levels.begin(), m_groupLevel);
    levels.push_back(m_groupLevel->GetParentGroup());
    for (NavigatorGroupLevel* level : levels)
        if (level && level->GetGroupLevelName() == name) return level;
    return nullptr;
}

// ---- Filling ----
void NavigatorView::LoadObjects(std::vector<tag_t>&) { raise_abstract(this, "NavigatorView::LoadObjects"); }

// A derived view supplies the objects through LoadObjects and the navigator's filter then picks
// from them. The result replaces what the caller had in the vector.
void NavigatorView::GetObjects(std::vector<tag_t>& out) {
    CheckTree();
    std::vector<tag_t> all;
    LoadObjects(all);
    out = m_navigator->FilterObjects(all);
}

// The group level is initialized before any object is added, because CreateItem hands the making
// of rows to it.
void NavigatorView::Fill() {
    if (m_groupLevel) m_groupLevel->Initialize();
    std::vector<tag_t> objects;
    GetObjects(objects);
    AddItems(objects);
}

// Columns come before rows, since the rows are to fill their cells. The layout comes last because
// it is matched against existing columns by title, and Fill may add more through
// CreateObjectColumns.
void NavigatorView::OnInitialUpdate() {
    if (!CheckTree()) return;
    CreateColumns();
    CreateRootItem();
    Fill();
    RestoreColumnLayout();
}

// Makes the rows anew but keeps the columns. What was expanded, the sorting and, for the active
// view, the highlighting are put back afterwards.
void NavigatorView::Refresh() {
    if (!CheckTree() || !m_navigator->IsInitialized()) return;
    std::vector<tag_t> expanded;
    // Remembered as tags, because the rows themselves are deleted on the next line.
    GetExpandedFolders(expanded);
    DeleteTreeItems();
    CreateRootItem();
    if (m_groupLevel) m_groupLevel->Reset();
    Fill();
    // A tag whose object is gone, or whose object has no row after the refill, is passed over.
    for (const tag_t tag : expanded)
        if (auto* object = TAG_ask<OM::TaggedObject>(tag))
            if (INavigatorItem* item = GetItem(object)) m_treeList->ExpandItem(item->GetTreeItem(), TL_expand);
    const std::vector<NavigatorColumn*> columns = GetColumnsRange();
    // The new rows stand in the order in which they were added, so the sorted column has to sort
    // them again.
    if (const auto sorted = std::ranges::find_if(columns, &NavigatorColumn::IsSorted); sorted != columns.end())
        (*sorted)->Resort();
    // Show makes the navigator show this view, so a refresh of a view in the background must stop
    // short of it.
    if (m_navigator->GetActiveView() == this) Show();
}

// Writes the cells of the present rows again and neither makes nor deletes a row, unlike Refresh.
void NavigatorView::Update() {
    if (!CheckTree()) return;
    for (INavigatorItem* row : AllRows()) UpdateColumns(row);
}

void NavigatorView::Show() {
    if (!CheckTree() || !require(m_navigator, "pNavigator")) return;
    m_navigator->ShowView(this);
    // The selection manager decides what is highlighted, so marks left in the list are cleared
    // before its objects are marked. Without a manager no row ends up highlighted.
    DehighlightAll();
    std::vector<tag_t> selected;
    if (UI::ISelectionManager* selection = m_navigator->GetSelection()) selection->GetSelectedObjects(selected);
    for (const tag_t tag : selected) HighlightObject(TAG_ask<OM::TaggedObject>(tag), true);
}

// ---- Making and deleting rows ----
INavigatorItem* NavigatorView::CreateRootItem() { return nullptr; }

// Rows are made by the group level, so a view without one gets none unless it overrides this. The
// name and the last argument are not used here.
INavigatorItem* NavigatorView::CreateItem(OM::TaggedObject* object, INavigatorItem* parent, const char*, void*) {
    return CheckTree() && m_groupLevel ? m_groupLevel->CreateItem(object, parent) : nullptr;
}

INavigatorItem* NavigatorView::AddItem(OM::TaggedObject* object) {
    return CheckTree() ? CreateItem(object, GetRootItem(), nullptr, nullptr) : nullptr;
}

void NavigatorView::AddItems(const std::vector<tag_t>& tags) {
    if (!CheckTree()) return;
    // Errors are contained per object, so that one bad object does not cost the others their rows.
    for (const tag_t tag : tags)
        ERROR_contain([&] {
            auto* object = TAG_ask<OM::TaggedObject>(tag);
            // A null tag is let through on purpose of the test: only a tag that is set but no
            // longer leads to an object is skipped. With a null tag, CreateObjectColumns and
            // AddItem get a null object.
            if (tag && !object) return;  // it is gone
            CreateObjectColumns(object);
            AddItem(object);
        });
}

void NavigatorView::DeleteItem(INavigatorItem* item) {
    if (!CheckTree() || !item) return;
    // Deselected while the row still exists, so that the navigator can be told which row it was.
    OnSelectItem(item, false);
    m_treeList->DeleteItem(item->GetTreeItem());
}

// An object may have several rows. They are looked up anew after each deletion, since a list made
// beforehand could hold a row that went away with its parent. The result is false when there was
// no row to begin with.
bool NavigatorView::RemoveItem(OM::TaggedObject* object) {
    if (!CheckTree() || !object || !GetItem(object)) return false;
    while (INavigatorItem* item = GetItem(object)) DeleteItem(item);
    return true;
}

void NavigatorView::DeleteItems(const std::vector<tag_t>& tags) {
    // Quiet when there is no list, for then there are no rows to delete either.
    if (!GetTreeList()) return;
    for (const tag_t tag : tags)
        if (auto* object = TAG_ask<OM::TaggedObject>(tag))
            if (INavigatorItem* item = GetItem(object)) DeleteItem(item);
}

void NavigatorView::DeleteTreeItems() {
    if (GetTreeList()) m_treeList->DeleteAllItems();
}

// ---- Finding rows ----
static bool is_in_view(INavigatorItem* row, const NavigatorView* view) {
    // A NavigatorItem knows its view, and that settles it even when two views share one tree.
    if (const auto* own = dynamic_cast<NavigatorItem*>(row)) return own->GetView() == view;
    TL_item_s* item = row->GetTreeItem();
    // Other kinds of row are known only by the tree they stand in. While the tree is lent that
    // proves nothing, so they are not counted as this view's.
    return item && TL_tree_list::GetTreeOfItem(item) == view->GetTreeList() && !has_lent_its_tree(view);
}

// Hidden rows are included, and rows of another view in the same tree are left out. The list is
// used unchecked, so callers must have passed CheckTree first.
std::vector<INavigatorItem*> NavigatorView::AllRows() const {
    std::vector<INavigatorItem*> rows;
    for (const auto& items : {m_treeList->GetAllItems(), m_treeList->GetHiddenItems()})
        for (TL_item_s* item : items)
            if (INavigatorItem* row = row_of(m_treeList, item); row && is_in_view(row, this)) rows.push_back(row);
    return rows;
}

// Casting each of many objects would take longer than all else.
static bool is_row(const OM::Object& object) {
    // The answer is the same for all objects of one class, so the cast is made once for each class
    // and remembered by the address of its class info. try_emplace puts in false for a new class,
    // which the next line replaces.
    static std::unordered_map<const OM::ClassInfo*, bool> known;
    const auto [found, is_new] = known.try_emplace(&object.om_class());
    if (is_new) found->second = dynamic_cast<const INavigatorItem*>(&object);
    return found->second;
}

// An object knows who refers to it, so its rows are found without walking the tree.
static std::vector<INavigatorItem*> rows_referring_to(const OM::TaggedObject* object, const NavigatorView* view) {
    std::vector<INavigatorItem*> rows;
    // A null object has no links to follow and so yields no rows.
    for (const OM::Link* link = object ? object->links() : nullptr; link; link = link->next()) {
        OM::Object& holder = link->holder->owner();
        // A holder on its way out must not be handed back as a row, and the cheap class test
        // spares the cast for the many holders that are no rows.
        if (holder.is_being_deleted() || !is_row(holder)) continue;
        auto* row = dynamic_cast<INavigatorItem*>(&holder);
        // One row may refer to the object by several links, but is listed once.
        if (is_in_view(row, view) && !std::ranges::count(rows, row)) rows.push_back(row);
    }
    return rows;
}

// Candidates come from the links to the object and from m_rowsOfMany, and HasObject then decides
// for both. Like AllRows, this needs the list to be there.
std::vector<INavigatorItem*> NavigatorView::RowsOf(const OM::TaggedObject* object) const {
    std::vector<INavigatorItem*> rows = rows_referring_to(object, this);
    for (NavigatorItem* row : m_rowsOfMany.all())
        if (!std::ranges::count(rows, row)) rows.push_back(row);
    // Rows without a live tree item must go before the sort, because IsAbove compares tree items.
    std::erase_if(rows, [object](INavigatorItem* row) {
        return !row->GetTreeItem() || row->GetTreeItem()->is_being_deleted() || !row->HasObject(object);
    });
    // Sorted from top to bottom, so the front row, which GetItem returns, is the uppermost one of
    // the object.
    std::ranges::sort(rows, [this](INavigatorItem* one, INavigatorItem* other) {
        return m_treeList->IsAbove(one->GetTreeItem(), other->GetTreeItem());
    });
    return rows;
}

INavigatorItem* NavigatorView::GetItem(OM::TaggedObject* object) {
    if (!CheckTree() || !require(object, "tagObject != NULL")) return nullptr;
    const std::vector<INavigatorItem*> rows = RowsOf(object);
    return rows.empty() ? nullptr : rows.front();
}

INavigatorItem* NavigatorView::GetRootItem() {
    if (!CheckTree()) return nullptr;
    TL_item_s* first = m_treeList->GetRootItem();
    // An empty list gets its root on demand. The result may still be null, since CreateRootItem
    // makes nothing unless a derived view overrides it.
    return first ? row_of(m_treeList, first) : CreateRootItem();
}

// ---- Expanding ----
void NavigatorView::GetExpandedFolders(std::vector<tag_t>& out) {
    if (!CheckTree()) return;
    // Rows without an object have no tag to be remembered by and are left out. Tags are appended
    // to what the caller's vector holds.
    for (INavigatorItem* row : AllRows())
        if (m_treeList->GetItemState(row->GetTreeItem(), TL_expanded) && row->GetObject())
            out.push_back(row->GetObject()->tag());
}

void NavigatorView::ExpandAllNodes() {
    if (!CheckTree()) return;
    // The next item is asked for after the expansion, so that rows which appear by it can be
    // reached too.
    for (TL_item_s* item = m_treeList->GetRootItem(); item; item = m_treeList->GetNextItem(item))
        m_treeList->ExpandItem(item, TL_expand);
}

void NavigatorView::CollapseAllNodes() {
    if (!CheckTree()) return;
    // The condition steps on before the body runs, so the root itself stays open. With a root, A
    // and B, only A and B are collapsed. An empty list ends the loop before a next item is asked
    // for.
    for (TL_item_s* item = m_treeList->GetRootItem(); item && (item = m_treeList->GetNextItem(item));)
        m_treeList->ExpandItem(item, TL_collapse);
}

// ---- Selecting ----
void NavigatorView::SetItemState(TL_item_s* item, unsigned mask, unsigned value) const {
    if (CheckTree()) m_treeList->SetItemState(item, static_cast<int>(mask), static_cast<int>(value));
}

// The rows are highlighted in any case, but the navigator is told only when the selection manager
// reports a change. Without a manager it is not told at all.
void NavigatorView::OnSelectObject(OM::TaggedObject* object, bool select) {
    if (!CheckTree() || !object) return;
    UI::ISelectionManager* selection = m_navigator->GetSelection();
    const bool changed = selection && (select ? selection->SelectObject(object) : selection->DeselectObject(object));
    HighlightObject(object, select);
    if (changed) m_navigator->OnSelectionChanged();
}

// Marks this one row, not the object's other rows, and the navigator hears of it only if the row
// has an object. The item must not be null.
void NavigatorView::OnSelectItem(INavigatorItem* item, bool select) {
    SetItemState(item->GetTreeItem(), TL_selected, select);
    if (item->GetObject()) m_navigator->OnSelectItem(item, select);
}

void NavigatorView::HighlightObject(OM::TaggedObject* object, bool highlight) {
    if (!CheckTree() || !require(object, "tagObject != NULL")) return;
    // The first column is needed only for scrolling a highlighted row into view. Taking a
    // highlight away must not scroll.
    NavigatorColumn* first = highlight ? GetColumn(0) : nullptr;
    for (INavigatorItem* row : RowsOf(object)) {
        if (m_treeList->IsHidden(row->GetTreeItem())) continue;
        SetItemState(row->GetTreeItem(), TL_selected, highlight);
        if (first) m_treeList->EnsureVisible({row->GetTreeItem(), first->ask_tl_column()});
    }
}

// Clears the marks in the list only. The selection manager keeps its objects, which is what sets
// this apart from DeselectAll.
void NavigatorView::DehighlightAll() {
    if (!CheckTree()) return;
    for (const auto& items : {m_treeList->GetSelectedItems(), m_treeList->GetDropHighlightedItems()})
        for (TL_item_s* item : items)
            if (row_of(m_treeList, item)) SetItemState(item, TL_selected | TL_drop_highlighted, 0);
}

void NavigatorView::DeselectAll() {
    if (!CheckTree()) return;
    // Goes through OnSelectItem so that the navigator learns of rows with an object.
    // DehighlightAll then clears the drop marks, which this loop does not touch.
    for (TL_item_s* item : m_treeList->GetSelectedItems())
        if (INavigatorItem* row = row_of(m_treeList, item)) OnSelectItem(row, false);
    DehighlightAll();
}

std::vector<INavigatorItem*> NavigatorView::GetSelectedItems() {
    if (!CheckTree()) return {};
    std::vector<INavigatorItem*> rows;
    for (TL_item_s* item : m_treeList->GetSelectedItems())
        if (INavigatorItem* row = row_of(m_treeList, item)) rows.push_back(row);
    return rows;
}

// Rows without an object are left out, so this may be shorter than GetSelectedItems. An object
// with two selected rows appears twice.
std::vector<tag_t> NavigatorView::GetSelectedObjects() {
    std::vector<tag_t> tags;
    for (const INavigatorItem* item : GetSelectedItems())
        if (item->GetObject()) tags.push_back(item->GetObject()->tag());
    return tags;
}

// ---- Dropping, and menus ----
int NavigatorView::IsValidDropSite(INavigatorItem* dragged, INavigatorItem* target) {
    // Only a drop of a row onto itself is refused here.
    return dragged->IsEqual(target) ? TL_drop_refused : TL_drop_on;
}

bool NavigatorView::OnDropItem(INavigatorItem* dropped, INavigatorItem* target) {
    CheckTree();
    require(dropped, "pDropItem");
    return require(target, "pTargetItem") && target->DropItem(dropped);
}

bool NavigatorView::OnDropItems(const std::vector<INavigatorItem*>& dropped, INavigatorItem* target) {
    CheckTree();
    return require(target, "pTargetItem") && target->DropItems(dropped);
}

TL_menu_entry_s* NavigatorView::GetContextMenu(INavigatorItem*) { return nullptr; }

TL_menu_entry_s* NavigatorView::OnContextMenu(INavigatorItem* item, NavigatorColumn* column) {
    CheckTree();
    // The base GetContextMenu gives null, and the navigator is asked even then, so its answer is
    // the menu that counts.
    return m_navigator->OnUpdateContextMenu(this, column, GetContextMenu(item));
}

// ---- Following the model ----
void NavigatorView::ObserveObject(OM::TaggedObject* object) {
    if (!require(m_navigator, "GetNavigator() != NULL") || !CheckTree()) return;
    if (NavigatorModuleRoot* root = m_navigator->GetModuleRoot()) root->ObserveObject(this, object);
}

// Other rows of this view may still refer to the object, so observing ends only when none but the
// leaving row does. With rows A and B on one object, A's leaving changes nothing as long as B
// refers to it. The leaving row may still hold its link at this point, hence the exception for it.
void NavigatorView::UnObserveObject(OM::TaggedObject* object, const NavigatorItem* leaving) {
    if (!require(m_navigator, "GetNavigator() != NULL") || !CheckTree()) return;
    NavigatorModuleRoot* root = m_navigator->GetModuleRoot();
    const auto stays = [leaving](const INavigatorItem* row) { return row != leaving; };
    if (root && std::ranges::none_of(rows_referring_to(object, this), stays)) root->UnObserveObject(this, object);
}

void NavigatorView::OnNotification(const UI::IObservable* observable, const std::vector<OM::Object*>& notifications) {
    dispatch(this, observable, notifications, &NavigatorView::OnObjectCreated, &NavigatorView::OnObjectChanged,
             &NavigatorView::OnObjectDeleted);
}

void NavigatorView::OnObjectCreated(OM::TaggedObject* object) {
    const tag_t part = PART_ask_part_of_object(OM_ask_object_tag(object));
    // Objects of other parts, and those in no part, get no row in this view.
    if (!part || part != GetAssociatedPart()) return;
    // The object may have a row already, for example from a Refresh before the notification came.
    // Then no second one is made and the old one is only highlighted.
    if (!GetItem(object)) {
        CreateObjectColumns(object);
        if (INavigatorItem* item = AddItem(object)) UpdateColumns(item);
    }
    HighlightObject(object, true);
}

void NavigatorView::OnObjectChanged(OM::TaggedObject* object, const OM::ChangedFlags&) {
    if (!CheckTree() || !object) return;
    for (INavigatorItem* row : RowsOf(object)) UpdateColumns(row);
    m_treeList->Sort();  // its place may be another now
}

void NavigatorView::OnObjectDeleted(OM::TaggedObject* object) { RemoveItem(object); }

// ---- Exports ----
std::string NavigatorView::ExportTitle() const {
    // A navigator "Parts" with a view "Main" and a work part shown as "wing" gives "Parts _ Main -
    // wing". The part named is the current work part, not the one the view is associated with.
    return m_navigator->LongName() + " _ " + GetName() + " - " + PART_name_for_display(CONTEXT_ask_work_part());
}

void NavigatorView::ExportToBrowser() {
    if (CheckTree()) NAV_output_html(m_treeList, ExportTitle().c_str());
}

void NavigatorView::ExportToSpreadsheet() {
    if (CheckTree()) NAV_output_spreadsheet(m_treeList, ExportTitle().c_str());
}

}  // namespace QDS::Nav
