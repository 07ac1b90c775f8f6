// The roots shown so far, with Back and Forward.
#include <algorithm>

#include "corebase/env.h"
#include "corebase/error.h"
#include "dbw_rules.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/selection/pscm.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";
// An eleventh root pushes out the oldest.
constexpr std::size_t capacity = 10;

bool DBW_dbw::GetPersistentMode() {
    // Being set is what counts here, whatever the variable's value.
    static const System::EnvironmentVariable non_persistent("QDII_NON_PERSISTENT_DEPENDENCIES_PANEL");
    return !non_persistent.IsSet();
}

void DBW_dbw::record_root(Object* object) {
    if (current_entry() == object->tag()) return;  // shown anew, maybe with others ahead
    std::vector<Object*> roots = root_entities.get();
    // A root that is already the last entry is not added twice, but the index still moves to it:
    // with A, B and the index on A, showing B gives index 1.
    if (roots.empty() || roots.back() != object) {
        if (roots.size() == capacity) roots.erase(roots.begin());
        roots.push_back(object);
        root_entities = roots;
    }
    current_history_index = GetNumHistoryItems() - 1;
}

// ---- Moving ----
tag_t DBW_dbw::current_entry() const {
    // An empty history has index 0 as well, so the index must be checked against the count before
    // it is used.
    const bool exists = current_history_index >= 0 && current_history_index < GetNumHistoryItems();
    return exists ? OM_ask_object_tag(root_entities[current_history_index]) : NULL_TAG;
}

// An entry that no client shows never becomes the root. It counts as one, or Back and Forward could not get past it.
bool DBW_dbw::stands_on_unshown_entry() const {
    Object* entry = TAG_ask_pointer_of_tag(current_entry());
    return entry && !display_rules->CanRepresent(entry);
}

// With empty trees, Back is possible even at index 0, since it then brings back the current entry.
bool DBW_dbw::can_go_back() const { return current_history_index > 0 || (!root_entity && GetNumHistoryItems() > 0); }

void DBW_dbw::GoBack() {
    if (!ERROR_check(can_go_back(), source,
                     "GetCurrentHistoryIndex() > 0 || (GetRootEntity() == NULL_TAG && GetNumHistoryItems() > 0)"))
        return;
    // Into trees that a deselection has emptied, the current entry comes back.
    const bool moves = current_history_index > 0 && (root_entity || stands_on_unshown_entry());
    DBW__clear_details();
    // With index 2 and a root shown, Back goes to entry 1; with empty trees it shows entry 2
    // again. The choice is made above, before replace_root changes root_entity.
    if (moves) current_history_index = current_history_index - 1;
    const tag_t root = current_entry();
    replace_root(root, true);
    DBW__fill_details(root);
    BackAvailable(current_history_index > 0);
    DBW__select_in_session(root);
    // Set last, because handling a selection also sets whether Forward is available.
    if (moves) ForwardAvailable(true);
}

void DBW_dbw::GoForward() {
    const auto [count, tag] = DBW__ask_single_selection();
    // With several objects selected, or none, Regenerate empties the trees.
    if (count > 1 || (count == 0 && !GetPersistentMode())) return Regenerate(true);
    const bool at_root = tag == GetRootEntity() || (tag == current_entry() && stands_on_unshown_entry());
    if (count == 1 && !at_root) {  // it was selected within the browser; selected from outside, it becomes the root
        PSCM_remove_all_objects(-1);
        return PSCM_tag_selected(tag);
    }
    // What is left is a step through the history, with the root itself selected or, in persistent
    // mode, nothing.
    if (!ERROR_check(has_entries_ahead(), source,
                     count ? "false" : "GetCurrentHistoryIndex() < GetNumHistoryItems()-1"))
        return;
    current_history_index = current_history_index + 1;
    replace_root(current_entry(), true);
    DBW__select_in_session(current_entry());
    BackAvailable(GetNumHistoryItems() > 1);
    ForwardAvailable(has_entries_ahead());
}

// ---- Forgetting ----
void DBW_dbw::forget_forward_roots() {
    if (!has_entries_ahead()) return;
    std::vector<Object*> roots = root_entities.get();
    // The current entry stays as the last: index 1 among four roots leaves two.
    roots.resize(current_history_index + 1);
    root_entities = roots;
}

void DBW_dbw::ClearHistory() {
    if (Part::Context::GetActiveRootPart() != Part::Context::GetCoreRootPart()) return;
    // The history is emptied before Regenerate, which records the root anew when a single object
    // is selected, so that the root becomes the only entry. The buttons are set afterwards, since
    // showing a root sets them too.
    root_entities = {};
    current_history_index = 0;
    if (root_entity) Regenerate(true);
    BackAvailable(false);
    ForwardAvailable(false);
}

void DBW_dbw::OnDirectObjectDelete(tag_t tag) {
    // This must come before the entries are set to null, while the deleted object can still be
    // recognised as the current one.
    if (tag && tag == current_entry()) forget_forward_roots();
    for (std::size_t i = 0; i < root_entities.size(); ++i)
        if (OM_ask_object_tag(root_entities[i]) == tag) root_entities.set(i, nullptr);
    Repair();
}

void DBW_dbw::Repair() {
    std::vector<Object*> kept;
    int current = 0;
    for (int i = 0; i < GetNumHistoryItems(); ++i) {
        if (!root_entities[i]) continue;
        // The index follows the last surviving entry at or before the old position. With A, null,
        // C and index 1, A and C are kept and the index becomes 0; if nothing survives up to
        // there, it is 0 too.
        if (i <= current_history_index) current = static_cast<int>(kept.size());
        kept.push_back(root_entities[i]);
    }
    current_history_index = current;
    root_entities = kept;
    BackAvailable(can_go_back());
    ForwardAvailable(has_entries_ahead());
    ExpandNextAvailable(root_entity);
}

void DBW_dbw::OnPartClose(tag_t part) {
    const auto belongs = [&](const Object* root) { return PART_ask_part_of_object(OM_ask_object_tag(root)) == part; };
    // One root from the closing part is enough to drop the whole history.
    if (std::ranges::any_of(root_entities.get(), belongs)) ClearHistory();
}

void DBW_dbw::OnPreChangeActiveRootPart() {
    DBW__clear_details();
    DBW__clear_trees();
    // The trees are already empty, so ClearHistory finds no root and does not build them again.
    ClearHistory();
}

}  // namespace QDS
