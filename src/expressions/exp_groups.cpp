/*
 * Carries out what the user does to expression groups in a tree: making, renaming, deleting,
 * hiding, activating, exporting and dragging them. The actions turn selected rows into groups
 * through group_of or groups_of, change the model mainly by journalled calls, and then bring the
 * tree up to date by adding a row, recolouring rows or rebuilding the list. The undo mark and its
 * flag live in the edit_exp_data_s record, so the functions that set a mark share it through that
 * record. Error codes are largely raised to the caller, but a refused name is shown and asked for
 * again.
 */
#include <unordered_set>

#include "corebase/localize.h"
#include "corebase/raise_if.h"
#include "corebase/scope.h"
#include "modelstore/context.h"
#include "qdutilsint/expressions/exp_files.h"
#include "scriptrec/expression_group.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"

using namespace QDS;
using ExpJq::ExpGroup;
using ExpJq::ExpGroupCollection;
using OrvaneOpen::ExpressionGroupCollection;
using Groups = std::vector<ExpGroup*>;

constexpr char source[] = "exp_ui_int_utils";
constexpr System::L10N::Localizer localize{source, "Tools->Expressions"};

static tag_t part_of(const ExpGroup* group) { return OM_ask_object_tag(group->GetPart()); }
static ExpGroup* group_of(TL_item_s* item) { return EXP__GetGroupFromItem(nullptr, item); }

// Rows that yield no group are skipped, so the result can be shorter than the input and positions
// in the two do not correspond. The order of the rows is kept, which make_order relies on when it
// inserts dragged groups.
static Groups groups_of(const std::vector<TL_item_s*>& items) {
    Groups groups;
    for (TL_item_s* item : items)
        if (ExpGroup* group = group_of(item)) groups.push_back(group);
    return groups;
}

static TL_item_s* first_selected(TL_tree_list* tree) {
    const std::vector<TL_item_s*> items = tree->GetSelectedItems();
    return items.empty() ? nullptr : items.front();
}

// Gives null when there is no current app, so callers need a fallback, as EXP__ActiveGroupAction
// has.
static TL_item_s* find_folder(ExpGroup* group) {
    int index = 0;
    return EXP__ask_current_app() ? EXP__ask_current_app()->FindGroupInTree(group, &index, nullptr) : nullptr;
}

// The app's record goes before the dialog's; the dialog's is used when no app is current.
static edit_exp_data_s* current_record() {
    return EXP__ask_current_app() ? EXP__ask_current_app()->AskExpData() : EXP__ask_dialog_data();
}

// ---- Marks ----
void EXP__ensure_group_mark(int* mark, bool* mark_set) {
    // The flag alone is not enough to reuse a mark: the mark must also still exist in the undo
    // system, or a new one is set and its number replaces the old.
    if (*mark_set && UNDO_QD_ask_mark_exist(*mark)) return;
    *mark = UNDO_QD_set_mark(UNDO_visible, localize("Expression_Group_Mark_Name", "Expression Group").c_str());
    *mark_set = true;
}

void EXP__set_group_mark(edit_exp_data_s* data) {
    // Clearing the flag makes the next call set a new mark even when the old one still exists, so
    // this action becomes an undo step of its own.
    data->undo_mark_set = false;
    EXP__ensure_group_mark(&data->undo_mark, &data->undo_mark_set);
}

// ---- Single groups ----
ExpGroup* EXP_UI__GetActiveGroup(EXP_UI_app*) {
    // The app argument is ignored in favour of the current app. Without one, the answer is the
    // default group of the work part, not the active group of a record.
    if (!EXP__ask_current_app()) return EXP__GetDefaultGroup(CONTEXT_ask_work_part());
    // Starts as null so that the tag has a defined value if the query fails, since a failure does
    // not end the function.
    tag_t group = NULL_TAG;
    JAM_log_failure(ExpressionGroupCollection.GetActive.journalled(EXP__ask_record_part(current_record()), &group));
    return ExpJq::ExpGroupTagToPtr(group);
}

void EXP_UI__SetActiveGroup(ExpGroup* group) {
    ERROR_raise_if(ExpressionGroupCollection.SetActive.journalled(part_of(group), group->tag()));
}

// A group that is not in the collection gives the size of the list, not a negative number: with
// three groups, an unknown one gives 3.
int EXP__GetGroupIndex(ExpGroup* group) {
    const Groups all = ExpGroupCollection(part_of(group)).GetGroups();
    return static_cast<int>(std::ranges::find(all, group) - all.begin());
}

