#include "application/nav/panel.h"

#include <ranges>

#include "qdutilsint/nav/Nav_NavigatorColumn.h"
#include "qdutilsint/nav/Nav_NavigatorCommand.h"
#include "qdutilsint/nav/Nav_NavigatorFilter.h"
#include "qdutilsint/nav/Nav_NavigatorGroupLevel.h"
#include "qdutilsint/nav/Nav_NavigatorItem.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"

namespace QDS::Nav {
namespace {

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
    for (const SEL_selected_object_s* picked = nullptr; (picked = PSCM_find_next_in_list(GetPSCMClientID(), picked));)
        FollowSelection(PSCM_selected, picked);
    constexpr int listener_level = 8;
    Part::Context::AddContextEventListener(this, listener_level);
    Show();
}

void NavigatorPanel::CloseAndDelete() {
    Part::Context::RemoveContextEventListener(this);
    PSCM_client_deregister(GetPSCMClientID());
    NavigatorModuleRoot* root = GetModuleRoot();
    Close();
    OM_delete_object(this);
    OM_delete_object(root);
}

void NavigatorPanel::OnActiveContextEvent(const Part::Context::ActiveContextEvent* event) {
    if (!event->IsWorkPartChangeEvent()) return;
    if (event->IsPostNotificationEvent()) return CreateViewsForPart(CONTEXT_ask_work_part());
    Save();
    RemoveViewsForPart(event->GetOutgoing().work_part);
}

// ---- The selection ----
void NavigatorPanel::FollowSelection(int reason, const SEL_selected_object_s* object) {
    if (reason == PSCM_all_removed) m_picks.clear();
    if (!object) return OnPSCMNotify(static_cast<PSCM_notify_reason_e>(reason), nullptr);
    SEL_selected_object_s seen = *object;
    seen.tag = RowObjectOf(object->tag);
    if (reason == PSCM_selected) m_picks[seen.tag].insert(object->tag);
    if (reason == PSCM_deselected) {
        m_picks[seen.tag].erase(object->tag);
        if (std::ranges::any_of(m_picks[seen.tag], PSCM_is_on_list)) return;
        m_picks.erase(seen.tag);
    }
    OnPSCMNotify(static_cast<PSCM_notify_reason_e>(reason), &seen);
}

// The framework tells the session's selection only of what can be displayed, which a feature can't.
void NavigatorPanel::OnSelectItem(INavigatorItem* row, bool select) {
    Navigator::OnSelectItem(row, select);
    const tag_t object = row->GetObject()->tag();
    if (!PART_ask_part_of_object(object)) return;  // a folder
    if (select) return PSCM_tag_selected(object);
    if (const auto picks = m_picks.extract(object)) std::ranges::for_each(picks.mapped(), PSCM_tag_deselected);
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

int PanelView::NextId() const { return GetNavigator()->GetNumberOfCommands() + 1; }

TL_menu_entry_s PanelView::Enter(NavigatorCommand* command, const char* label) {
    GetNavigator()->AddCommand(command);
    return {.kind = TL_menu_command, .command = command->GetCommandID(), .label = label};
}

TL_menu_entry_s PanelView::Offer(const char* label, Work work) {
    auto* action = create<Action>(this, NextId(), label);
    action->work = std::move(work);
    return Enter(action, label);
}

TL_menu_entry_s PanelView::OfferWithoutMark(const char* label, Work work) {
    auto* action = create<Action>(this, NextId(), label);
    action->work = std::move(work);
    action->SetIsUndoable(false);
    return Enter(action, label);
}

TL_menu_entry_s PanelView::OfferToggle(const char* label, std::function<bool()> is_on, std::function<void(bool)> set) {
    auto* action = create<Action>(this, NextId(), label);
    action->work = [=](auto) { set(!is_on()); };
    action->is_on = is_on;
    return Enter(action, label);
}

TL_menu_entry_s PanelView::OfferLevel(const char* label, NavigatorGroupLevel* level) {
    const auto is_on = [level] { return level->GetIsEnabled(); };
    return OfferToggle(label, is_on, [level, this](bool on) {
        level->SetIsEnabled(on);
        Refresh();
    });
}

TL_menu_entry_s PanelView::OfferFilter(const char* label, const char* filter_name) {
    NavigatorFilter* filter = GetNavigator()->FindFilter(filter_name);
    const auto is_on = [filter] { return filter->GetIsActive(); };
    return OfferToggle(label, is_on, [filter, this](bool on) {
        filter->SetIsActive(on);
        Refresh();
    });
}

PanelView::Menu PanelView::TreeMenu(Menu entries) {
    for (NavigatorColumn* column : GetColumnsRange() | std::views::drop(1)) {  // the names stay
        const auto is_on = [column] { return column->ask_shown(); };
        const auto set = [column](bool on) { on ? column->Show() : column->Hide(); };
        m_columnMenu.push_back(OfferToggle(column->ask_title(), is_on, set));
    }
    m_columnMenu.emplace_back();
    entries.insert(entries.end(),
                   {OfferWithoutMark("Expand All", [this](auto) { ExpandAllNodes(); }),
                    OfferWithoutMark("Collapse All", [this](auto) { CollapseAllNodes(); }),
                    {.kind = TL_menu_cascade, .label = "Columns", .submenu = m_columnMenu.data()},
                    Enter(FreezeColumnsFactory::Create(this, NextId(), "Freeze Column"), "Freeze Column"),
                    Enter(UnFreezeColumnsFactory::Create(this, NextId(), "Unfreeze Column"), "Unfreeze Column"),
                    OfferWithoutMark("Export to Browser", [this](auto) { ExportToBrowser(); }),
                    OfferWithoutMark("Export to Spreadsheet", [this](auto) { ExportToSpreadsheet(); }),
                    {}});
    return entries;
}

}  // namespace QDS::Nav
