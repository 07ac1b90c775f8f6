// What stands below a node of the dependency trees, and the nodes that the browser makes itself.
#pragma once
#include "dbw_clients.h"
#include "qdutilsint/dbw/dbw.h"
#include "qdutilsint/nav/nav_rules.h"

namespace QDS {

// Joins the answers of the clients interested in an object. The rules hold no rows or results of
// their own, so each call asks the clients again.
class DBW_rules final : public NAV_rules {
public:
    // The caller owns the array, which is null when the count is 0. On a repeated object the call
    // also inserts a circularity row, so it is more than a query.
    void AskChildEntities(OM::Object* object, NAV_node* node, unsigned char location, int* count,
                          OM::Object*** children) override;
    // The root is always said to have children, without asking a client.
    bool HasChildren(OM::Object* object, NAV_node* node, unsigned char location) override;
    void CreateChildNodes(OM::Object* object, NAV_node* node, TL_item_s* item, TL_tree_list* tree,
                          unsigned char location) override;
    bool CanRepresent(OM::Object* object) const;
    void InitCreate(NAV_module_root* root, DBW_dbw* dbw);  // needs no root

private:
    // Both AskChildEntities and CreateChildNodes rely on this for the objects and for the check
    // against endless branches.
    std::vector<OM::Object*> ask_children(OM::Object* object, NAV_node* node, unsigned char location);
    void create_nodes(const std::vector<OM::Object*>& objects, OM::Object* parent, TL_item_s* parent_item,
                      TL_tree_list* tree, unsigned char location);

    // Set by InitCreate, which must run before children are asked for or nodes are made: the
    // display mode comes from here, and new nodes are registered here.
    OM::Ref<DBW_dbw> owner{0, "owner"};
};
struct DBW_rulesFactory {
    static DBW_rules* Create(NAV_module_root* module_root, DBW_dbw* dbw);
};

// Stands for no object, cannot stay selected, and goes with its row.
class DBW_label_node : public NAV_shared_node {
public:
    // The node must not be used once its row has been removed.
    void OnRemoveFromTree(TL_tree_list*, TL_item_s*) override { OM_delete_object(this); }
    void OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) override;

protected:
    // Called while a node is being initialised, so that it knows its tree and location before it
    // gets a row.
    void join(DBW_dbw* dbw, TL_tree_list* tree, unsigned char location);
    void insert(TL_tree_list* tree, TL_item_s* item, const char* icon, const char* text);
};

// "Children" or "Parents".
class DBW_folder_node final : public DBW_label_node {
public:
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override { return has_children; }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override;
    // The folder gets its row before its contents are known; CreateChildNodes reports afterwards
    // whether there are any.
    virtual void SetHasChildren(bool has) { has_children = has; }
    virtual bool IsChildrenFolder() { return children_folder; }
    void InitCreateFolder(DBW_dbw* dbw, TL_tree_list* tree, bool children_folder);

private:
    // Tells follow_expansion which of the two remembered states belongs to this folder.
    OM::Value<bool> children_folder{1, "children_folder"};
    OM::Value<bool> has_children{2, "has_children"};
};
struct DBW_folder_nodeFactory {
    static DBW_folder_node* CreateFolder(DBW_dbw* dbw, TL_tree_list* tree, bool children_folder);
};

// Ends a branch on which an object comes again.
class DBW_circularity_node final : public DBW_label_node {
public:
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void InitCreateCircularityNode(DBW_dbw* dbw, TL_tree_list* tree, unsigned char location);
};
struct DBW_circularity_nodeFactory {
    static DBW_circularity_node* CreateCircularityNode(DBW_dbw* dbw, TL_tree_list* tree, unsigned char location);
};

}  // namespace QDS