// Appends to what the caller's list already holds instead of replacing it. The result is 0 in all
// cases.
int EXP__GetGroupsFromTree(TL_tree_list* tree, Groups& groups) {
    std::ranges::copy(groups_of(tree->GetAllItems()), back_inserter(groups));
    return 0;
}

void EXP__SetDefaultGroupName(tag_t part, UString name) { ExpGroupCollection(part).SetDefaultName(name.to_locale()); }

// ---- Making and naming ----
static bool prompt(const char* title, const char* label, std::string* name) {
    constexpr std::size_t longest_name = 400;
    // The field is bound to the caller's string, so what that holds on entry is the text offered
    // first.
    MT_item_s field{MT_TEXT, nat110(label), name};
    field.editing.most_characters = longest_name;
    return mtDialogExtended("", nat110(title), {field}) == MT_OK;
}

// Folds two outcomes into one code: a failure of the check itself is passed on as it is, and a
// name that was checked and found invalid becomes EXP_bad_group_name. Zero means that the name may
// be used.
static int check_name(tag_t part, const std::string& name) {
    bool valid = true;
    if (const int error = ExpressionGroupCollection.CheckName.journalled(part, name, &valid)) return error;
    return valid ? 0 : EXP_bad_group_name;
}

static void add_row(ExpGroup* group) { EXP__add_group_node(EXP__ask_current_app(), EXP__GetGroupIndex(group), group); }

void EXP__CreateGroupAction(edit_exp_data_s* data, TL_tree_list* tree) {
    constexpr const char* title = "New Group";
    TL_item_s* selected = first_selected(tree);
    if (!selected) return;
    const tag_t part = EXP__ask_record_part(data);
    // Declared outside the loop, so a refused name stays in the field for the user to correct.
    std::string name;
    for (;;) {
        if (!prompt(title, "Name", &name)) return;
        int error = check_name(part, name);
        // The search for a group of the same name runs only once the name has passed the check, so
        // a malformed name is reported as such.
        if (!error && ExpGroupCollection(part).Find(name)) error = EXP_group_exists;
        if (!error) break;
        EXP__show_code_error(title, error);
    }
    tag_t made = NULL_TAG;
    ERROR_raise_if(ExpressionGroupCollection.Create.journalled(part, name, &made));
    ExpGroup* group = ExpJq::ExpGroupTagToPtr(made);
    // The new group goes into the selected one. If the selected row has no group, it stays where
    // Create put it. The row is added after the move, so that it reflects the final parent and
    // index.
    if (ExpGroup* parent = group_of(selected)) ERROR_raise_if(EXP__MoveGroupToGroup(group, parent));
    add_row(group);
}

void EXP__RenameGroupAction(edit_exp_data_s* data, TL_tree_list* tree) {
    constexpr const char* title = "Rename Group";
    ExpGroup* group = group_of(first_selected(tree));
    if (!group) return;
    // Raised before the prompt, so the user is not asked for a name that could not be used.
    if (group->IsDefault()) ERROR_raise(EXP_cannot_rename_default_group, source, __LINE__);
    for (;;) {
        // Read anew on each turn, so after a refusal the field shows the present name again,
        // unlike when creating a group.
        std::string name = group->GetExpGroupName();
        if (!prompt(title, "New Name", &name)) return;
        int error = check_name(EXP__ask_record_part(data), name);
        // An entry equal to the present name ends the action quietly, without a rename and without
        // saving the expansion data.
        if (!error && STR_compare_i(name, group->GetExpGroupName()) == 0) return;
        if (!error) error = group->Rename(name);
        if (!error) break;
        EXP__show_code_error(title, error);
    }
    EXP__SaveExpansionData(EXP__ask_current_app());  // which knows the open folders by their names
    add_row(group);
}

void EXP__TestGroupAction(edit_exp_data_s* data, TL_tree_list*) {
    static constexpr const char* names[] = {"--- Caution: Do Not Modify these expressions!!!",
                                            "Größen und Maße",
                                            "Expressions of another sort",
                                            "This is another group",
                                            "@@@ Radial tire group @@@",
                                            "Reserved for another application",
                                            "Framework series expressions",
                                            "100% \"quoted\" (and more)",
                                            "Aviso: Piso Mojado!!",
                                            "Surface Contour Controls",
                                            "Sir Face",
                                            "12"};
    for (const char* name : names) {
        // Set once per name, so each of these groups can be undone separately.
        EXP__set_group_mark(data);
        ExpGroup* group = nullptr;
        ERROR_raise_if(ExpGroupCollection(EXP__ask_record_part(data)).Create(name, &group));
        if (EXP__GetGroupDisplay(data)) add_row(group);
    }
}

