// What a navigator exchanges with the world around it: the tree's events, the session's selection, news of objects,
// and rows that are dragged.
#include "corebase/sm.h"
#include "modelstore/displayable.h"
#include "qdutilsint/nav/Nav_Navigator.h"
#include "qdutilsint/nav/Nav_NavigatorModuleRoot.h"
#include "qdutilsint/nav/Nav_NavigatorView.h"
#include "src/nav/Nav_Internal.h"
#include "undoledger/undo.h"

namespace QDS::Nav {

// ---- The tree's events ----
bool Navigator::OnNotify(int code, void* data) {
    static constexpr std::pair<int, void (Navigator::*)()> hooks[] = {
        {TL_window_created, &Navigator::OnWindowCreated},
        {TL_window_shown, &Navigator::OnWindowShown},
        {TL_window_destroyed, &Navigator::OnWindowDestroyed},
        {TL_window_hidden, &Navigator::OnWindowHidden},
        {TL_selection_cleared, &Navigator::OnSelectionCleared},
        {TL_selection_changing, &Navigator::OnSelectionChanging},
        {TL_selection_changed, &Navigator::OnSelectionChanged}};
    for (const auto& [event, hook] : hooks)
        if (event == code) (this->*hook)();
    if (code == TL_column_resized) ResizeColumns(*static_cast<int*>(data));
    return false;
}

// ---- The selection ----
UI::ISelectionManager* Navigator::SetSelection(UI::ISelectionManager* manager) {
    m_bSelectionOwner = !manager;
    return std::exchange(m_selectionManager, manager);
}

bool Navigator::IsSelected(const OM::TaggedObject* object) {
    return m_selectionManager && m_selectionManager->IsSelected(object);
}
int Navigator::GetSelectionCount() { return m_selectionManager ? m_selectionManager->GetSelectionCount() : 0; }
void Navigator::GetSelectedObjects(std::vector<tag_t>& out) {
    if (m_selectionManager) m_selectionManager->GetSelectedObjects(out);
}

bool Navigator::IsPrivateSelection(const OM::TaggedObject*) { return false; }

// The report comes back to every client. By the client in it the navigator knows its own selections; what is
// deselected also loses the mark of its other rows.
void Navigator::ReportSelection(const OM::TaggedObject* object, bool selected) {
    const tag_t tag = object->tag();
    if (IsPrivateSelection(object) || PSCM_is_on_list(tag) == selected || !RM_is_valid_displayable_entity(tag)) return;
    SEL_selected_object_s record = SEL_make_selected_object(tag);
    if (selected) record.client = m_nPSCMClientID;
    if (selected)
        PSCM_object_selected(&record);
    else
        PSCM_object_deselected(&record);
}

bool Navigator::SelectObject(const OM::TaggedObject* object) {
    if (!object) return false;
    ReportSelection(object, true);
    return m_selectionManager && m_selectionManager->SelectObject(object);
}

bool Navigator::DeselectObject(const OM::TaggedObject* object) {
    if (!object) return false;
    const bool was_selected = m_selectionManager && m_selectionManager->DeselectObject(object);  // before its report
    ReportSelection(object, false);
    return was_selected;
}

void Navigator::SelectObjects(const std::vector<tag_t>& tags) {
    for (const tag_t tag : tags) SelectObject(TAG_ask<OM::TaggedObject>(tag));
}

void Navigator::DeselectObjects(const std::vector<tag_t>& tags) {
    for (const tag_t tag : tags) DeselectObject(TAG_ask<OM::TaggedObject>(tag));
}

static std::vector<tag_t> selected_in(UI::ISelectionManager& selection) {
    std::vector<tag_t> tags;
    selection.GetSelectedObjects(tags);
    return tags;
}

void Navigator::DeselectAll() {
    DeselectObjects(selected_in(*this));
    OnSelectionChanged();
}

void Navigator::OnSelectItem(INavigatorItem* item, bool select) {
    if (!require(item->GetObject(), "pItem->GetObject() != NULL")) return;
    if (select)
        SelectObject(item->GetObject());
    else
        DeselectObject(item->GetObject());
}

void Navigator::OnSelectionCleared() {
    PSCM_notify_user_event(PSCM_user_cleared, m_nPSCMClientID);
    if (m_selectionManager) m_selectionManager->DeselectAll();
}

bool Navigator::OnPSCMFilter(tag_t) { return true; }

void Navigator::OnPSCMNotify(PSCM_notify_reason_e reason, SEL_selected_object_s* object) {
    if (!m_activeView) return;
    switch (reason) {
        case PSCM_all_removed:
        case PSCM_collapsed:
            if (m_bIgnorePSCM || !m_selectionManager || !m_selectionManager->GetSelectionCount()) return;
            m_activeView->DeselectAll();
            m_selectionManager->DeselectAll();
            return OnSelectionChanged();
        case PSCM_selected:
        case PSCM_deselected:
            if (m_bIgnorePSCM || !object || object->client == m_nPSCMClientID) return;
            if (auto* picked = TAG_ask<OM::TaggedObject>(object->tag))
                m_activeView->OnSelectObject(picked, reason == PSCM_selected);
            return;
        case PSCM_suspended:
        case PSCM_switched_off:
            return SetIgnorePSCM(true);
        case PSCM_resumed:
            return SetIgnorePSCM(false);
        case PSCM_rebuilt:
            SetIgnorePSCM(false);
            return SelectObjects(selected_in(*this));
        default:
            return;
    }
}

// ---- News of objects ----
void Navigator::Notify(const std::vector<OM::TaggedObject*>& objects, UI::Notification::Type type) {
    if (!m_initialized) return;
    if (m_moduleRoot) {
        Batch batch;
        for (OM::TaggedObject* object : objects) batch.add(UI::NotificationFactory::Create(type, object));
        m_moduleRoot->Notify(batch.list());
    }
    if (type != UI::Notification::ObjectCreated) return;
    for (NavigatorView* view : ViewsOfWorkPart()) view->RestoreColumnLayout();
    for (const OM::TaggedObject* object : objects) SelectObject(object);
}

void Navigator::Notify(OM::TaggedObject* object, UI::Notification::Type type) {
    if (m_initialized) Notify(std::vector{object}, type);
}

void Navigator::OnNotification(const UI::IObservable* observable, const std::vector<OM::Object*>& notifications) {
    dispatch(this, observable, notifications, &Navigator::OnObjectCreated, &Navigator::OnObjectChanged,
             &Navigator::OnObjectDeleted);
}

// ---- Dragging ----
bool Navigator::DropOnActiveView(const int* count, TL_item_s** items, TL_tree_list* tree, TL_item_s* target) {
    if (!m_activeView || !count || !items) return true;
    std::vector<INavigatorItem*> dropped;
    for (int i = 0; i < *count; ++i)
        if (INavigatorItem* row = row_of(tree, items[i])) dropped.push_back(row);
    return !dropped.empty() && m_activeView->OnDropItems(dropped, row_of(tree, target));
}

bool Navigator::OnDrop(TL_tree_list* tree, int* count, TL_item_s** items, long, TL_cell_t target, int, int, void*) try {
    {
        UNDO_change change("Drag and Drop");
        if (!DropOnActiveView(count, items, tree, target.item)) {
            UNDO_QD_delete_mark(change.mark());  // a refusal takes nothing back
            return false;
        }
        change.keep();
    }
    if (m_activeView) m_activeView->Refresh();
    return true;
} catch (const Error::Exception&) { ERROR_rethrow_severe("Nav_Navigator"); } catch (...) {
    ERROR_contain([] { throw; });  // without a code, it goes no further than the log
    return false;
}

template <class T> static T* hand_out(const std::vector<T>& values) {
    T* array = SM_alloc_array<T>(values.size());
    std::ranges::copy(values, array);
    return array;
}

DDM_droptype_t Navigator::OnExtDragStart(TL_tree_list* tree, int count, TL_item_s** items, long, int* formats,
                                         char*** names, int** sizes, void*** data) {
    std::vector<tag_t> tags;
    for (int i = 0; i < count; ++i)
        if (const auto* row = dynamic_cast<INavigatorItem*>(tree->GetNodeOfItem(items[i])); row && row->GetObject())
            tags.push_back(row->GetObject()->tag());
    if (tags.empty()) return DDM_no_drop;
    *formats = 1;
    *names = hand_out<char*>({SM_string_copy("Navigator Search")});
    *sizes = hand_out<int>({static_cast<int>(tags.size() * sizeof(tag_t))});
    *data = hand_out<void*>({hand_out(tags)});
    return DDM_drop_link;
}

}  // namespace QDS::Nav
