/*
 * Keeps a navigator panel in step with the work part and the session's selection, and builds menus
 * whose entries run functions. Open connects the panel to selection, context events and saves;
 * CloseAndDelete undoes that before it deletes anything. When the work part changes, the old views
 * are saved and removed beforehand, and new ones are made afterwards. Picks travel both ways:
 * FollowSelection brings the session's to the rows, and OnSelectItem reports those made in the
 * rows. Between them, m_pieces remembers which picked objects are shown by the row of another
 * object.
 */
#include "application/nav/panel.h"

#include <ranges>
#include <set>

#include "corebase/om_cast.h"
#include "corebase/sm.h"
#include "modelstore/part_file.h"
#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorFilter.h"
#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"
#include "qdutilsint/nav/Nav_NavigatorItem.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "undoledger/undo.h"

namespace QDS::Nav {
namespace {

// Undo is reported to the module root and not to the panel, so the root holds a pointer by which
// it reaches the active view.
class Root final : public NavigatorModuleRoot {
public:
    void InitCreate(Navigator* panel) {
        NavigatorModuleRoot::InitCreate();
        m_panel = panel;
    }
    int OnPostUndo(int, void*) override {  // rows that come back are unmarked
        if (NavigatorView* view = m_panel->GetActiveView()) view->Show();
        return 0;
    }

private:
    Navigator* m_panel = nullptr;
};

// A menu command that runs a function. A plain command leaves is_on empty, and IsChecked tests for
// that before it calls it.
class Action final : public NavigatorCommand {
public:
    using NavigatorCommand::InitCreate;
    bool IsChecked(NavigatorView*, NavigatorColumn*) override { return is_on && is_on(); }

    std::function<void(INavigatorItem* row)> work;
    std::function<bool()> is_on;  // of a toggle

private:
    bool DoExecute(NavigatorView*, NavigatorColumn*) override {
        work(GetTargetItem());
        return true;
    }
};

const char schema[] = "QDS::Nav::Panel";
const OM::Class<NavigatorPanel, Navigator> panel_class{"QDS::Nav::NavigatorPanel", schema, 1};
const OM::Class<PanelView, NavigatorView> view_class{"QDS::Nav::PanelView", schema, 2};
const OM::Class<Root, NavigatorModuleRoot> root_class{"QDS::Nav::PanelRoot", schema, 3};
const OM::Class<Action, NavigatorCommand> action_class{"QDS::Nav::PanelAction", schema, 4};

}  // namespace

// ---- Life ----
void NavigatorPanel::InitCreate() { Navigator::InitCreate(create<Root>(this)); }

void NavigatorPanel::Open(decltype(PSCM_registration_s::notify) follow_selection) {
    Initialize(CONTEXT_ask_work_part());
    const PSCM_registration_s client{.notify = follow_selection};
    SetPSCMClientID(PSCM_client_register(&client));
    // What was picked before the panel opened brings no notice, so it is passed on here as if it
    // had just been picked. The client ID must be set by then, because FollowSelection compares
    // against it.
    for (const SEL_selected_object_s* picked = nullptr; (picked = PSCM_find_next_in_list(GetPSCMClientID(), picked));)
        FollowSelection(PSCM_selected, picked);
    constexpr int listener_level = 8;
    Part::Context::AddContextEventListener(this, listener_level);
    // A callback of this type can't capture anything, so the panel comes back as the last
    // argument. Saves of parts other than the work part are ignored.
    const CALLBACK_fn_t on_save = [](int, void* part, void* panel) -> void* {
        if (*static_cast<tag_t*>(part) == CONTEXT_ask_work_part())
            static_cast<NavigatorPanel*>(panel)->OnWorkPartSaved();
        return nullptr;
    };
    m_onSave = {PART_add_save_part_cb(on_save, this), PART_add_save_as_part_cb(on_save, this)};
    Show();
}

void NavigatorPanel::CloseAndDelete() {
    Part::Context::RemoveContextEventListener(this);
    std::ranges::for_each(m_onSave, CALLBACK_remove_function);
    PSCM_client_deregister(GetPSCMClientID());
    // The root is fetched while the panel still exists, as it is deleted after the panel.
    NavigatorModuleRoot* root = GetModuleRoot();
    // The member is null before the dialog goes, so ShowsPreview can't reach a deleted one.
    if (m_preview) NAV_delete_preview_dialog(std::exchange(m_preview, nullptr));
    GetSelection()->DeselectAll();  // or it would unpick in the session what it can
    Close();
    OM_delete_object(this);
    OM_delete_object(root);
}

void NavigatorPanel::OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) {
    if (!event->IsWorkPartChangeEvent()) return;
    if (event->IsPostNotificationEvent()) {
        UpdatePreview();
        return CreateViewsForPart(CONTEXT_ask_work_part());
    }
    // OnPartDisplayEvent needs this later to tell whether the part that is no longer displayed is
    // the one that was left.
    m_left = CONTEXT_ask_work_part();
    Save();
    std::set<tag_t> parts;  // the work part may have been another for a while, quietly
    for (NavigatorView* view : GetAllViews()) {
        parts.insert(view->GetAssociatedPart());
        view->DehighlightAll();  // or it would unpick what it shows as picked
    }
    // The views are removed after the loop so that their list does not change while it is being
    // walked. Two views of one part lead to one removal.
    for (const tag_t part : parts) RemoveViewsForPart(part);
}

