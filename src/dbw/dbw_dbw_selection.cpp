// The root of the trees follows the session's selection.
#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "dbw_rules.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/evt.h"
#include "widgetry/pscm.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";

DBW_dbw::Selection DBW_dbw::DBW__ask_single_selection() const {
    Selection selection{};
    if (PSCM_is_transient_selection_active()) return selection;
    const SEL_selected_object_s* entry = nullptr;
    while (selection.count < 2 && (entry = PSCM_find_next_in_list(selection_client, entry)))
        if (++selection.count == 1) selection.tag = entry->tag;
    return selection;
}

// ---- Showing a root ----
bool DBW_dbw::DBW__show_root(Object* object) {
    DBW__clear_trees();
    const NAV_shared_node* node = nullptr;
    for (const DBW_client_s& client : DBW__ask_interested_clients(object)) {
        ERROR_check(!node, source, "root_node == nullptr");
        for (const HostedTree& hosted : dialogs) {
            node = display_rules->create_node(client, object, nullptr, TL_root, hosted.tree, DBW_ROOT);
            if (node) hosted.tree->ExpandItem(hosted.tree->GetRootItem(), TL_expand);
        }
    }
    record_root(object);
    if (node)
        root_entity = object;
    else
        DBW__clear_trees();
    update_buttons();
    return node;
}

void DBW_dbw::DBW__clear_trees() {
    for (const HostedTree& hosted : dialogs) hosted.tree->DeleteAllItems();
    root_entity = nullptr;
    update_buttons();
}

void DBW_dbw::Regenerate(bool force) {
    const auto [count, tag] = DBW__ask_single_selection();
    if (!force && count == 1 && tag == GetRootEntity()) return update_buttons();
    selection_delayed = false;
    if (count == 1)
        DBW__show_root(TAG_ask_pointer_of_tag(tag));
    else
        DBW__clear_trees();
}

void DBW_dbw::RefreshDBWAndDetails() {
    if (refresh) return;
    refresh = EVT_add_workproc([this] {
        refresh = 0;
        const bool browsing = selection_delayed && root_entity && DBW__ask_single_selection().count == 1;
        if (is_dbw_active) browsing ? show_root_again() : Regenerate(false);
        if (is_details_active) show_details_of_selection();
    });
}

// ---- Selecting ----
std::vector<TL_item_s*> DBW_dbw::find_rows(const Object* object) {
    if (!std::exchange(rows_known, true)) {
        rows_of_objects.clear();
        for (NAV_shared_node* node : GetAllNodes())
            rows_of_objects[OM_ask_object_tag(node->AskObject())].push_back(node->GetItem()->tag());
    }
    std::vector<TL_item_s*> rows;
    if (const auto found = rows_of_objects.find(OM_ask_object_tag(object)); object && found != rows_of_objects.end())
        for (const tag_t row : found->second)
            if (auto* item = TAG_ask<TL_item_s>(row)) rows.push_back(item);
    return rows;
}
void DBW_dbw::GetItemsOfObject(TL_tree_list* tree, Object* object, int* count, TL_item_s*** items) {
    std::vector<TL_item_s*> rows = find_rows(object);
    std::erase_if(rows, [&](TL_item_s* item) { return TL_tree_list::GetTreeOfItem(item) != tree; });
    *count = static_cast<int>(rows.size());
    *items = rows.empty() ? nullptr : SM_alloc_array<TL_item_s*>(rows.size());
    std::ranges::copy(rows, *items);
}

bool DBW_dbw::AskSelectionInDBW() { return in_dbw_selection; }
void DBW_dbw::SetSelectionInDBW(bool in_dbw) { in_dbw_selection = in_dbw; }

void DBW_dbw::DBW__select_in_session(tag_t object) {
    const DBW_selecting selecting(*this);
    try {
        PSCM_remove_all_objects(-1);
        PSCM_tag_selected(object);
    } catch (...) { ERROR_rethrow_severe(source); }
}

void DBW_dbw::OnEntitySelect(tag_t entity, bool selected) {
    if (!is_dbw_active && !is_details_active) return;
    Object* object = TAG_ask_pointer_of_tag(entity);
    if (object && object->is_being_deleted()) {  // more may follow: what is left is shown when all are gone
        DBW__clear_details();
        DBW__clear_trees();
        return RefreshDBWAndDetails();
    }
    if (is_details_active) show_details_of_selection();
    if (!is_dbw_active) return;
    if (!in_dbw_selection) {
        forget_forward_roots();
        return Regenerate(false);
    }
    for (TL_item_s* row : find_rows(object)) TL_tree_list::GetTreeOfItem(row)->SetItemState(row, TL_selected, selected);
    selection_delayed = true;
    update_buttons();
}

void DBW_dbw::DBW__on_selection_event(int reason, tag_t object) {
    switch (reason) {
        case PSCM_selected:
        case PSCM_deselected:
            return OnEntitySelect(object, reason == PSCM_selected);
        case PSCM_all_removed:
            if (in_dbw_selection) return;
            DBW__clear_details();
            return DBW__clear_trees();
        case PSCM_collapsed:
            for (const HostedTree& hosted : dialogs)
                if (TL_item_s* root = hosted.tree->GetRootItem()) hosted.tree->ExpandItem(root, TL_collapse);
            return;
        case PSCM_rebuilt:
            Regenerate(true);
            return show_details_of_selection();
        case PSCM_reset:
        case PSCM_resumed:
        case PSCM_suspended:
        case PSCM_switched_off:
            DBW__clear_details();
            DBW__clear_trees();
            if (!GetPersistentMode()) return ClearHistory();
            if (reason == PSCM_reset || reason == PSCM_resumed) return;
            BackAvailable(false);
            return ForwardAvailable(false);
    }
}

}  // namespace QDS
