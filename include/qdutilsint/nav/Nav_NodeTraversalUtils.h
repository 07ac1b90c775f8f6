// Walks through the nodes of a tree list, from top to bottom as it shows them.
#pragma once
#include "qdutilsint/nav/nav_node.h"

namespace QDS::Nav {

class QDUTILSINT_EXPORT INodeVisitor {
public:
    INodeVisitor(const INodeVisitor&) = default;
    INodeVisitor& operator=(const INodeVisitor&) = default;
    virtual bool VisitNode(NAV_node* node) = 0;  // false ends the walk
    virtual ~INodeVisitor() = default;

protected:
    INodeVisitor() = default;
};

class QDUTILSINT_EXPORT NodeTraversalUtils {
public:
    static void TraverseImmediateChildNodes(NAV_node* node, INodeVisitor* visitor);
    static void TraverseNodesInBranch(NAV_node* node, INodeVisitor* visitor, bool includeNode);
};

}  // namespace QDS::Nav
