// How far the trees are open. Those of a kind are kept in step.
#include <algorithm>
#include <unordered_set>
#include <utility>

#include "corebase/error.h"
#include "dbw_rules.h"
#include "dbw_trees.h"
#include "qdutilsint/dbw/dbw_dbw.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";

bool DBW_dbw::IsFolderExpanded(bool children) { return children ? children_folder_expanded : parents_folder_expanded; }

// Rows are matched by position alone: both trees are walked together from their roots, so the
// third row of one answers to the third of the other. The item must be a row of the first tree, as
// the walk ends only there or when the other tree runs out, which gives null.
static TL_item_s* find_counterpart(TL_item_s* item, TL_tree_list* tree, TL_tree_list* other) {
    TL_item_s* counterpart = other->GetRootItem();
    for (TL_item_s* row = tree->GetRootItem(); row != item && counterpart; row = tree->GetNextItem(row))
        counterpart = other->GetNextItem(counterpart);
    return counterpart;
}

static void report_missing_row(TL_item_s* item, TL_tree_list* tree, TL_tree_list* other, bool in_details) {
    static bool reported[2];  // once for each kind of tree
    // The level is tested first, so a call with checking off does not use up the one report.
    if (ERROR_ask_checking_level() <= 0 || std::exchange(reported[in_details], true)) return;
    TL_tree_list_item* node = tree->GetNodeOfItem(item);
    ERROR_lprintf("Failed to find equivalent of node &%p from tree &%p in tree &%p\n", static_cast<void*>(node),
                  static_cast<void*>(tree), static_cast<void*>(other));
    OM_error_print_object(node);
    ERROR_check(false, source, "possible_item != TL_null_item");
}

void DBW_dbw::follow_expansion(TL_item_s* item) {
    TL_tree_list* tree = TL_tree_list::GetTreeOfItem(item);
    const bool expands = !tree->GetItemState(item, TL_expanded);  // told before the change
    // The folder's new state outlives its row: CreateChildNodes asks IsFolderExpanded for the next
    // root and opens its folders alike.
    if (auto* folder = dynamic_cast<DBW_folder_node*>(tree->GetNodeOfItem(item)))
        (folder->IsChildrenFolder() ? children_folder_expanded : parents_folder_expanded) = expands;
    const bool in_details = std::ranges::count(details_dialogs, tree, &HostedTree::tree);
    for (const HostedTree& other : in_details ? details_dialogs : dialogs) {
        if (other.tree == tree) continue;
        // Toggling keeps the rows in step only if both were in the same state before.
        if (TL_item_s* row = find_counterpart(item, tree, other.tree))
            other.tree->ExpandItem(row, TL_toggle);
        else
            report_missing_row(item, tree, other.tree, in_details);
    }
}

// ---- Expand Next Level ----
using Objects = std::unordered_set<const OM::Object*>;

static void collect_open(TL_tree_list* tree, TL_item_s* item, Objects& open) {
    // A closed row ends the search, so what is open beneath it does not count.
    if (!tree->GetItemState(item, TL_expanded)) return;
    open.insert(DBW__ask_object_of_item(tree, item));
    for (TL_item_s* child = tree->GetFirstChildItem(item); child; child = tree->GetNextSiblingItem(child))
        collect_open(tree, child, open);
}

// Opens each object once, however often it stands there.
static void open_next(TL_tree_list* tree, TL_item_s* item, Objects& open) {
    // Open rows are only passed through. A closed one is opened but not entered, so one call adds
    // a single level.
    if (tree->GetItemState(item, TL_expanded)) {
        for (TL_item_s* child = tree->GetFirstChildItem(item); child; child = tree->GetNextSiblingItem(child))
            open_next(tree, child, open);
        return;
    }
    const OM::Object* object = DBW__ask_object_of_item(tree, item);
    // Of two closed rows of one object the first opens and enters the set, and the second stays
    // closed. Rows without an object open regardless.
    if (!object || open.insert(object).second) tree->ExpandItem(item, TL_expand);
}

void DBW_dbw::ExpandNext() try {
    for (const HostedTree& hosted : dialogs) {
        TL_tree_list* tree = hosted.tree;
        TL_item_s* root = tree->GetRootItem();
        for (TL_item_s* folder = root ? tree->GetFirstChildItem(root) : nullptr; folder;
             folder = tree->GetNextSiblingItem(folder)) {
            if (!tree->GetItemState(folder, TL_expanded)) continue;
            Objects open;
            // The whole folder is gathered before anything opens, or a closed row above an open
            // one of the same object would open too. The set is new for each folder, so an object
            // may open under both.
            collect_open(tree, folder, open);
            open_next(tree, folder, open);
        }
    }
} catch (...) { ERROR_rethrow_severe(source); }

}  // namespace QDS
