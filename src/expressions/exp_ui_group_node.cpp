/*
 * Puts a group of expressions into the tree as a row, with its looks, its menu and its dragging.
 * Create makes the node and enters its tag in the object set of the module root; OnInsertIntoTree
 * ties it to a row, and OnRemoveFromTree takes the tag out and deletes the node. For a drag,
 * IsValidDropSite says which places are open, then OnDrop nests or reorders groups and refreshes
 * the display. In the drafting dialog no default action, menu or drop site is offered.
 */
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "scriptrec/expression_group.h"
#include "src/expressions/exp_private.h"

using namespace QDS;
using ExpJq::ExpGroup;

static const OM::Class<EXP_UI_group_node, NAV_node> node_class{"QDS::EXP_UI_group_node", "QDS::EXP_UI", 4};
static const char* const source = "exp_ui_group_node_definitions";

// ---- Its life ----
EXP_UI_group_node* EXP_UI_group_nodeFactory::Create(TL_tree_list* tree, int index, ExpGroup* group) {
    auto* node = OM_create_object<EXP_UI_group_node>();
    node->SetTreeList(tree);
    node->node_index = index;
    node->object_name = group->GetExpGroupName();
    node->group = group->tag();
    EXP__ask_module_root()->GetObjectSet()->insert(node->tag());
    return node;
}

void EXP_UI_group_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    // A node serves one row: the check fails if it already has one.
    ERROR_check(!tree_item, source, "this->tree_item == TL_null_item");
    tree_item = item;
    SetColor(tree, item, false);
    if (AskGroup()->IsDefault()) EXP__SetDefaultGroupNode(this);
    // The cell gets the name through nat110, while object_name keeps it as the group gave it.
    tree->SetCellText(item, EXP_column_name, nat110(AskGroup()->GetExpGroupName().c_str()));
}

void EXP_UI_group_node::OnRemoveFromTree(TL_tree_list* tree, TL_item_s* item) {
    tree->SetItemState(item, TL_expanded, 0);
    // tag() needs the object, so the set is cleared of it before the delete; nothing may use this
    // node after that.
    EXP__ask_module_root()->GetObjectSet()->erase(tag());
    OM_delete_object(this);
}

// ---- Its looks ----
void EXP_UI_group_node::SetColor(TL_tree_list* tree, TL_item_s* item, bool highlight) {
    tree->SetItemColour(item, highlight ? "#00F" : "#666");
}

char* EXP_UI_group_node::GetStateIconName(int) { return SM_string_copy("newstufffoldercollapsed"); }

char* EXP_UI_group_node::GetTooltipText(TL_tree_list*, TL_cell_t cell) {
    return SM_string_copy(cell.column == EXP_column_up_to_date ? "" : GetName().c_str());
}

// ---- What the user does ----
void EXP_UI_group_node::OnExpand(TL_tree_list* tree, TL_item_s* item) { tree->ExpandItem(item, TL_toggle); }

void EXP_UI_group_node::OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) {
    if (!EXP_in_drafting_dialog()) EXP__group_node_default_action(this, tree, cell.item);
}

TL_menu_entry_s* EXP_UI_group_node::GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s) {
    return EXP_in_drafting_dialog() ? nullptr : EXP__group_context_menu(this, tree, cell);
}

void EXP_UI_group_node::OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) {
    if (!EXP_in_drafting_dialog()) EXP__group_menu_command(this, tree, cell.item, command, data);
}

// ---- Dragging ----
static bool may_nest(const ExpGroup* group, const ExpGroup* target) {
    // With A above B, A can't go into B, or it would lie inside itself. The default group can't be
    // nested at all.
    return !group->IsDefault() && !EXP__IsExpGroupAncestor(group, target);
}

int EXP_UI_group_node::IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) {
    const ExpGroup* dragged = EXP__GetGroupFromItem(EXP__app_of(tree), from.item);
    const ExpGroup* target = EXP__GetGroupFromItem(EXP__app_of(tree), to.item);
    if (!dragged || !target || EXP_in_drafting_dialog()) return TL_drop_refused;
    // While reordering, only siblings accept each other, before or after. Otherwise a drop goes
    // onto the target, and the group's present parent is refused, as that would change nothing.
    if (EXP__GetReorderGroupsEnabled())
        return dragged->GetParent() == target->GetParent() ? TL_drop_before | TL_drop_after : TL_drop_refused;
    return may_nest(dragged, target) && dragged->GetParent() != target ? TL_drop_on : TL_drop_refused;
}

static void nest_selected(EXP_UI_app* app, ExpGroup* target) {
    std::vector<ExpGroup*> groups;
    // IsValidDropSite saw only the dragged row, so the other selected ones are tested here; rows
    // that are no group, or can't nest, are left out.
    for (TL_item_s* item : app->AskTree()->GetSelectedItems())
        if (ExpGroup* group = EXP__GetGroupFromItem(app, item); group && may_nest(group, target))
            groups.push_back(group);
    EXP_UI__MoveGroups(groups, target);
}

static void reorder_selected(EXP_UI_app* app, ExpGroup* target, int position) {
    const tag_t part = EXP__ask_record_part(app->AskExpData());
    std::vector<tag_t> tags;
    // The level is the target's siblings: the children of its parent, or the top groups of the
    // part when it has none.
    const int error = target->GetParent()
                          ? OrvaneOpen::ExpressionGroup.GetChildren.journalled(target->GetParent()->tag(), &tags)
                          : OrvaneOpen::ExpressionGroupCollection.GetTopLevelGroups.journalled(part, &tags);
    if (error) ERROR_raise(error, source, __LINE__);
    std::vector<ExpGroup*> level;
    std::ranges::transform(tags, back_inserter(level), ExpJq::ExpGroupTagToPtr);
    EXP__ReorderGroups(level, target, position);
}

void EXP_UI_group_node::OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int where, int, void*) {
    EXP_UI_app* app = EXP__app_of(tree);
    ExpGroup* target = EXP__GetGroupFromItem(app, to.item);
    if (target && EXP__GetGroupFromItem(app, from.item)) {
        // Done before nesting, as nest_selected works from the selection and would miss a dragged
        // row that isn't in it.
        EXP__select_dragged(tree, from.item);
        if (where == TL_drop_on) nest_selected(app, target);
        if (where == TL_drop_before) reorder_selected(app, target, EXP_before_group);
        if (where == TL_drop_after) reorder_selected(app, target, EXP_after_group);
    }
    EXP__refresh_after_drop(app->AskExpData());
}