// The rows of an assembly were made while the component that one has worked in was still there, and may tell of it.
void NavigatorPanel::OnPartDisplayEvent(const Part::Context::PartUndisplayEvent* event) {
    NavigatorView* view = event->post && event->root_part == m_left ? GetActiveView() : nullptr;
    if (view) view->Update();
}

// ---- The preview ----
bool NavigatorPanel::ShowsPreview() const { return m_preview && MT_ask_dialog_vis(m_preview->pane.lock().get()) == 0; }

void NavigatorPanel::ShowPreview(bool shown) {
    // The dialog is made at the first request and then kept, hidden or shown, until the panel is
    // deleted.
    if (!m_preview) m_preview = NAV_create_preview_dialog(GetTreeManager());
    (shown ? MT_manage_persistent_dialog : MT_unmanage_persistent_dialog)(m_preview->pane.lock().get());
    // While hidden, the preview is not updated, so it has to catch up when it is shown again.
    UpdatePreview();
}

void NavigatorPanel::OnWorkPartSaved() {
    UpdatePreview();
    if (NavigatorView* view = GetActiveView()) view->Show();  // the part may have another name
}

void NavigatorPanel::UpdatePreview() {
    const auto* part = TAG_ask<PART_part>(CONTEXT_ask_work_part());
    if (ShowsPreview()) NAV_preview_part(m_preview, part ? part->GetFile().c_str() : nullptr, nullptr);
}

// ---- Macros ----
void NavigatorPanel::ShowView(NavigatorView* view) {
    Navigator::ShowView(view);
    if (view) UI::TreeTextPathMacroHandler::SetMacroHandlerToTree(this, Identifier().c_str(), view->GetTreeList());
}

char* NavigatorPanel::AskStringOfColumn(long column) {
    NavigatorColumn* found = GetActiveView()->GetColumn(static_cast<int>(column));
    // The title is a fresh copy from SM_string_copy. A place without a column gives null.
    return found ? SM_string_copy(found->ask_utf_title()) : nullptr;
}

bool NavigatorPanel::AskColumnOfString(const char* text, long* column) {
    NavigatorColumn* found = GetActiveView()->FindColumn(text);
    // The number is left untouched when no column has that title.
    if (found) *column = found->ask_tl_column();
    return found;
}

// ---- The first row: once the user has closed it, it stays so however often rows are marked or made anew ----
bool PanelView::IsClosed() {
    TL_item_s* first = GetTreeList()->GetRootItem();
    // A row that has not been opened yet is also not expanded, so both states are asked: opened
    // once and now shut means closed by the user. An empty tree has no first row and does not
    // count as closed.
    return first && GetTreeList()->GetItemState(first, TL_expanded_once) &&
           !GetTreeList()->GetItemState(first, TL_expanded);
}

void PanelView::Show() {
    const bool was_closed = IsClosed();
    NavigatorView::Show();
    if (was_closed) GetTreeList()->ExpandItem(GetTreeList()->GetRootItem(), TL_collapse);
}

void PanelView::Refresh() {
    // This has to be asked before the base class makes the rows anew. The first row is then looked
    // up again for collapsing, as the old item may be gone.
    const bool was_closed = IsClosed();
    NavigatorView::Refresh();
    if (was_closed) GetTreeList()->ExpandItem(GetTreeList()->GetRootItem(), TL_collapse);
}

// ---- Configuring the columns ----
void PanelView::AddColumn(NavigatorColumn* column) {
    NavigatorView::AddColumn(column);
    // The defaults in the configuration dialog are built from this set, so it records how a column
    // was when added and not what the user did later.
    if (column && !column->ask_shown()) m_hiddenByDefault.insert(column->tag());
}

