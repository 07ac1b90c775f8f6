// The root of the trees follows the session's selection.
#include <algorithm>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "dbw_rules.h"
#include "dbw_trees.h"
#include "modelstore/update.h"
#include "occtree/original.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/selection/pscm.h"
#include "widgetry/session/evt.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";

// The count stops at 2, which stands for "several"; the tag is that of the first object and means
// something alone only when the count is 1. While a transient selection is active, the answer is
// an empty selection.
DBW_dbw::Selection DBW_dbw::DBW__ask_single_selection() const {
    Selection selection{};
    if (PSCM_is_transient_selection_active()) return selection;
    const SEL_selected_object_s* entry = nullptr;
    while (selection.count < 2 && (entry = PSCM_find_next_in_list(selection_client, entry)))
        if (++selection.count == 1) selection.tag = entry->tag;
    return selection;
}

// ---- Showing a root ----
bool DBW_dbw::DBW__show_root(tag_t tag, bool from_history) {
    if (!ERROR_check(tag, source, "selected_object == NULL_TAG") ||
        !ERROR_check(TAG_ask_tag_loaded(tag), source, "!TAG_ask_tag_loaded(selected_object)"))
        return false;
    Object* object = TAG_ask_pointer_of_tag(tag);
    NAV_shared_node* node = nullptr;
    for (const DBW_client_s& client : DBW__ask_interested_clients(object)) {
        // One interested client is expected for a root, so a node left by an earlier client is
        // reported.
        ERROR_check(!node, source, "root_node == nullptr");
        for (const HostedTree& hosted : dialogs) {
            node = client.create_node(object, nullptr, TL_root, hosted.tree, DBW_ROOT);
            if (node) AddNodeToDBW(node);
            // Opening the root row brings its two folders into view.
            if (TL_item_s* first = hosted.tree->GetRootItem()) hosted.tree->ExpandItem(first, TL_expand);
        }
    }
    root_entity = object;
    // The root is recorded even if no client made a node for it. Such an entry is what
    // stands_on_unshown_entry looks for, so that Back and Forward can step over it.
    if (!from_history) record_root(object);
    // can_go_back reads both root_entity and the index, so both must be up to date by now.
    BackAvailable(can_go_back());
    ForwardAvailable(has_entries_ahead());
    ExpandNextAvailable(true);
    // Without an interested client this is null, and replace_root empties the trees again.
    return node;
}

void DBW_dbw::DBW__clear_trees() {
    for (const HostedTree& hosted : dialogs) hosted.tree->DeleteAllItems();
    for (NAV_shared_node* node : GetAllNodes()) RemoveNodeFromDBW(node);
    // Only the root is forgotten, not the history, which lets Back show the current entry again.
    root_entity = nullptr;
    ExpandNextAvailable(false);
}

void DBW_dbw::replace_root(tag_t object, bool from_history) {
    DBW__clear_trees();
    if (object && !TAG_ask_tag_loaded(object)) return;  // a component whose part is closed
    // A failed attempt may already have set root_entity, so clearing again makes it null and turns
    // Expand Next off.
    if (!DBW__show_root(object, from_history)) DBW__clear_trees();
}

void DBW_dbw::Regenerate(bool force) {
    const auto [count, tag] = DBW__ask_single_selection();
    ForwardAvailable(false);
    selection_delayed = false;
    if (count != 1) return DBW__clear_trees();
    // With force the trees are rebuilt even for the same root. The history does not grow by that
    // when the root is its current entry, as record_root then returns at once.
    if (force || tag != GetRootEntity()) replace_root(tag, false);
}

void DBW_dbw::RefreshDBWAndDetails() {
    // A pending workproc serves all requests made before it runs, so a burst of deletions leads to
    // one refresh.
    if (!refresh) refresh = EVT_add_workproc([this] { DBW__delayed_refresh(); });
}

void DBW_dbw::DBW__delayed_refresh() {
    // Reset first, so that a request made during this refresh can schedule another.
    refresh = 0;
    const auto [count, tag] = DBW__ask_single_selection();
    if (count != 1) {
        DBW__clear_trees();
        BackAvailable(can_go_back());
        return DBW__clear_details();
    }
    if (tag != GetRootEntity()) replace_root(tag, false);
    // Details that already belong to the selected object are left alone.
    if (tag == OM_ask_object_tag(details_root_entity)) return;
    DBW__clear_details();
    if (is_details_active) DBW__fill_details(tag);  // undo does not bring the details back
}

// ---- Selecting ----
void DBW_dbw::GetItemsOfObject(TL_tree_list* tree, Object* object, int* count, TL_item_s*** items) {
    // The caller owns the resulting array and releases it with SM_free, as highlight_rows does.
    // Without a match the count is 0 and the array null.
    std::vector<TL_item_s*> rows;
    if (ERROR_check(tree, source, "tree != nullptr")) rows = tree->GetAllItems();
    std::erase_if(rows, [&](TL_item_s* item) { return DBW__ask_object_of_item(tree, item) != object; });
    *count = static_cast<int>(rows.size());
    *items = rows.empty() ? nullptr : SM_alloc_array<TL_item_s*>(rows.size());
    std::ranges::copy(rows, *items);
}

