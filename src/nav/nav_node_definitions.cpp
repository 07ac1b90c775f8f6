/*
 * Connects a node object to the row that shows it in a tree list. OnInsertIntoTree and
 * OnRemoveFromTree set and clear the pair of tree and row, and questions about neighbours and
 * state go through that pair, so a node outside a tree answers null, 0 or false. A drop goes from
 * the dragged node to the node of the target row, which decides in qdIsDropValid and takes it in
 * qdReceiveDrop. PrintTestData writes a row out as named parameters.
 */
#include "corebase/error.h"
#include "corebase/om_attributes.h"
#include "corebase/sm.h"
#include "qdutilsint/nav/nav_node.h"
#include "scriptrec/jam.h"

namespace QDS {

static const OM::Class<NAV_node, QDTL_node> node_class{"QDS::NAV_node", "QDS::NAV", 18};
static const OM_attribute_reader tree_reader{
    typeid(NAV_node), "tree_list", OM_pointer, [](const OM::Object& node) {
        return OM_value_s{.integer = reinterpret_cast<std::intptr_t>(static_cast<const NAV_node&>(node).GetTreeList())};
    }};
constexpr const char* source = "nav_node_definitions";

static NAV_node* node_of(TL_tree_list* tree, TL_item_s* item) {
    // A row without a node gives null quietly; a node of another class gives null too, but is
    // reported.
    TL_tree_list_item* found = tree->GetNodeOfItem(item);
    auto* node = dynamic_cast<NAV_node*>(found);
    ERROR_check(node || !found, source, "OM_check_ptr_class(node, NAV_node)");
    return node;
}

// ---- In and out of a tree ----
void NAV_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    // A node stands in one row of one tree at a time; being told the same place twice is allowed.
    ERROR_check(!tree_item || tree_item == item, source, "this->tree_item == (TL_item_t)0 || this->tree_item == item");
    ERROR_check(!GetTreeList() || GetTreeList() == tree, source, "GetTreeList() == 0 || GetTreeList() == tree");
    SetTreeList(tree);
    tree_item = item;
}

void NAV_node::OnRemoveFromTree(TL_tree_list*, TL_item_s*) {
    ERROR_check(tree_item, source, "this->tree_item != (TL_item_t)0");
    ERROR_check(GetTreeList(), source, "GetTreeList() != 0");
    SetTreeList(nullptr);
    tree_item = nullptr;
}

TL_item_s* NAV_node::GetItem() { return tree_item; }
bool NAV_node::AskNodeProperty(int) { return false; }
QDTL_tree_list_application* NAV_node::GetTreeOwner() { return tree_list ? tree_list->GetTreeOwner() : nullptr; }

// ---- Its neighbours ----
static NAV_node* neighbour(NAV_node& node, TL_item_s* (TL_tree_list::*step)(TL_item_s*)) {
    // The member pointer picks the direction. At the end of a level the step finds no row, and
    // node_of is then asked about a null item.
    TL_tree_list* tree = node.GetTreeList();
    TL_item_s* item = node.GetItem();
    return tree && item ? node_of(tree, (tree->*step)(item)) : nullptr;
}
NAV_node* NAV_node::GetParentNode() { return neighbour(*this, &TL_tree_list::GetParentItem); }
NAV_node* NAV_node::GetPrevNode() { return neighbour(*this, &TL_tree_list::GetPrevSiblingItem); }
NAV_node* NAV_node::GetNextNode() { return neighbour(*this, &TL_tree_list::GetNextSiblingItem); }

NAV_node* NAV_node::GetChildNode(bool shown_only) {
    TL_item_s* item = GetItem();
    return tree_list && item ? node_of(tree_list, tree_list->GetFirstChildItem(item, shown_only)) : nullptr;
}

void NAV_node::GetChildNodes(int* number, NAV_node*** nodes, bool shown_only) {
    *number = 0;
    *nodes = nullptr;
    TL_item_s* item = GetItem();
    if (!tree_list || !item) return;
    int capacity = 0;
    for (item = tree_list->GetFirstChildItem(item, shown_only); item; item = tree_list->GetNextSiblingItem(item)) {
        NAV_node* node = node_of(tree_list, item);
        if (!node) continue;
        // The array grows before a write that would not fit: to 20 slots at the first node, 40 at
        // the 21st, 80 at the 41st. It comes from SM and is left to the caller to free; without
        // children it stays null.
        if (*number == capacity) {
            capacity = capacity ? 2 * capacity : 20;
            *nodes = static_cast<NAV_node**>(SM_realloc(*nodes, capacity * sizeof(NAV_node*)));
        }
        (*nodes)[(*number)++] = node;
    }
}