void PanelView::ConfigureColumns() {
    constexpr int default_width = 100;
    UNDO_change change("Configure Columns");  // first, so that undo brings none of the copies back
    std::vector<NAV_column*> arranged, defaults;
    // The dialog gets copies, so nothing changes in the view until OnColumnsConfigured applies
    // them. A column that was hidden when added but is shown now is shown in the first list and
    // hidden in the defaults.
    for (NavigatorColumn* column : GetColumnsRange()) {
        column->Save();
        arranged.push_back(NAV_columnFactory::clone(column));
        defaults.push_back(NAV_columnFactory::clone(column));
        defaults.back()->set_shown(!m_hiddenByDefault.contains(column->tag()));
        defaults.back()->set_width(default_width);
    }
    // The first list follows the present places of the columns, while the defaults keep the order
    // of the range.
    std::ranges::sort(arranged, {}, &NAV_column::ask_tl_column);
    ColumnConfiguration configuration, default_configuration;
    configuration.SetColumns(arranged);
    default_configuration.SetColumns(defaults);
    // OnColumnsConfigured sets this while the dialog runs. If it is still false afterwards, the
    // change is not kept and leaves no step to undo.
    m_configured = false;
    ConfigureColumnsDialog(this, &configuration, &default_configuration)
        .RunModalDialog("Check the columns that are to be shown.", "Configure Columns");
    if (m_configured) change.keep();
}

bool PanelView::OnColumnsConfigured(ColumnConfiguration* configuration) {
    std::vector<NAV_column*> wanted;
    configuration->GetColumns(wanted);
    bool changed = false;
    for (int place = 0; place < std::ssize(wanted); ++place) {
        NAV_column* copy = wanted[place];
        NavigatorColumn* column = FindColumn(copy->ask_utf_title());
        // The comparison must come before the setters, which would make both sides equal. If the
        // columns A, B, C are wanted as C, A, B, then C has index 2 at place 0, and that counts as
        // a change.
        changed |= column->GetColumnIndex() != place || column->ask_shown() != copy->ask_shown() ||
                   column->ask_width() != copy->ask_width();
        column->SetColumnIndex(place);
        column->set_shown(copy->ask_shown());
        column->set_width(copy->ask_width());
    }
    if (changed) Redraw();
    // The dialog may apply more than once, so a later call without changes must not cancel an
    // earlier one that had some.
    m_configured |= changed;
    return changed;
}

// ---- The selection ----
void NavigatorPanel::FollowSelection(int reason, const SEL_selected_object_s* object) {
    if (reason == PSCM_all_removed) m_pieces.clear();
    if (!object) return OnPSCMNotify(static_cast<PSCM_notify_reason_e>(reason), nullptr);
    if (object->client == GetPSCMClientID()) return;  // its own report
    // The report is changed in a copy, as the caller's object is constant. Its tag becomes that of
    // the object whose row stands for the picked one.
    SEL_selected_object_s seen = *object;
    seen.tag = RowObjectOf(object->tag);
    if (!TAG_ask_pointer_of_tag(object->tag))  // an undo took it away: only the panel still knows its row
        for (const auto& [row, pieces] : m_pieces)
            if (pieces.contains(object->tag)) seen.tag = row;
    const bool is_piece = seen.tag != object->tag;
    if (is_piece && reason == PSCM_selected) m_pieces[seen.tag].insert(object->tag);
    if (is_piece && reason == PSCM_deselected) m_pieces[seen.tag].erase(object->tag);
    // A row stays selected while anything of it is picked. With pieces a and b of row F picked,
    // deselecting a leaves b, so the function returns; deselecting b then leaves nothing, and the
    // row is deselected too.
    if (reason == PSCM_deselected) {
        if (IsPicked(seen.tag)) return;
        m_pieces.erase(seen.tag);
    }
    OnPSCMNotify(static_cast<PSCM_notify_reason_e>(reason), &seen);
}

// The remembered pieces are checked against the session's list, so an entry that is no longer
// picked there does not hold the row.
bool NavigatorPanel::IsPicked(tag_t row_object) const {
    const auto pieces = m_pieces.find(row_object);
    return PSCM_is_on_list(row_object) ||
           (pieces != m_pieces.end() && std::ranges::any_of(pieces->second, PSCM_is_on_list));
}

