// The roots shown so far, with Back and Forward. The root in the trees is always the history's current one.
#include <algorithm>

#include "corebase/env.h"
#include "corebase/error.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/pscm.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";
constexpr std::size_t capacity = 10;

bool DBW_dbw::GetPersistentMode() {
    static const System::EnvironmentVariable non_persistent("QDII_NON_PERSISTENT_DEPENDENCIES_PANEL");
    return !non_persistent.IsSet();
}

void DBW_dbw::record_root(Object* object) {
    std::vector<Object*> roots = root_entities.get();
    if (!roots.empty() && roots[current_history_index] == object) return;
    if (roots.empty() || roots.back() != object) {
        if (roots.size() == capacity) roots.erase(roots.begin());
        roots.push_back(object);
        root_entities = roots;
    }
    current_history_index = GetNumHistoryItems() - 1;
}

// ---- Moving ----
// Passes over roots that no client shows any more.
void DBW_dbw::show_from_history(int index, int step) {
    DBW__clear_details();
    selection_delayed = false;
    for (; index >= 0 && index < GetNumHistoryItems(); index += step) {
        current_history_index = index;
        if (DBW__show_root(root_entities[index])) return DBW__select_in_session(GetRootEntity());
    }
}

void DBW_dbw::GoBack() {
    const int index = root_entity ? current_history_index - 1 : current_history_index.get();
    const bool possible = index >= 0 && index < GetNumHistoryItems();
    if (ERROR_check(possible, source,
                    "GetCurrentHistoryIndex() > 0 || (GetRootEntity() == NULL_TAG && GetNumHistoryItems() > 0)"))
        show_from_history(index, -1);
}

void DBW_dbw::GoForward() {
    const auto [count, tag] = DBW__ask_single_selection();
    if (count == 1 && tag != GetRootEntity()) {  // it was selected within the browser, and becomes the root
        PSCM_remove_all_objects(-1);
        return PSCM_tag_selected(tag);
    }
    if (count > 1 || (count == 0 && !GetPersistentMode())) return Regenerate(true);
    if (ERROR_check(current_history_index < GetNumHistoryItems() - 1, source,
                    "GetCurrentHistoryIndex() < GetNumHistoryItems()-1"))
        show_from_history(current_history_index + 1, 1);
}

void DBW_dbw::update_buttons() {
    const auto [count, tag] = DBW__ask_single_selection();
    const int last = GetNumHistoryItems() - 1;
    BackAvailable(current_history_index > 0 || (!root_entity && last >= 0));
    if (count == 1 && tag != GetRootEntity())
        ForwardAvailable(selection_delayed);
    else
        ForwardAvailable(current_history_index < last && (count == 1 || (count == 0 && GetPersistentMode())));
    ExpandNextAvailable(root_entity);
}

// ---- Forgetting ----
void DBW_dbw::forget_forward_roots() {
    std::vector<Object*> roots = root_entities.get();
    if (current_history_index + 1 >= GetNumHistoryItems()) return;
    roots.resize(current_history_index + 1);
    root_entities = roots;
}

void DBW_dbw::ClearHistory() {
    if (Part::Context::GetActiveRootPart() != Part::Context::GetCoreRootPart()) return;
    root_entities = {};
    current_history_index = 0;
    if (root_entity) Regenerate(true);
    update_buttons();
}

void DBW_dbw::OnDirectObjectDelete(tag_t tag) {
    const Object* deleted = TAG_ask_pointer_of_tag(tag);
    std::vector<Object*> roots = root_entities.get();
    if (!std::ranges::count(roots, deleted)) return;
    if (roots[current_history_index] == deleted) roots.resize(current_history_index + 1);
    std::ranges::replace(roots, const_cast<Object*>(deleted), nullptr);
    root_entities = roots;
    Repair();
}

void DBW_dbw::Repair() {
    std::vector<Object*> kept;
    int current = 0;
    for (int i = 0; i < GetNumHistoryItems(); ++i) {
        if (!root_entities[i]) continue;
        if (i <= current_history_index) current = static_cast<int>(kept.size());
        kept.push_back(root_entities[i]);
    }
    root_entities = kept;
    current_history_index = current;
    update_buttons();
}

void DBW_dbw::OnPartClose(tag_t part) {
    const auto belongs = [&](const Object* root) { return PART_ask_part_of_object(OM_ask_object_tag(root)) == part; };
    if (std::ranges::any_of(root_entities.get(), belongs)) ClearHistory();
}

void DBW_dbw::OnPreChangeActiveRootPart() {
    DBW__clear_details();
    DBW__clear_trees();
    ClearHistory();
}

}  // namespace QDS
