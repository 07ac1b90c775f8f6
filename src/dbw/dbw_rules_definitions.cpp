/*
 * Builds what stands below a node from the answers of the interested clients. Under the root,
 * CreateChildNodes inserts two folders and fills each with the objects of its side; further down
 * it continues on the side where the node stands. Both paths take their objects from ask_children,
 * which ends a branch with a circularity row when an object already stands above itself, and hand
 * them to create_nodes. New nodes are registered with the owning browser, so InitCreate must have
 * linked the two before.
 */
#include <algorithm>

#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/sm.h"
#include "dbw_rules.h"
#include "dbw_trees.h"
#include "qdutilsint/dbw/dbw_dbw.h"

namespace QDS {

constexpr const char* source = "dbw_rules_definitions";

static const OM::Class<DBW_rules, NAV_rules> rules_class{"QDS::DBW_rules", "QDS::DBW", 2, OM::ordinary | OM::window};
static const OM::Class<DBW_folder_node, NAV_shared_node> folder_class{"QDS::DBW_folder_node", "QDS::DBW", 3};
static const OM::Class<DBW_circularity_node, NAV_shared_node> circularity_class{"QDS::DBW_circularity_node", "QDS::DBW",
                                                                                4};

DBW_rules* DBW_rulesFactory::Create(NAV_module_root* module_root, DBW_dbw* dbw) {
    auto* rules = OM_create_object<DBW_rules>();
    rules->InitCreate(module_root, dbw);
    return rules;
}

void DBW_rules::InitCreate(NAV_module_root*, DBW_dbw* dbw) {
    // The link goes both ways: the browser asks these rules whether a root can be shown, and they
    // ask it for the display mode.
    dbw->SetRules(this);
    owner = dbw;
}

bool DBW_rules::CanRepresent(OM::Object* object) const { return !DBW__ask_interested_clients(object).empty(); }

// ---- What stands below a node ----
static bool repeats_parent(OM::Object* object, TL_tree_list* tree, TL_item_s* item) {
    // The walk begins at the parent, so a row does not count as its own repetition. It goes up to
    // the root: in A, B, A the lower A finds the upper one.
    while ((item = tree->GetParentItem(item)))
        if (DBW__ask_object_of_item(tree, item) == object) return true;
    return false;
}

std::vector<OM::Object*> DBW_rules::ask_children(OM::Object* object, NAV_node* node, unsigned char location) {
    TL_tree_list* tree = node->GetTreeList();
    // Tested before the clients are asked. With A and B depending on each other, the branch would
    // otherwise grow by another level each time it is opened; here the second A gets a single row
    // that says so, and no objects are returned.
    if (repeats_parent(object, tree, node->GetItem())) {
        tree->InsertItem(DBW_circularity_nodeFactory::CreateCircularityNode(owner, tree, location), node->GetItem());
        return {};
    }
    std::vector<OM::Object*> children;
    for (const DBW_client_s& client : DBW__ask_interested_clients(object)) {
        int count = 0;
        OM::Object** found = nullptr;
        client.ask_children(object, node, owner->AskDisplayMode(), location, &count, &found);
        // The client's array is copied and then released here, so the result owns nothing but the
        // list itself.
        children.insert(children.end(), found, found + count);
        SM_free(found);
    }
    return children;
}

void DBW_rules::AskChildEntities(OM::Object* object, NAV_node* node, unsigned char location, int* count,
                                 OM::Object*** children) {
    const std::vector<OM::Object*> found = ask_children(object, node, location);
    *count = static_cast<int>(found.size());
    *children = found.empty() ? nullptr : SM_alloc_array<OM::Object*>(found.size());
    std::ranges::copy(found, *children);
}

bool DBW_rules::HasChildren(OM::Object* object, NAV_node* node, unsigned char location) {
    // Both folders are made even when they turn out empty, so no client needs to be asked.
    if (location == DBW_ROOT) return true;  // the two folders
    // One client that says yes is enough, and the others are then not asked.
    return std::ranges::any_of(DBW__ask_interested_clients(object), [&](const DBW_client_s& client) {
        return client.has_children(object, node, owner->AskDisplayMode(), location);
    });
}

// ---- Making nodes ----
void DBW_rules::create_nodes(const std::vector<OM::Object*>& objects, OM::Object* parent, TL_item_s* parent_item,
                             TL_tree_list* tree, unsigned char location) {
    for (OM::Object* object : objects) {
        // A null object is reported and left out; the objects after it still get their nodes.
        if (!ERROR_check(object, source, "child != NULL")) continue;
        // Each interested client makes its own node, so an object may get several rows under one
        // parent.
        for (const DBW_client_s& client : DBW__ask_interested_clients(object)) {
            NAV_shared_node* node = client.create_node(object, parent, parent_item, tree, location);
            if (!ERROR_check(node, source, "child_node != NULL\nBad object passed in for DBW node creation\n")) {
                if (ERROR_ask_checking_level() > 0) OM_error_print_object(object);
                // Gives up on this object's remaining clients only; the outer loop goes on with
                // the next object.
                break;
            }
            owner->AddNodeToDBW(node);
        }
    }
}

void DBW_rules::CreateChildNodes(OM::Object* object, NAV_node* node, TL_item_s* item, TL_tree_list* tree,
                                 unsigned char location) {
    // Below the folders the location already tells the side, and children stay on the side of
    // their parent.
    if (location != DBW_ROOT) return create_nodes(ask_children(object, node, location), object, item, tree, location);
    ERROR_check(tree->GetRootItem(), source, "tree->GetRootItem() != TL_null_item");
    // Indexed by the flag: 1 is the "Children" folder and 0 is "Parents". Children is inserted
    // first.
    TL_item_s* folders[2];
    for (const bool children : {true, false})
        folders[children] = tree->InsertItem(DBW_folder_nodeFactory::CreateFolder(owner, tree, children), item);
    for (const bool children : {true, false}) {
        const unsigned char below = children ? DBW_CHILDREN : DBW_PARENTS;
        // Both queries pass the root's own object and node; only the location tells the clients
        // which side is wanted.
        const std::vector<OM::Object*> objects = ask_children(object, node, below);
        // The cast holds because the loop above put a folder node into each of these rows. The
        // folder learns whether it has contents before its rows are made.
        static_cast<DBW_folder_node*>(tree->GetNodeOfItem(folders[children]))->SetHasChildren(!objects.empty());
        create_nodes(objects, object, folders[children], tree, below);
    }
    // Opened last, when both folders have their rows. The states come from the browser, so a new
    // root appears with the folders as the user left them.
    for (const bool children : {true, false})
        if (owner->IsFolderExpanded(children)) tree->ExpandItem(folders[children], TL_expand);
}

// ---- The browser's own nodes ----
void DBW_label_node::join(DBW_dbw* dbw, TL_tree_list* tree, unsigned char location) {
    SetTreeList(tree);
    SetLocation(location);
    // Registered after the tree and location are set, so the browser receives a node that already
    // knows its place.
    dbw->AddNodeToDBW(this);
}
void DBW_label_node::insert(TL_tree_list* tree, TL_item_s* item, const char* icon, const char* text) {
    // The base class handles the insertion first; the icon and text are then put on the row.
    NAV_shared_node::OnInsertIntoTree(tree, item);
    tree->SetItemIcons(item, icon, icon);
    tree->SetCellText(item, 0, nat110(text));
}
void DBW_label_node::OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) {
    // The selection is taken back as soon as it is made. Deselecting needs no action.
    if (selected) tree->SetItemState(cell.item, TL_selected, 0);
}