// The framework tells the session's selection only of what can be displayed, which a feature can't.
void NavigatorPanel::OnSelectItem(INavigatorItem* row, bool select) {
    Navigator::OnSelectItem(row, select);
    const tag_t object = row->GetObject()->tag();
    if (!PART_ask_part_of_object(object)) return;  // a folder
    SEL_selected_object_s report = SEL_make_selected_object(object);
    // FollowSelection drops reports with this ID. Without it, the panel would answer its own
    // selection.
    report.client = GetPSCMClientID();
    if (select) return PSCM_object_selected(&report);
    PSCM_object_deselected(&report);
    // Deselecting a row also deselects its pieces. Their entry is taken out of the map first,
    // because the notices that follow may come back to FollowSelection, which changes that map.
    if (const auto pieces = m_pieces.extract(object)) std::ranges::for_each(pieces.mapped(), PSCM_tag_deselected);
}

// ---- Menus ----
TL_menu_entry_s* NavigatorPanel::GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s) {
    NavigatorView* view = GetActiveView();
    return view->OnContextMenu(dynamic_cast<INavigatorItem*>(tree->GetNodeOfItem(cell.item)),
                               view->GetColumn(static_cast<int>(cell.column)));
}

void NavigatorPanel::OnMenuCommand(TL_tree_list*, TL_cell_t cell, int command, void* data) {
    OnCommand(command, cell, data);
}

// The number depends on how many commands have been added, so a command must be entered before the
// next one asks. With 5 commands the next gets 6, and two made before either was entered would
// both get 6.
int PanelView::NextId() const { return GetNavigator()->GetNumberOfCommands() + 1; }

TL_menu_entry_s PanelView::Enter(NavigatorCommand* command, const char* label) {
    GetNavigator()->AddCommand(command);
    return {.kind = TL_menu_command, .command = command->GetCommandID(), .label = label};
}

TL_menu_entry_s PanelView::Offer(const char* label, Work work) {
    auto* action = create<Action>(this, NextId(), label);
    action->work = std::move(work);
    action->SetIsUndoable(false);
    return Enter(action, label);
}

TL_menu_entry_s PanelView::OfferToggle(const char* label, std::function<bool()> is_on, std::function<void(bool)> set,
                                       bool undoable) {
    auto* action = create<Action>(this, NextId(), label);
    // The new state is worked out when the entry is chosen, from what is_on says then. The
    // functions are copied into the action because it outlives this call.
    action->work = [=](auto) { set(!is_on()); };
    action->is_on = is_on;
    action->SetIsUndoable(undoable);
    return Enter(action, label);
}

TL_menu_entry_s PanelView::OfferLevel(const char* label, NavigatorGroupLevel* level) {
    // The level is held by pointer and has to live as long as the command.
    const auto is_on = [level] { return level->GetIsEnabled(); };
    return OfferToggle(label, is_on, [level, this](bool on) {
        level->SetIsEnabled(on);
        Refresh();
    });
}

// Both are in the same order.
static std::vector<tag_t> without(const std::vector<tag_t>& all, const std::vector<tag_t>& some) {
    // One pass is enough because of the shared order: {1, 2, 3, 4} without {2, 4} gives {1, 3}. An
    // object of the second list that the first lacks would stop the matching, and all after it
    // would be kept.
    std::vector<tag_t> rest;
    auto next = some.begin();
    for (const tag_t tag : all)
        if (next != some.end() && *next == tag)
            ++next;
        else
            rest.push_back(tag);
    return rest;
}

TL_menu_entry_s PanelView::OfferFilter(const char* label, const char* filter_name) {
    NavigatorFilter* filter = GetNavigator()->FindFilter(filter_name);
    const auto is_on = [filter] { return filter->GetIsActive(); };
    return OfferToggle(label, is_on, [filter, this](bool on) {
        std::vector<tag_t> all;
        LoadObjects(all);
        // Filtering the same objects before and after the switch shows which rows are affected. If
        // {1, 2, 3} becomes {1, 3}, row 2 is hidden, and switching off shows it again. Other
        // filters that are active count in both lists.
        const std::vector<tag_t> before = GetNavigator()->FilterObjects(all);
        filter->SetIsActive(on);
        const std::vector<tag_t> after = GetNavigator()->FilterObjects(all);
        on ? HideRows(without(before, after)) : ShowRows(after, without(after, before));
        Show();
    });
}