// Rows stand for the objects of a component's part, not for their occurrences.
void DBW_dbw::highlight_rows(tag_t entity, bool selected) {
    Object* object = TAG_ask_pointer_of_tag(OCC_ask_original_entity(entity));
    if (!object) return;
    for (const HostedTree& hosted : dialogs) {
        int count = 0;
        TL_item_s** rows = nullptr;
        GetItemsOfObject(hosted.tree, object, &count, &rows);
        // An object may stand on several branches, so each of its rows is marked.
        for (int i = 0; i < count; ++i) hosted.tree->SetItemState(rows[i], TL_selected, selected);
        SM_free(rows);
    }
}

bool DBW_dbw::AskSelectionInDBW() { return in_dbw_selection; }
void DBW_dbw::SetSelectionInDBW(bool in_dbw) { in_dbw_selection = in_dbw; }

void DBW_dbw::DBW__select_in_session(tag_t object) {
    // Declared outside the try block, the guard lasts through both session calls and is still
    // there while a failure is handled.
    const DBW_selecting selecting(*this);
    try {
        PSCM_remove_all_objects(-1);
        PSCM_tag_selected(object);
    } catch (...) { ERROR_rethrow_severe(source); }
}

void DBW_dbw::follow_outside_selection(Selection selection, bool selected) {
    ForwardAvailable(false);
    // The entries ahead go before the new root is recorded: with A, B, C and the index on B,
    // selecting D leaves A, B, D.
    forget_forward_roots();
    selection_delayed = false;
    // A different single object becomes the root. The trees stay as they are only when the root
    // itself has just been selected; in the remaining cases they are emptied.
    if (selection.count == 1 && selection.tag != GetRootEntity())
        replace_root(selection.tag, false);
    else if (selection.count != 1 || !selected)
        DBW__clear_trees();
    BackAvailable(can_go_back());
}

void DBW_dbw::OnEntitySelect(tag_t entity, bool selected) {
    if (!is_dbw_active && !is_details_active) return;
    Selection selection = DBW__ask_single_selection();
    const Object* object = TAG_ask_pointer_of_tag(entity);
    if (!selected && (UPDATE_is_update_in_progress() || (object && object->is_being_deleted()))) {
        selection = {};  // what is left may refer to what goes, or go next: it is shown when the deleting is over
        RefreshDBWAndDetails();
    }
    if (is_details_active) {
        // Decided before the clearing, which resets details_root_entity. After a deselection, the
        // details are filled again only if the one object left is not the one they already show.
        const bool refill =
            selection.count == 1 && (selected || selection.tag != OM_ask_object_tag(details_root_entity));
        DBW__clear_details();
        if (refill) DBW__fill_details(selection.tag);
    }
    if (!is_dbw_active) return;
    if (!in_dbw_selection) return follow_outside_selection(selection, selected);
    // A selection made within the browser marks rows but keeps the root, so that one can click
    // through a tree without losing it.
    highlight_rows(entity, selected);
    // Forward is offered for a single object other than the root, because GoForward would make
    // that object the root.
    ForwardAvailable(selection.count == 1 && (selection.tag != GetRootEntity() || has_entries_ahead()));
    selection_delayed = true;
}

void DBW_dbw::DBW__on_selection_event(int reason, tag_t object) {
    switch (reason) {
        case PSCM_selected:
        case PSCM_deselected:
            return OnEntitySelect(object, reason == PSCM_selected);
        case PSCM_all_removed:
            // While the browser itself is selecting, clearing the session's selection must not
            // empty the trees.
            if (in_dbw_selection) return;
            DBW__clear_details();
            DBW__clear_trees();
            return BackAvailable(can_go_back());
        case PSCM_collapsed:
            for (const HostedTree& hosted : dialogs)
                if (TL_item_s* root = hosted.tree->GetRootItem()) hosted.tree->ExpandItem(root, TL_collapse);
            return;
        case PSCM_rebuilt:
            // Forced, because the trees must be built again even if the selected object is still
            // their root.
            Regenerate(true);
            if (DBW__ask_single_selection().count == 1) show_details_of_selection();
            return;
        case PSCM_reset:
        case PSCM_resumed:
        case PSCM_suspended:
        case PSCM_switched_off:
            DBW__clear_details();
            DBW__clear_trees();
            // In persistent mode the history survives. After a reset or resumption the buttons
            // stay as they are; when suspended or switched off, both are disabled although entries
            // remain.
            if (!GetPersistentMode()) return ClearHistory();
            if (reason == PSCM_reset || reason == PSCM_resumed) return;
            BackAvailable(false);
            return ForwardAvailable(false);
    }
}

}  // namespace QDS