// ---- Deleting and hiding ----
// Without the default group, which is an error only as the first. Under a new mark, unless nothing is selected.
static Groups take_selected_groups(edit_exp_data_s* data, TL_tree_list* tree) {
    const std::vector<TL_item_s*> items = tree->GetSelectedItems();
    if (items.empty()) return {};
    // Only the first row is compared. A selection of the default group and then A raises, while A,
    // the default group and B gives A and B, because the default is erased below. Raising before
    // the mark is set leaves no empty undo step behind.
    if (items.front() == EXP__GetDefaultGroupItem()) ERROR_raise(EXP_cannot_remove_default_group, source, __LINE__);
    EXP__set_group_mark(data);
    Groups groups = groups_of(items);
    std::erase_if(groups, std::mem_fn(&ExpGroup::IsDefault));
    return groups;
}

void EXP_UI__DeleteExpGroups(Groups& groups) {
    edit_exp_data_s* data = current_record();
    std::vector<tag_t> tags;
    // The exchange empties the caller's list before the groups are deleted, so no pointers to
    // deleted groups stay in it. The list is emptied even if the deletion then raises.
    std::ranges::transform(std::exchange(groups, {}), back_inserter(tags), ExpJq::ExpGroupPtrToTag);
    ERROR_raise_if(ExpressionGroupCollection.Delete.journalled(EXP__ask_record_part(data), tags));
    EXP__reset_fields(data);
    EXP__refill_expression_list({EXP_refill_dialog, data});
}

void EXP__DeleteGroupAction(edit_exp_data_s* data, TL_tree_list* tree) {
    // Selected rows without groups can leave the list empty although a mark was set; nothing is
    // deleted then.
    if (Groups groups = take_selected_groups(data, tree); !groups.empty()) EXP_UI__DeleteExpGroups(groups);
}

void EXP__MakeGroupInvisible(edit_exp_data_s* data, TL_tree_list* tree) {
    const ExpGroup* active = EXP__GetActiveGroup(EXP__ask_record_part(data));
    // Groups that pass the ancestor test against the active group are left visible, so that hiding
    // a folder does not take the active group out of sight with it.
    for (ExpGroup* group : take_selected_groups(data, tree))
        if (!EXP__IsExpGroupAncestor(group, active)) group->SetVisible(false);
}

void EXP__MakeAllGroupsVisible(edit_exp_data_s* data, TL_tree_list*) {
    ERROR_raise_if(ExpressionGroupCollection.MakeAllVisible.journalled(EXP__ask_record_part(data)));
}

// ---- The active group, and files ----
static void show_as_active(TL_tree_list* tree, TL_item_s* item, bool active) {
    // Rows that carry no group node, such as those of expressions, are left as they are.
    auto* node = EXP__node_of<EXP_UI_group_node>(item);
    if (!node) return;
    node->SetColor(tree, item, active);
    tree->SetItemState(item, TL_bold, active);
    if (active) tree->EnsureVisible({item});
}

void EXP__ActiveGroupAction(edit_exp_data_s* data, TL_tree_list* tree) {
    TL_item_s* former = find_folder(EXP_UI__GetActiveGroup(EXP__ask_current_app()));
    // The active group may have no row that can be found, for instance without a current app; the
    // default group's row then stands in for it.
    if (!former) former = EXP__GetDefaultGroupItem();
    TL_item_s* item = first_selected(tree);
    ExpGroup* group = group_of(item);
    // A selected row that is not a group changes nothing, whereas having no selection at all goes
    // on.
    if (item && !group) return;
    // Choosing the group that is already active switches it off, and the default group takes over.
    if (item == former) {
        item = EXP__GetDefaultGroupItem();
        group = EXP__GetDefaultGroup(EXP__ask_record_part(data));
    }
    // The former row must be cleared before the new one is marked, because both can be the same.
    // If the default group is active and chosen again, former and item are equal: clearing and
    // then marking leaves it shown as active, and the reverse order would leave no row marked.
    // With no selection the former row is simply marked again, and the active group is not set.
    show_as_active(tree, former, false);
    show_as_active(tree, item ? item : former, true);
    if (group) EXP_UI__SetActiveGroup(group);
    EXP__SaveExpansionData(EXP__ask_current_app());
}

void EXP__ExportGroupAction(edit_exp_data_s* data, TL_tree_list* tree) {
    if (Groups groups = groups_of(tree->GetSelectedItems()); !groups.empty())
        EXP_UI__export_expression_groups(EXP__ask_record_part(data), EXP_by_name, groups);
}

// ---- Dragging ----
bool EXP__SetReorderGroupsEnabled(bool on) { return std::exchange(EXP__ask_dialog_data()->group_reorder, on); }

