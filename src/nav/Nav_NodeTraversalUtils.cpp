/*
 * Walks the rows below a node of a tree list from top to bottom and hands them to a visitor,
 * either the direct children or the whole branch. The visitor steers the walk: when it returns
 * false, everything still ahead is given up, on all levels.
 */
#include "qdutilsint/nav/Nav_NodeTraversalUtils.h"

#include "corebase/error.h"

namespace QDS::Nav {

constexpr const char* source = "Nav_NodeTraversalUtils";

static bool is_in_tree(NAV_node* node) {
    return ERROR_check(node && node->GetItem() && node->GetTreeList(), source, "false");
}

static bool visit(TL_tree_list* tree, TL_item_s* item, INodeVisitor* visitor) {
    TL_tree_list_item* found = tree->GetNodeOfItem(item);
    if (auto* node = dynamic_cast<NAV_node*>(found)) return visitor->VisitNode(node);
    // A row that is no NAV_node is reported and ends the walk like a refusal by the visitor.
    OM_error_print_object(found);
    if (ERROR_ask_checking_level() > 0)
        ERROR_assertion_failed(source, __LINE__, "Node &%p is not a subclass of NAV_node", static_cast<void*>(found));
    return false;
}

// The next row is asked for after the visit, which may have opened the row.
static bool visit_below(TL_tree_list* tree, TL_item_s* item, INodeVisitor* visitor, bool whole_branch) {
    // Depth first: a row's own branch is finished before its next sibling.
    for (item = tree->GetFirstChildItem(item); item; item = tree->GetNextSiblingItem(item))
        if (!visit(tree, item, visitor) || (whole_branch && !visit_below(tree, item, visitor, true))) return false;
    return true;
}

void NodeTraversalUtils::TraverseImmediateChildNodes(NAV_node* node, INodeVisitor* visitor) {
    if (is_in_tree(node)) visit_below(node->GetTreeList(), node->GetItem(), visitor, false);
}

void NodeTraversalUtils::TraverseNodesInBranch(NAV_node* node, INodeVisitor* visitor, bool includeNode) {
    if (!is_in_tree(node)) return;
    // Both are fetched before the first visit for that reason.
    TL_tree_list* tree = node->GetTreeList();  // the visit may take the node out of it
    TL_item_s* item = node->GetItem();
    if (!includeNode || visit(tree, item, visitor)) visit_below(tree, item, visitor, true);
}

}  // namespace QDS::Nav
