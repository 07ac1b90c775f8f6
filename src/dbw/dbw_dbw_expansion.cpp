// How far the trees are open. Those of a kind are kept in step.
#include <algorithm>
#include <map>
#include <unordered_set>

#include "corebase/error.h"
#include "dbw_rules.h"
#include "qdutilsint/dbw/dbw_dbw.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";

bool DBW_dbw::IsFolderExpanded(bool children) { return children ? children_folder_expanded : parents_folder_expanded; }

static TL_item_s* find_counterpart(TL_item_s* item, TL_tree_list* tree, TL_tree_list* other) {
    TL_item_s* counterpart = other->GetRootItem();
    for (TL_item_s* row = tree->GetRootItem(); row != item && counterpart; row = tree->GetNextItem(row))
        counterpart = other->GetNextItem(counterpart);
    return counterpart;
}

void DBW_dbw::follow_expansion(TL_item_s* item) {
    TL_tree_list* tree = TL_tree_list::GetTreeOfItem(item);
    const bool expands = !tree->GetItemState(item, TL_expanded);  // told before the change
    if (const auto* folder = dynamic_cast<DBW_folder_node*>(tree->GetNodeOfItem(item)))
        (folder->IsChildrenFolder() ? children_folder_expanded : parents_folder_expanded) = expands;
    const bool in_details = std::ranges::count(details_dialogs, tree, &HostedTree::tree);
    for (const HostedTree& other : in_details ? details_dialogs : dialogs) {
        if (other.tree == tree) continue;
        TL_item_s* row = find_counterpart(item, tree, other.tree);
        if (ERROR_check(row, source, "possible_item != TL_null_item"))
            other.tree->ExpandItem(row, expands ? TL_expand : TL_collapse);
    }
}

// ---- The same root anew ----
namespace {
struct Branch {
    std::map<std::pair<tag_t, unsigned char>, Branch> open;  // by what the row stands for, and its side
};
}  // namespace

static auto identify(TL_tree_list* tree, TL_item_s* item) {
    auto* node = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(item));
    return node ? std::pair(OM_ask_object_tag(node->AskObject()), node->AskLocation()) : std::pair(NULL_TAG, DBW_ROOT);
}
static Branch remember(TL_tree_list* tree, TL_item_s* parent) {
    Branch branch;
    for (TL_item_s* row = tree->GetFirstChildItem(parent); row; row = tree->GetNextSiblingItem(row))
        if (tree->GetItemState(row, TL_expanded)) branch.open[identify(tree, row)] = remember(tree, row);
    return branch;
}
static void reopen(TL_tree_list* tree, TL_item_s* parent, const Branch& branch) {
    for (TL_item_s* row = tree->GetFirstChildItem(parent); row; row = tree->GetNextSiblingItem(row)) {
        const auto open = branch.open.find(identify(tree, row));
        tree->ExpandItem(row, open == branch.open.end() ? TL_collapse : TL_expand);
        if (open != branch.open.end()) reopen(tree, row, open->second);
    }
}

void DBW_dbw::show_root_again() {
    if (!root_entity || dialogs.empty()) return;
    const Branch open = remember(dialogs[0].tree, TL_root);
    if (!DBW__show_root(root_entity)) return;
    for (const HostedTree& hosted : dialogs) reopen(hosted.tree, TL_root, open);
}

// ---- Expand Next Level ----
using Objects = std::unordered_set<const OM::Object*>;

static const OM::Object* object_of(TL_tree_list* tree, TL_item_s* item) {
    auto* node = dynamic_cast<NAV_shared_node*>(tree->GetNodeOfItem(item));
    return node ? node->AskObject() : nullptr;
}

static void collect_open(TL_tree_list* tree, TL_item_s* item, Objects& open) {
    if (!tree->GetItemState(item, TL_expanded)) return;
    open.insert(object_of(tree, item));
    for (TL_item_s* child = tree->GetFirstChildItem(item); child; child = tree->GetNextSiblingItem(child))
        collect_open(tree, child, open);
}

// Opens each object once, however often it stands there.
static void open_next(TL_tree_list* tree, TL_item_s* item, Objects& open) {
    if (tree->GetItemState(item, TL_expanded)) {
        for (TL_item_s* child = tree->GetFirstChildItem(item); child; child = tree->GetNextSiblingItem(child))
            open_next(tree, child, open);
        return;
    }
    const OM::Object* object = object_of(tree, item);
    if (tree->ItemHasChildren(item) && (!object || open.insert(object).second)) tree->ExpandItem(item, TL_expand);
}

void DBW_dbw::ExpandNext() try {
    for (const HostedTree& hosted : dialogs) {
        TL_tree_list* tree = hosted.tree;
        TL_item_s* root = tree->GetRootItem();
        for (TL_item_s* folder = root ? tree->GetFirstChildItem(root) : nullptr; folder;
             folder = tree->GetNextSiblingItem(folder)) {
            if (!tree->GetItemState(folder, TL_expanded)) continue;
            Objects open;
            collect_open(tree, folder, open);
            open_next(tree, folder, open);
        }
    }
} catch (...) { ERROR_rethrow_severe(source); }

}  // namespace QDS
