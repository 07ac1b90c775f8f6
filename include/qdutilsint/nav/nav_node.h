// A node of a tree list that knows its row and asks the tree about everything else.
#pragma once
#include "qdutilsint/export.h"
#include "widgetry/trees/qdtl.h"

namespace QDS {

class QDUTILSINT_EXPORT NAV_node : public QDTL_node {
public:
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnRemoveFromTree(TL_tree_list* tree, TL_item_s* item) override;
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return 0; }
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override;
    void OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int, int, void*) override;
    void PrintTestData(TL_tree_list* tree, TL_item_s* item) override;

    // A node that accepts drops overrides both. What the target refuses is offered to the node above it.
    virtual int qdIsDropValid(NAV_node* dragged);
    virtual void qdReceiveDrop(NAV_node* dragged, TL_tree_list* tree, TL_cell_t from, TL_cell_t to);

    // Null, false or 0 for a node that is in no tree.
    virtual TL_item_s* GetItem();
    virtual bool AskNodeProperty(int property);
    virtual QDTL_tree_list_application* GetTreeOwner();
    virtual NAV_node* GetParentNode();
    virtual void GetChildNodes(int* count, NAV_node*** nodes, bool shown_only);  // the caller frees the array
    virtual NAV_node* GetChildNode(bool shown_only);
    virtual NAV_node* GetPrevNode();
    virtual NAV_node* GetNextNode();
    virtual bool IsSelected();
    virtual bool IsDropHighlighted();
    virtual int GetNodeStateImage();
    virtual void SetNodeStateImage(int image);
    virtual bool IsExpanded();
    virtual bool HasBeenExpanded();
    virtual void ExpandNode();
    virtual void CollapseNode();
    virtual void PrintColumnData(TL_tree_list* tree, TL_item_s* item);

    void SetTreeList(TL_tree_list* tree) { tree_list = tree; }
    TL_tree_list* GetTreeList() const { return tree_list; }

protected:
    OM::Value<TL_tree_list*> tree_list{0, "tree_list"};
    OM::Value<TL_item_s*> tree_item{1, "tree_item"};
    OM::Value<int> count{2, "count"};
};

}  // namespace QDS