void EXP__MoveGroupAction(edit_exp_data_s*, TL_tree_list* tree) {
    // Works on the app's active group, whatever is selected in the tree.
    TL_item_s* item = find_folder(EXP__ask_app_active_group(EXP__ask_current_app()));
    if (auto* node = EXP__node_of<EXP_UI_group_node>(item)) node->GetContextMenu(tree, {item}, {});  // sets the mark
}

int EXP__MoveExpToGroup(TL_item_s* item, EXP_generic* exp, ExpGroup* from, ExpGroup* to) {
    TL_tree_list* tree = TL_tree_list::GetTreeOfItem(item);
    EXP_UI_app* app = EXP__app_of(tree);
    TL_item_s* folder = TAG_ask<TL_item_s>(app->rows.last_folder);
    // The folder of the previous move is tried first and searched for only when it belongs to
    // another group.
    if (group_of(folder) != to) folder = find_folder(to);  // many go to the same, and this walks the tree
    app->rows.last_folder = OM_ask_object_tag(folder);

    // The position must be read while the row still exists, as the row is deleted two steps later
    // and a new one is made at this index.
    const int index = EXP__ask_node_index_of_item(item);
    from->RemoveExpression(exp);
    tree->DeleteItem(item);
    to->AddExpression(exp);
    EXP__add_exp_node_to_group(app, index, false, exp, nullptr, to, folder);
    return 0;
}

int EXP_UI__MoveGroups(Groups& groups, ExpGroup* parent) {
    EXP__set_group_mark(current_record());
    // Empties the caller's list as the moves begin. The first move that fails raises, which skips
    // the remaining groups and the refresh below.
    for (const ExpGroup* group : std::exchange(groups, {}))
        ERROR_raise_if(OrvaneOpen::ExpressionGroup.MoveInto.journalled(group->tag(), ExpJq::ExpGroupPtrToTag(parent)));
    EXP__RegenExpList(true);
    // Comes after the regeneration, so that the open folders are restored on the new rows.
    EXP__RestoreExpansionData(EXP__ask_current_app());
    return 0;
}

// The target itself stays where it is, also when it is selected.
static Groups make_order(const Groups& level, Groups moved, ExpGroup* target, int position) {
    // Groups under another parent are dropped too, because an order covers the children of one
    // parent.
    std::erase_if(moved, [=](ExpGroup* group) { return group == target || group->GetParent() != target->GetParent(); });
    const std::unordered_set<ExpGroup*> is_moved(moved.begin(), moved.end());
    Groups order = level;
    std::erase_if(order, [&](ExpGroup* group) { return is_moved.contains(group); });
    // Searched for after the moved groups are taken out, so that the place is right in the
    // shortened list. With A B C D, A and D moved and C as target, B C remains: before gives B A D
    // C, after gives B C A D.
    const auto place = std::ranges::find(order, target);
    if (place == order.end()) ERROR_raise(EXP_group_not_found, source, __LINE__);
    order.insert(position == EXP_before_group ? place : place + 1, moved.begin(), moved.end());
    return order;
}

static void store_order(const Groups& level, ExpGroup* target, int position) {
    // A hidden change within the visible mark that EXP__ReorderGroups has set. It is kept only
    // once the order is stored; an exception skips keep().
    UNDO_change change(localize("ReorderingExpressionGroups", "Reordering Expression Groups").c_str(), UNDO_hidden);
    try {
        const Groups selected = groups_of(EXP__ask_dialog_app()->AskTree()->GetSelectedItems());
        const Groups order = make_order(level, selected, target, position);
        if (ExpGroup* parent = target->GetParent())
            parent->SetChildOrder(order);
        else
            ExpGroupCollection(part_of(target)).SetTopLevelOrder(order);
        change.keep();
    } catch (const Error::Exception& error) {
        // Expression errors are logged and end here, so the caller goes on to refresh the display.
        // Others are rethrown.
        if (!EXP_is_expression_error(error.GetCode())) ERROR_rethrow_severe(source);
        ERROR_lprintf("%s, line %d: %s\n", source, __LINE__, error.what());
    }
}

int EXP__ReorderGroups(const Groups& level, ExpGroup* target, int position) {
    const bool is_known = position == EXP_before_group || position == EXP_after_group;
    if (!ERROR_check(is_known, source, "position is before or after") || !EXP__ask_dialog_app()) return 0;
    // Covers the whole function, including the refresh at the end, and not just the storing of the
    // order.
    const Meanwhile reordering(EXP__ask_dialog_data()->reordering, true);
    EXP__set_group_mark(EXP__ask_dialog_data());
    store_order(level, target, position);
    EXP_UI__RefreshDisplay();
    return 0;
}