void DBW_folder_node::InitCreateFolder(DBW_dbw* dbw, TL_tree_list* tree, bool children) {
    children_folder = children;
    // The folder's location is the side it stands for, the same value that its contents are
    // created with.
    join(dbw, tree, children ? DBW_CHILDREN : DBW_PARENTS);
}
DBW_folder_node* DBW_folder_nodeFactory::CreateFolder(DBW_dbw* dbw, TL_tree_list* tree, bool children_folder) {
    auto* node = OM_create_object<DBW_folder_node>();
    node->InitCreateFolder(dbw, tree, children_folder);
    return node;
}
void DBW_folder_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    insert(tree, item, "folder", children_folder ? "Children" : "Parents");
}
void DBW_folder_node::OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) {
    tree->ExpandItem(cell.item, TL_toggle, true);
}

void DBW_circularity_node::InitCreateCircularityNode(DBW_dbw* dbw, TL_tree_list* tree, unsigned char location) {
    join(dbw, tree, location);
}
DBW_circularity_node* DBW_circularity_nodeFactory::CreateCircularityNode(DBW_dbw* dbw, TL_tree_list* tree,
                                                                         unsigned char location) {
    auto* node = OM_create_object<DBW_circularity_node>();
    node->InitCreateCircularityNode(dbw, tree, location);
    return node;
}
void DBW_circularity_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    insert(tree, item, "more_node", "parent repeats...");
}

}  // namespace QDS