// ---- Its state ----
static int state(NAV_node& node, int mask) {
    // The callers that return bool take any answer other than 0 as true.
    TL_item_s* item = node.GetItem();
    return node.GetTreeList() && item ? node.GetTreeList()->GetItemState(item, mask) : 0;
}
bool NAV_node::IsSelected() { return state(*this, TL_selected); }
bool NAV_node::IsDropHighlighted() { return state(*this, TL_drop_highlighted); }
bool NAV_node::IsExpanded() { return state(*this, TL_expanded); }
bool NAV_node::HasBeenExpanded() { return state(*this, TL_expanded_once); }
int NAV_node::GetNodeStateImage() { return state(*this, TL_state_image); }

void NAV_node::SetNodeStateImage(int image) {
    if (TL_item_s* item = GetItem(); tree_list && item) tree_list->SetItemState(item, TL_state_image, image);
}
void NAV_node::ExpandNode() {
    if (TL_item_s* item = GetItem(); tree_list && item) tree_list->ExpandItem(item, TL_expand);
}
void NAV_node::CollapseNode() {
    if (TL_item_s* item = GetItem(); tree_list && item) tree_list->ExpandItem(item, TL_collapse);
}

// ---- Drag and drop ----
int NAV_node::qdIsDropValid(NAV_node*) { return 0; }
void NAV_node::qdReceiveDrop(NAV_node*, TL_tree_list*, TL_cell_t, TL_cell_t) { ERROR_check(false, source, "false"); }

int NAV_node::IsValidDropSite(TL_tree_list* tree, TL_cell_t, TL_cell_t to) {
    NAV_node* target = node_of(tree, to.item);
    return target ? target->qdIsDropValid(this) : 0;
}

static bool drop(NAV_node* dragged, TL_tree_list* tree, TL_cell_t from, TL_cell_t to) {
    NAV_node* target = node_of(tree, to.item);
    if (!target || !target->qdIsDropValid(dragged)) return false;
    target->qdReceiveDrop(dragged, tree, from, to);
    return true;
}
void NAV_node::OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int, int, void*) {
    // A row that refuses passes the drop on to its parent row, in the same column, so something
    // dropped on an item in a folder can land in the folder. Nothing happens when the target row
    // has no NAV_node.
    if (!node_of(tree, to.item) || drop(this, tree, from, to)) return;
    drop(this, tree, from, {tree->GetParentItem(to.item), to.column});
}

// ---- What tests compare ----
static const char* true_or_false(bool value) { return value ? "True" : "False"; }
// The result may point into text, so text has to outlive its use.
static const char* text_or(const std::string& text, const char* substitute) {
    return text.empty() ? substitute : text.c_str();
}

void NAV_node::PrintTestData(TL_tree_list* tree, TL_item_s* item) {
    const auto print = [](const char* name, const std::string& value) {
        JAM_test_print_param_string(value.c_str(), name, 2);
    };
    const TL_display_s& display = tree->GetDisplay(item);
    const bool has_children = tree->GetFirstChildItem(item);
    // The names, their order and the substitute words are part of the output that gets compared,
    // so changing them changes the expected results.
    JAM_test_print_struct_start("NodeInfo", 1);
    print("Name", tree->GetCellText(item, 0));
    print("State", std::to_string(tree->GetItemState(item, TL_state_image)));
    print("IconName", text_or(display.icon, "No Icon"));
    print("SelectedIconName", text_or(display.selected_icon, "No Selected Icon"));
    print("Color", text_or(display.colour, "No Color"));
    print("HasChildrenState", true_or_false(has_children));
    // IsExpanded and IsSelected ask about the node's own row, while the lines above read item, so
    // item has to be that row.
    if (has_children) print("IsExpandedState", true_or_false(IsExpanded()));
    print("IsSelectedState", true_or_false(IsSelected()));
    JAM_test_print_struct_end("NodeInfo", 1);

    bool with_columns = false;
    GetColumnValidation(&with_columns);
    if (with_columns) PrintColumnData(tree, item);
}

void NAV_node::PrintColumnData(TL_tree_list* tree, TL_item_s* item) {
    if (!tree || !item) return;
    int cells = 0;
    // Column 0 has gone out as Name, so the cells start at column 1.
    for (int column = 1; column < tree->GetColumnCount(); ++column) {
        TL_column_data_t data{.mask = TL_column_title | TL_column_shown};
        if (!tree->GetColumnData(column, &data) || !data.shown || data.title.empty()) continue;
        // The number counts printed cells, not columns: with column 2 hidden, columns 1 and 3
        // become Cell1 and Cell2.
        const std::string name = "Cell" + std::to_string(++cells);
        JAM_test_print_struct_start("Cell", 1);
        JAM_test_print_param_string(tree->GetCellText(item, column).c_str(), name.c_str(), 2);
        JAM_test_print_struct_end("Cell", 1);
    }
}

}  // namespace QDS
