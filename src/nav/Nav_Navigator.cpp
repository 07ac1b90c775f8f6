// A navigator's life, views, filters and commands. Its selection, news and drops stand in Nav_NavigatorEvents.cpp.
#include "qdutilsint/nav/Nav_Navigator.h"

#include <ranges>

#include "modelstore/part.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorFilter.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"

namespace QDS::Nav {

static const OM::Class<Navigator, QDTL_tree_list_application> navigator_class{"QDS::Nav::Navigator", schema, 0x44,
                                                                              OM::abstract_class | OM::window};

// In the keys of views and filters a null part stands for the work part. It is resolved at the
// moment of the call, so an entry stays with that part when the work part changes later.
static tag_t or_work_part(tag_t part) { return part ? part : CONTEXT_ask_work_part(); }

// ---- Life ----
void Navigator::InitCreate(NavigatorModuleRoot* root) {
    // The navigator owns this manager, and the flag tells cascade_destroy to destroy it.
    m_selectionManager = UI::SelectionManagerFactory::Create();
    m_bSelectionOwner = true;
    SetModuleRoot(root);
    // Undone in cascade_destroy.
    if (root) root->RegisterNavigator(this);
    // Filtering starts switched off for the part that is the work part now.
    SetApplyFilters(NULL_TAG, false);
    m_treeManager.reset(QDTL_create_tree_manager(this));
    m_bIgnorePSCM = false;
}

// Needs the tree manager from InitCreate and returns false without it. The window is hidden while
// the views are created, and this function doesn't show it again.
bool Navigator::Initialize(tag_t part) try {
    if (!CheckWindow()) return false;
    Hide();
    SetActiveView(CreateViews(part));
    // Until this is set, Refresh does nothing.
    m_initialized = true;
    OnSelectionChanged();
    return m_initialized;
} catch (...) { ERROR_rethrow_severe("Nav_Navigator"); }

bool Navigator::CheckWindow() const { return require(m_treeManager.get(), "m_treeManager != NULL"); }

void Navigator::Show() {
    if (CheckWindow()) m_treeManager->Show(true);
}
void Navigator::Hide() {
    if (CheckWindow()) m_treeManager->Show(false);
}

void Navigator::Close() {
    Hide();
    // Empties the trees of the work part's views while the map still leads to them.
    ClearAllViews();
    // Lowered before the teardown goes on, so that a Refresh on the way has no effect.
    m_initialized = false;
    DeselectAll();
    SetActiveView(nullptr);
    // Taken before the map is emptied, because it is read from the map. After that no lookup finds
    // a view that is about to be deleted.
    const std::vector<NavigatorView*> views = GetAllViews();
    m_viewMap.clear();
    for (NavigatorView* view : views) {
        RemoveView(view);
        OM_delete_object(view);
    }
    // A copy again, since RemoveFilter changes the list that is being worked through; it goes from
    // the last filter to the first.
    const std::vector<NavigatorFilter*> filters = GetFiltersRange();
    for (NavigatorFilter* filter : filters | std::views::reverse) {
        RemoveFilter(filter);
        OM_delete_object(filter);
    }
    const std::vector<NavigatorCommand*> commands = GetCommandsRange();
    // Each deletion is wrapped by itself, so that trouble with one command doesn't keep the rest
    // from being deleted.
    for (NavigatorCommand* command : commands | std::views::reverse) ERROR_contain([=] { OM_delete_object(command); });
    m_commands.clear();
}

void Navigator::cascade_destroy() {
    for (NavigatorView* view : GetAllViews()) {  // of a navigator that wasn't closed: they outlive their trees
        view->DeleteTreeItems();
        view->SetTreeList(nullptr);
    }
    if (m_moduleRoot) m_moduleRoot->UnregisterNavigator(this);
    // Comes after the views have let go of their trees, which belong to this manager's window.
    m_treeManager.reset();
    // A manager that belongs to someone else is only forgotten.
    if (m_bSelectionOwner && m_selectionManager) m_selectionManager->Destroy();
    m_selectionManager = nullptr;
    m_viewMap.clear();
    // The base class comes last, since the steps above still use the navigator.
    QDTL_tree_list_application::cascade_destroy();
}

NavigatorModuleRoot* Navigator::GetModuleRoot() const { return m_moduleRoot; }
void Navigator::SetModuleRoot(NavigatorModuleRoot* root) { m_moduleRoot = root; }

// ---- Which views there are ----
static std::vector<NavigatorView*> views_in(const auto& map, auto is_wanted) {
    std::vector<NavigatorView*> views;
    // The map holds tags, not pointers, so an entry whose view no longer exists is passed over.
    // The key is the part followed by the view's number.
    for (const auto& [key, tag] : map)
        if (auto* view = TAG_ask<NavigatorView>(tag); view && is_wanted(key.first, key.second)) views.push_back(view);
    return views;
}

std::vector<NavigatorView*> Navigator::GetAllViews() const {
    return views_in(m_viewMap, [](tag_t, int) { return true; });
}
std::vector<NavigatorView*> Navigator::ViewsOfWorkPart() const {
    return views_in(m_viewMap, [](tag_t part, int) { return part == CONTEXT_ask_work_part(); });
}
std::vector<NavigatorView*> Navigator::CorrespondingViews(const NavigatorView* view) const {
    // The same kind of view in the other parts: for number 2 this finds number 2 elsewhere, but no
    // other number and nothing in the work part.
    return views_in(m_viewMap,
                    [view](tag_t part, int id) { return id == view->GetViewID() && part != CONTEXT_ask_work_part(); });
}

NavigatorView* Navigator::FindView(tag_t part, int viewId) {
    const auto entry = m_viewMap.find({or_work_part(part), viewId});
    return entry == m_viewMap.end() ? nullptr : TAG_ask<NavigatorView>(entry->second);
}

void Navigator::AddView(NavigatorView* view, tag_t part, int viewId) {
    // A view already entered under the same part and number is replaced in the map but not
    // deleted.
    if (require(view, "navView != NULL")) m_viewMap[{or_work_part(part), viewId}] = view->tag();
}

void Navigator::RemoveView(NavigatorView* view) {
    if (!require(view, "navView != NULL")) return;
    // Searched by value, because the caller doesn't say under which key the view stands. Only the
    // entry goes; deleting the view is up to the caller.
    const auto entry = std::ranges::find(m_viewMap, view->tag(), &ViewMap::value_type::second);
    if (entry != m_viewMap.end()) m_viewMap.erase(entry);
}

// Subclasses have to override this, since Initialize and CreateViewsForPart both rely on it.
NavigatorView* Navigator::CreateViews(tag_t) { raise_abstract(this, "Navigator::CreateViews"); }

void Navigator::CreateViewsForPart(tag_t part) {
    // If no view was created, the present one stays active.
    if (NavigatorView* view = CreateViews(part)) SetActiveView(view);
}

void Navigator::RemoveViewsForPart(tag_t part) {
    // Null doesn't mean the work part here: nothing is removed.
    if (!part) return;
    // Collected before the entries are erased, and erased before the views are deleted, so that
    // the map never leads to a view on its way out.
    const auto views = views_in(m_viewMap, [part](tag_t its_part, int) { return its_part == part; });
    std::erase_if(m_viewMap, [part](const auto& entry) { return entry.first.first == part; });
    for (NavigatorView* view : views) {
        ClearViewRelatedData(view);
        OM_delete_object(view);
    }
    // With its entry gone, the part counts as unfiltered if it comes back.
    m_applyFilterMap.edit().erase(part);
}

void Navigator::ClearViewRelatedData(NavigatorView* view) {
    if (!view) return;
    // Must happen before the caller deletes the view, or later calls would use a dead pointer.
    if (m_activeView == view) m_activeView = nullptr;
    // The range is a copy, so commands can be removed from the list during the loop.
    for (NavigatorCommand* command : GetCommandsRange()) {
        if (command->GetView() != view) continue;
        RemoveCommand(command);
        OM_delete_object(command);
    }
}

// ---- The active view ----
NavigatorView* Navigator::GetActiveView() const { return m_activeView; }

void Navigator::SetActiveView(NavigatorView* view) {
    m_activeView = view;
    if (!view) return;
    view->Show();
    // The title changes only with a new view; clearing the active view leaves the old one
    // standing.
    if (CheckWindow()) m_treeManager->SetTitle(LongName() + " - " + view->GetName());
}

// Brings the view's tree to the front without making the view the active one.
void Navigator::ShowView(NavigatorView* view) {
    TL_tree_list* tree = require(view, "pView != NULL") ? view->GetTreeList() : nullptr;
    if (!tree || !CheckWindow()) return;
    m_treeManager->SetCurrentTreeList(tree);
    if (TL_item_s* first = tree->GetRootItem()) tree->ExpandItem(first, TL_expand);
}

void Navigator::ExpandAllNodes() {
    if (m_activeView) m_activeView->ExpandAllNodes();
}
void Navigator::CollapseAllNodes() {
    if (m_activeView) m_activeView->CollapseAllNodes();
}
void Navigator::ExportToBrowser() {
    if (m_activeView) m_activeView->ExportToBrowser();
}
void Navigator::ExportToSpreadsheet() {
    if (m_activeView) m_activeView->ExportToSpreadsheet();
}
void Navigator::RemoveObjects(std::vector<tag_t>& tags) {
    if (m_activeView) m_activeView->DeleteItems(tags);
}

// ---- Many views ----
void Navigator::ClearAllViews() {
    // The views themselves stay and can be filled again.
    for (NavigatorView* view : ViewsOfWorkPart()) view->DeleteTreeItems();
}

void Navigator::Refresh() {
    if (!m_initialized) return;
    for (NavigatorView* view : ViewsOfWorkPart()) view->Refresh();
    if (m_activeView) m_activeView->Show();
}

void Navigator::Update() {
    for (NavigatorView* view : ViewsOfWorkPart()) view->update();
}

void Navigator::Save() {
    for (NavigatorView* view : GetAllViews()) view->Save();
}

void Navigator::GetObjects(std::vector<tag_t>& out) {
    for (NavigatorView* view : ViewsOfWorkPart()) view->LoadObjects(out);
}

void Navigator::SynchronizeFrozenColumns(NavigatorView* view) {
    if (!view) return;
    // Only views with the same number in other parts follow; the remaining views of the work part
    // keep their own columns.
    for (NavigatorView* other : CorrespondingViews(view)) other->SetFrozenColumns(view->GetFrozenColumns());
}

void Navigator::ResizeColumns(int column) {
    // The mask limits both reading and writing to the width, so the other views keep the rest of
    // their column data.
    TL_column_data_t width{.mask = TL_column_width};
    TL_tree_list* tree = m_activeView ? m_activeView->GetTreeList() : nullptr;
    if (!tree || !tree->GetColumnData(column, &width)) return;
    for (const NavigatorView* other : CorrespondingViews(m_activeView))
        if (other->GetTreeList()) other->GetTreeList()->SetColumnData(column, width);
}

// ---- Filters ----
static bool is_index(int index, int count, const char* too_large) {
    // The second check runs only if the first holds. The caller supplies its text, so that the
    // message names the count it was checked against.
    return require(index >= 0, "nIndex >= 0") && require(index < count, too_large);
}

std::vector<NavigatorFilter*> Navigator::GetFiltersRange() const { return m_filters.all(); }
void Navigator::AddFilter(NavigatorFilter* filter) { m_filters.add(filter); }
void Navigator::RemoveFilter(NavigatorFilter* filter) { m_filters.remove(filter); }

NavigatorFilter* Navigator::GetFilter(int index) {
    return is_index(index, GetNumberOfFilters(), "nIndex < GetNumberOfFilters()") ? GetFiltersRange()[index] : nullptr;
}

NavigatorFilter* Navigator::FindFilter(const UString& name) {
    for (NavigatorFilter* filter : GetFiltersRange())
        if (filter->GetName().equal_i(name)) return filter;
    return nullptr;
}

bool Navigator::GetApplyFilters(tag_t part) const {
    const auto entry = m_applyFilterMap->find(or_work_part(part));
    // A part that was never entered counts as not filtered.
    return entry != m_applyFilterMap->end() && entry->second;
}
void Navigator::SetApplyFilters(tag_t part, bool apply) { m_applyFilterMap.edit()[or_work_part(part)] = apply; }

bool Navigator::IsFilterActive() {
    // Two switches have to agree: at least one filter is active, and filtering is on for the work
    // part.
    return std::ranges::any_of(GetFiltersRange(), &NavigatorFilter::GetIsActive) && GetApplyFilters(NULL_TAG);
}

bool Navigator::FilterObject(const OM::Object* object) {
    // Asks the filters without looking at IsFilterActive, unlike FilterObjects. With no filters at
    // all the object passes.
    return std::ranges::all_of(GetFiltersRange(),
                               [object](NavigatorFilter* filter) { return filter->FilterObject(object); });
}

std::vector<tag_t> Navigator::FilterObjects(const std::vector<tag_t>& tags) {
    std::vector<tag_t> passed = tags;
    if (!IsFilterActive()) return passed;
    // Each filter sees only what the ones before it let through: if the first passes 3 of 5 tags,
    // the second is given 3. Once filtering is on, filters that aren't active are called as well.
    for (NavigatorFilter* filter : GetFiltersRange()) passed = filter->FilterObjects(passed);
    return passed;
}

std::vector<tag_t> Navigator::GetFilteredObjects() {
    std::vector<tag_t> tags;
    GetObjects(tags);
    return FilterObjects(tags);
}

// ---- Commands ----
static bool fits(const NavigatorCommand* command, const NavigatorView* view) {
    // A command without a view fits everywhere, and without a view to compare every command fits.
    // Otherwise the parts are compared, not the views, so a command made for one view also serves
    // another view of the same part.
    return !command->GetView() || !view || command->GetView()->GetAssociatedPart() == view->GetAssociatedPart();
}

std::vector<NavigatorCommand*> Navigator::GetCommandsRange() const { return m_commands.all(); }
int Navigator::GetNumberOfCommands() { return static_cast<int>(m_commands.size()); }
// The list's answer is checked, so a command it didn't take is reported.
void Navigator::AddCommand(NavigatorCommand* command) { require(m_commands.add(command), "bAdded"); }
void Navigator::RemoveCommand(NavigatorCommand* command) { m_commands.remove(command); }

NavigatorCommand* Navigator::GetCommand(int index) {
    const int count = static_cast<int>(m_commands.size());
    return is_index(index, count, "nIndex < GetNumberOfCommands()") ? GetCommandsRange()[index] : nullptr;
}

NavigatorCommand* Navigator::FindCommand(int commandId) {
    for (NavigatorCommand* command : GetCommandsRange())
        if (command->GetCommandID() == commandId && fits(command, m_activeView)) return command;
    return nullptr;
}

NavigatorCommand* Navigator::FindCommandByName(const UString& name) {
    for (NavigatorCommand* command : GetCommandsRange())
        if (command->GetCommandName().equal_i(name) && fits(command, m_activeView)) return command;
    return nullptr;
}

bool Navigator::OnCommand(int commandId, TL_cell_t cell, void* data) {
    NavigatorView* view = m_activeView;
    if (!require(view, "pView")) return false;
    // A negative column means that the command wasn't given in any column.
    NavigatorColumn* column = cell.column < 0 ? nullptr : view->GetColumn(static_cast<int>(cell.column));
    // Reported but not fatal: the command then runs with a null column.
    require(cell.column < 0 || column, "pCol");
    // Null if the cell has no item or its node is of another kind, and passed on like that.
    INavigatorItem* item = row_of(view->GetTreeList(), cell.item);
    NavigatorCommand* command = FindCommand(commandId);
    if (!command) return false;
    // Has to be in place before the command runs. The true returned below says only that a command
    // was found and run, not how it went.
    command->SetUserData(data);
    command->Execute(view, column, item);
    return true;
}

// ---- Menus ----
static int ask_menu_flags(NavigatorCommand* command, NavigatorView* view, NavigatorColumn* column) {
    // For a hidden entry the other two questions aren't asked. One that is available and checked
    // but can't be executed becomes insensitive and checked.
    if (!command->IsAvailable(view, column)) return TL_menu_hidden;
    const int flags = command->CanExecute(view, column) ? 0 : TL_menu_insensitive;
    return flags | (command->IsChecked(view, column) ? TL_menu_checked : TL_menu_unchecked);
}

// In a loaded menu the links lead into each submenu and back out of it.
static void add_flags(TL_menu_entry_s* entry, int command, int flags) {
    // An end entry with a link closes a submenu and leads back to the menu above; only one without
    // a link ends the walk. The search goes on after a match, so a command that stands in several
    // places is marked in all of them.
    for (; entry->kind != TL_menu_end || entry->submenu; entry = entry->submenu ? entry->submenu : entry + 1)
        if (entry->command == command) entry->flags |= flags;
}

TL_menu_entry_s* Navigator::OnUpdateContextMenu(NavigatorView* view, NavigatorColumn* column, TL_menu_entry_s* menu) {
    if (!require(view, "pView") || !menu) return nullptr;
    // The menu passed in is a template and stays unchanged. The pointer frees the loaded copy if a
    // command throws while it is asked for its state.
    std::unique_ptr<TL_menu_entry_s, decltype(&QDTL_free_menu)> copy(QDTL_load_and_translate_menu(menu),
                                                                     QDTL_free_menu);
    // Entries whose command belongs to another part, or to no command here, keep the flags they
    // were loaded with.
    for (int i = 0; i < GetNumberOfCommands(); ++i)
        if (NavigatorCommand* command = GetCommand(i); command && fits(command, view))
            add_flags(copy.get(), command->GetCommandID(), ask_menu_flags(command, view, column));
    // The copy now belongs to the caller, who has to free it with QDTL_free_menu.
    return copy.release();
}

}  // namespace QDS::Nav