// Those that stay are left alone. What is hidden stays picked.
void PanelView::HideRows(const std::vector<tag_t>& objects) {
    TL_tree_list* tree = GetTreeList();
    for (const tag_t tag : objects)
        for (INavigatorItem* row : RowsOf(OM_cast_tag<OM::TaggedObject>(tag))) {
            // The folder is noted while the row is still in its place, since hiding may leave it
            // empty.
            TL_item_s* above = tree->GetParentItem(row->GetTreeItem());
            tree->HideItem(row->GetTreeItem());
            DeleteEmptyFolders(above);
        }
}

// Each row goes below that of the object before it. Folders and sorted columns have an order of their own.
void PanelView::ShowRows(const std::vector<tag_t>& all, const std::vector<tag_t>& hidden) {
    // With folders or a sorted column, the order of the objects does not tell where a row belongs,
    // so all rows are made anew.
    NavigatorGroupLevel* groups = GetGroupLevel()->GetParentGroup();
    if ((groups && groups->GetIsEnabled()) || std::ranges::any_of(GetColumnsRange(), &NavigatorColumn::IsSorted))
        return Refresh();
    // Rows are looked up at each use because AddItems may just have made them.
    const auto row_of = [this](tag_t tag) {
        INavigatorItem* row = GetItem(OM_cast_tag<OM::TaggedObject>(tag));
        return row ? row->GetTreeItem() : nullptr;
    };
    TL_item_s* above = GetRootItem()->GetTreeItem();
    auto next = hidden.begin();
    for (std::size_t i = 0; i < all.size() && next != hidden.end(); ++i) {
        if (all[i] != *next) continue;
        if (!row_of(*next)) AddItems({*next});  // it was hidden when the rows were made
        // Going forwards matters: with {1, 2, 3} and 2 and 3 hidden, 2 goes below 1, and 3 then
        // goes below the 2 just placed. The first object has none before it and passes null. An
        // object that still has no row is stepped over.
        if (TL_item_s* row = row_of(*next++)) GetTreeList()->MoveItem(row, above, i ? row_of(all[i - 1]) : nullptr);
    }
}

void PanelView::DeleteEmptyFolders(TL_item_s* item) {  // from this one upwards
    TL_tree_list* tree = GetTreeList();
    // The climb ends at the top, at a folder that still has rows, or at a row without an object.
    // The parent is read before the item is deleted.
    if (!item || tree->ItemHasChildren(item)) return;
    const auto* folder = dynamic_cast<INavigatorItem*>(tree->GetNodeOfItem(item));
    if (!folder || !folder->GetObject()) return;
    TL_item_s* above = tree->GetParentItem(item);
    tree->DeleteItem(item);
    DeleteEmptyFolders(above);
}

PanelView::Menu PanelView::TreeMenu(Menu entries) {
    for (NavigatorColumn* column : GetColumnsRange() | std::views::drop(1)) {  // the names stay
        const auto is_on = [column] { return column->ask_shown(); };
        const auto set = [column](bool on) { on ? column->Show() : column->Hide(); };
        m_columnMenu.push_back(OfferToggle(column->ask_title(), is_on, set));
    }
    m_columnMenu.push_back(Offer("Configure...", [this](auto) { ConfigureColumns(); }));
    // An empty entry ends the list, as it does for the main menu below, so the entries passed in
    // must not bring one of their own.
    m_columnMenu.emplace_back();
    // The preview entry needs functions of the panel, so this view can only belong to a
    // NavigatorPanel.
    auto* panel = static_cast<NavigatorPanel*>(GetNavigator());
    const TL_menu_entry_s preview = OfferToggle(
        "Preview", [panel] { return panel->ShowsPreview(); }, [panel](bool on) { panel->ShowPreview(on); }, false);
    // The cascade holds a bare pointer into m_columnMenu, so that list must be complete by now:
    // adding to it later could move its storage. The braces are evaluated from left to right,
    // which lets each command be entered before the next one asks for its number.
    entries.insert(entries.end(),
                   {Offer("Expand All", [this](auto) { ExpandAllNodes(); }),
                    Offer("Collapse All", [this](auto) { CollapseAllNodes(); }),
                    {.kind = TL_menu_cascade, .label = "Columns", .submenu = m_columnMenu.data()},
                    Enter(FreezeColumnsFactory::Create(this, NextId(), "Freeze Column"), "Freeze Column"),
                    Enter(UnFreezeColumnsFactory::Create(this, NextId(), "Unfreeze Column"), "Unfreeze Column"),
                    preview,
                    Offer("Export to Browser", [this](auto) { ExportToBrowser(); }),
                    Offer("Export to Spreadsheet", [this](auto) { ExportToSpreadsheet(); }),
                    {}});
    return entries;
}

}  // namespace QDS::Nav
