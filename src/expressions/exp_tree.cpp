/*
 * Fills the trees of the expressions dialog and the drafting dialog, and answers questions about
 * their rows. A refill reads the filter into a record, collects the expressions that pass it and
 * then builds either a flat list or folders of groups, where a filler sorts the expressions into
 * their groups first. Rows are numbered as they are added, and the application's counter for the
 * folders starts again from 0 each time the tree is emptied for them. The names of open groups are
 * kept in the record, so that they can be opened again after a refill.
 */
#include <set>
#include <unordered_map>

#include "corebase/error.h"
#include "corebase/rdebug.h"
#include "modelstore/exp_queries.h"
#include "src/expressions/exp_private.h"

using namespace QDS;
using ExpJq::ExpGroup;
using ExpJq::ExpGroupCollection;

// ---- Asking about rows ----
EXP_generic* EXP__ask_exp_of_item(TL_item_s* item) {
    EXP_UI_node* node = EXP__node_of(item);
    return node ? node->AskExp() : nullptr;
}

ExpGroup* EXP__GetGroupFromItem(EXP_UI_app*, TL_item_s* item) {
    auto* node = EXP__node_of<EXP_UI_group_node>(item);
    return node ? node->AskGroup() : nullptr;
}

// An item is either an expression row or a group row, so both kinds are tried. In the folder tree
// the two draw from one counter, which keeps an index from belonging to both.
int EXP__ask_node_index_of_item(TL_item_s* item) {
    if (EXP_UI_node* node = EXP__node_of(item)) return node->AskNodeIndex();
    auto* node = EXP__node_of<EXP_UI_group_node>(item);
    return node ? node->AskNodeIndex() : EXP_no_index;
}

// Looks only in the tree of the expressions dialog. The index is set first, so it has a defined
// value even when there is no dialog.
TL_item_s* EXP__find_exp_item(EXP_generic* exp, int* index) {
    *index = EXP_no_index;
    return EXP__ask_dialog_app() ? EXP__ask_dialog_app()->FindExpInTree(exp, index) : nullptr;
}

EXP_generic* EXP__ask_exp_of_node_index(int index) {
    // EXP_no_index has to be turned away, because rows of neither kind report it and would match.
    // The index of a group row gives null, as such a row has no expression.
    if (index == EXP_no_index || !EXP__ask_dialog_app()) return nullptr;
    TL_tree_list* tree = EXP__ask_dialog_app()->AskTree();
    for (TL_item_s* item = tree->GetRootItem(); item; item = tree->GetNextItem(item))
        if (EXP__ask_node_index_of_item(item) == index) return EXP__ask_exp_of_item(item);
    return nullptr;
}

TL_item_s* EXP__GetDefaultGroupItem() {
    EXP_UI_group_node* node = EXP__GetDefaultGroupNode();
    // Without a default group the root stands in, so the result can be used as a parent.
    return node ? node->GetItem() : TL_root;
}
EXP_UI_group_node* EXP__GetDefaultGroupNode() {
    EXP_UI_app* app = EXP__ask_current_app();
    return app ? TAG_ask<EXP_UI_group_node>(app->rows.default_group) : nullptr;
}
void EXP__SetDefaultGroupItem(TL_item_s* item) { EXP__SetDefaultGroupNode(EXP__node_of<EXP_UI_group_node>(item)); }
void EXP__SetDefaultGroupNode(EXP_UI_group_node* node) {
    // A node leads to the application of its own tree, which need not be the current one. With
    // null there is no tree to go by, so the current application is meant.
    EXP_UI_app* app = node ? EXP__app_of(node->GetTreeList()) : EXP__ask_current_app();
    if (app) app->rows.default_group = OM_ask_object_tag(node);
}

// ---- Asking about groups ----
bool EXP__GetGroupDisplay(const edit_exp_data_s* data) { return data->group_display == 1; }
bool EXP__GetInactiveGroupDisplay(const edit_exp_data_s* data) { return !data->hide_inactive_groups; }
bool EXP__GetReorderGroupsEnabled() {
    return EXP__ask_current_app() && EXP__ask_current_app()->AskExpData()->group_reorder;
}

UString EXP_UI__GetNestedGroupName(EXP_generic* exp) {
    const ExpGroup* group = EXP__GetGroupOfExp(exp);
    if (!group) return "";
    std::string name = group->GetExpGroupName();
    for (const ExpGroup* above : EXP__GetExpGroupAncestors(group))
        name.insert(0, above->GetExpGroupName() + EXP_group_separator);
    return name;
}

ExpGroupCollection EXP__ask_group_collection(tag_t part) { return ExpGroupCollection(part); }
std::vector<ExpGroup*> EXP__ask_all_groups(const ExpGroupCollection& groups) { return groups.GetGroups(); }

// The array is allocated for the caller, who has to free it. The result is 0 in any case.
int EXP__ask_child_group_tags(ExpGroup* group, int* count, tag_t** tags) {
    std::vector<tag_t> children;
    std::ranges::transform(group->GetChildren(), back_inserter(children), ExpJq::ExpGroupPtrToTag);
    EXP__hand_over(children, count, tags);
    return 0;
}

ExpGroup* EXP__ask_app_active_group(EXP_UI_app* app) {
    return app ? EXP__GetActiveGroup(EXP__ask_record_part(app->AskExpData())) : nullptr;
}

// An expression can be held by several groups, of which the first one counts here. One that no
// group holds is shown under the active group, which may be null.
ExpGroup* EXP__ask_display_group_of_exp(EXP_UI_app* app, const ExpGroupCollection& groups, EXP_generic* exp) {
    const std::vector<ExpGroup*> holders = groups.GetGroupsOf(exp);
    return holders.empty() ? EXP__ask_app_active_group(app) : holders.front();
}

// ---- Single rows ----
static const RDEBUG_token node_index_traces{"EXP_group_node_index", "Expressions", 1};
static bool traces() { return node_index_traces.is_on(); }
static std::string name_of(const ExpGroup* group) { return group ? group->GetExpGroupName() : ""; }

static EXP_param_mark_t find_mark(const edit_exp_data_s* data, const EXP_generic* exp) {
    // Without a parameter name there is nothing to mark. Otherwise an expression is the parameter
    // if it bears that name or the placeholder EXP_this_param.
    if (data->param_name.empty()) return EXP_no_parameter;
    const bool is_it = exp->GetVarName() == EXP_this_param || exp->GetVarName() == data->param_name;
    return is_it ? EXP_the_parameter : EXP_other_than_parameter;
}

// The tree sorts its rows when they are next asked for, all at once.
static void insert_exp(EXP_UI_app* app, int index, int drafting, EXP_generic* exp, int* mark, ExpGroup* group,
                       TL_item_s* parent) {
    const EXP_param_mark_t found = find_mark(app->AskExpData(), exp);
    EXP_UI_node* node = EXP_UI_nodeFactory::Create(app->AskTree(), index, exp, drafting, found, group);
    // The node needs its item and the item its node, so the node is created first, inserted, and
    // then told which item it got.
    node->Initialise(app->AskTree()->InsertItem(node, parent));
    if (mark) *mark = found;
}

static EXP_UI_group_node* insert_group(EXP_UI_app* app, int index, ExpGroup* group, TL_item_s* parent) {
    EXP_UI_group_node* node = EXP_UI_group_nodeFactory::Create(app->AskTree(), index, group);
    node->Initialise(app->AskTree()->InsertItem(node, parent));
    return node;
}

void EXP__add_node(EXP_UI_app* app, int index, int drafting, EXP_generic* exp, int* mark, ExpGroup* group) {
    if (traces())
        ERROR_lprintf("### %3d node_index -EXP__add_node: exp: [ %s ], group: [ %s ]\n", index,
                      exp->GetVarName().c_str(), name_of(group).c_str());
    int group_index = 0;
    // With folders, the group's row is looked up in the tree, so it has to be added before its
    // expressions. Without them, all rows hang from the root and the group only goes along in the
    // node.
    TL_item_s* parent =
        EXP__GetGroupDisplay(app->AskExpData()) ? app->FindGroupInTree(group, &group_index, nullptr) : TL_root;
    insert_exp(app, index, drafting, exp, mark, group, parent);
}

void EXP__add_exp_node_to_group(EXP_UI_app* app, int index, int drafting, EXP_generic* exp, int* mark, ExpGroup* group,
                                TL_item_s* parent) {
    if (traces())
        ERROR_lprintf("### %3d node_index -EXP__add_exp_node_to_group: group: [ %s ], exp: [ %s ]\n", index,
                      name_of(group).c_str(), exp->GetVarName().c_str());
    insert_exp(app, index, drafting, exp, mark, group, parent);
}

EXP_UI_group_node* EXP__add_group_node(EXP_UI_app* app, int index, ExpGroup* group) {
    if (traces())
        ERROR_lprintf("### %3d node_index -EXP__add_group_node: group: [ %s ]\n", index, name_of(group).c_str());
    return insert_group(app, index, group, TL_root);
}

// The name serves the trace alone; the row takes its group from the pointer.
EXP_UI_group_node* EXP__add_group_node_to_group(EXP_UI_app* app, int index, ExpGroup* group, UString name,
                                                TL_item_s* parent) {
    if (traces())
        ERROR_lprintf("### %3d node_index -EXP__add_group_node_to_group: group: [ %s ]\n", index, name.c_str());
    return insert_group(app, index, group, parent);
}

// ---- Folders ----
static void show_folders(EXP_UI_app* app, bool folders) {
    // The tree is emptied before its style changes, and the numbering starts anew with it. Callers
    // have to fill the tree again afterwards.
    app->ClearTree();
    app->rows.next_index = 0;
    if (traces()) ERROR_lprintf("###   0 -node_index reset\n");
    app->AskTree()->SetTreeData({EXP_tree_always | EXP_tree_flag | (folders ? EXP_tree_folders : 0)});
    // The group column is shown only without folders, since with them the parent row already tells
    // the group.
    app->AskTree()->SetColumnData(EXP_column_group, {.mask = TL_column_shown, .shown = !folders});
}

int EXP__ToggleGroupDisplay(edit_exp_data_s* data) {
    if (EXP_UI_app* app = EXP__ask_current_app()) show_folders(app, data->group_display);
    return 0;
}

int EXP__ToggleInactiveGroupDisplay(edit_exp_data_s*) {
    EXP_UI_app* app = EXP__ask_current_app();
    if (!app) return 0;
    app->ClearTree();
    // The present style is carried over, so that folders stay on if they were on. The rows are
    // gone after this and have to be filled in again.
    app->AskTree()->SetTreeData({app->AskTree()->GetTreeData().style | EXP_tree_always | EXP_tree_flag});
    return 0;
}

namespace {

// Fills the rows of groups from a record's list, which it walks only once.
class GroupFiller {
public:
    GroupFiller(EXP_UI_app* app, const edit_exp_data_s* data, int drafting) : m_app(app), m_drafting(drafting) {
        // Sorts the expressions into lists by group in one pass, so that fill() need not search
        // the whole record for each group. Those without a group gather under null, which fill()
        // does not ask for unless it is given a null group.
        for (EXP_generic* exp : data->exps) m_shown_in[EXP__GetGroupOfExp(exp)].push_back(exp);
    }

    void fill(ExpGroup* group, TL_item_s* item) {
        for (EXP_generic* exp : m_shown_in[group])
            EXP__add_exp_node_to_group(m_app, m_app->rows.next_index++, m_drafting, exp, nullptr, group, item);
        // The expressions are put in order while they are the only children. If the child groups
        // were there already, the sort could mix them with the expressions.
        settle_order(item, EXP_ask_group_sorting());
        for (ExpGroup* child : group->GetChildren()) {
            // An invisible group is left out together with all that is below it, its expressions
            // included.
            if (!child->IsVisible()) continue;
            const UString name = child->GetExpGroupName();
            // Goes down into a child before its next sibling is added. If a group has index 0 and
            // two expressions, these get 1 and 2, its first child group gets 3, and that child's
            // expressions follow from 4.
            fill(child, EXP__add_group_node_to_group(m_app, m_app->rows.next_index++, child, name, item)->GetItem());
        }
        settle_order(item, false);  // the groups stay behind the expressions
    }

    // The group need not be a top-level one: when inactive groups are hidden, the active group
    // hangs from the root wherever it belongs.
    TL_item_s* add_to_root(ExpGroup* group, bool is_active) {
        EXP_UI_group_node* node = EXP__add_group_node(m_app, m_app->rows.next_index++, group);
        fill(group, node->GetItem());
        node->SetColor(m_app->AskTree(), node->GetItem(), is_active);
        return node->GetItem();
    }

private:
    void settle_order(TL_item_s* parent, bool sorted) const {
        const bool was_sorting = EXP_set_group_sorting(sorted);
        // Asked for its effect and not its result: it makes the tree carry out the sort it has put
        // off while the switch has the wanted value. The switch is put back right after, so other
        // sorting is not affected.
        m_app->AskTree()->GetFirstChildItem(parent);
        EXP_set_group_sorting(was_sorting);
    }

    EXP_UI_app* m_app;
    int m_drafting;
    std::unordered_map<const ExpGroup*, std::vector<EXP_generic*>> m_shown_in;
};

}  // namespace

void EXP__fill_group_node(EXP_UI_app* app, UString, ExpGroup* group, TL_item_s* item, edit_exp_data_s* data,
                          int drafting) {
    // Takes the record's expressions as they are, so they have to be up to date. The rows are
    // added to those already under the item, and the numbering goes on from the last row.
    GroupFiller(app, data, drafting).fill(group, item);
}

// Expects the record to hold its expressions already, as it only distributes them. With inactive
// groups hidden and no active group, the tree stays empty.
void EXP__build_group_tree(EXP_UI_app* app, edit_exp_data_s* data, int drafting) {
    const ExpGroupCollection groups(EXP__ask_record_part(data));
    ExpGroup* active = groups.GetActive();
    show_folders(app, true);
    GroupFiller filler(app, data, drafting);
    if (EXP__GetInactiveGroupDisplay(data)) {
        for (ExpGroup* group : groups.GetTopLevelGroups())
            if (group->IsVisible()) filler.add_to_root(group, group == active);
        // Only the full tree restores the open rows. The single active group is just expanded,
        // which leaves the names noted for the full tree alone.
        EXP__RestoreExpansionData(app);
    } else if (active) {
        app->AskTree()->ExpandItem(filler.add_to_root(active, true), TL_expand);
    }
    EXP_UI__HighlightActiveGroup(app);
}

void EXP_UI__HighlightActiveGroup(EXP_UI_app* app) {
    if (!EXP__GetGroupDisplay(app->AskExpData())) return;
    int index = 0;
    TL_item_s* item = app->FindGroupInTree(EXP__ask_app_active_group(app), &index, nullptr);
    // If the active group has no row, or there is no active group, the default group's row is
    // highlighted instead. With neither, nothing happens.
    auto* node = item ? EXP__node_of<EXP_UI_group_node>(item) : TAG_ask<EXP_UI_group_node>(app->rows.default_group);
    if (!node) return;
    TL_tree_list* tree = node->GetTreeList();
    tree->SetItemState(node->GetItem(), TL_bold, TL_bold);
    tree->EnsureVisible({node->GetItem()});
    node->SetColor(tree, node->GetItem(), true);
}

// ---- Which of them are open ----
void EXP__SaveExpansionData(EXP_UI_app* app) {
    // Without an active group the names noted earlier stay as they are.
    if (!EXP__ask_app_active_group(app)) return;
    std::vector<UString>& open = app->AskExpData()->expansion_data;
    open.clear();
    for (TL_item_s* item : app->AskTree()->GetAllItems()) {
        const ExpGroup* group = EXP__GetGroupFromItem(app, item);
        if (group && app->AskTree()->GetItemState(item, TL_expanded) && EXP__IsValidExpGroupName(name_of(group)))
            open.emplace_back(name_of(group));
    }
    // This writes the column widths to the registry; the names of the open groups remain in the
    // record.
    app->UpdateRegistry();
}

void EXP__RestoreExpansionData(EXP_UI_app* app) {
    if (!app) return;
    // Names are compared in lower case, and a name is held as often as it was noted. With one
    // "Holes" noted and two rows of that name, only the first row is opened.
    std::multiset<UString> open;
    for (const UString& name : app->AskExpData()->expansion_data) open.insert(name.to_lower());
    for (TL_item_s* item : app->AskTree()->GetAllItems()) {
        const ExpGroup* group = EXP__GetGroupFromItem(app, item);
        const auto found = group ? open.find(UString(name_of(group)).to_lower()) : open.end();
        if (found == open.end()) continue;
        app->AskTree()->ExpandItem(item, TL_expand);
        open.erase(found);  // a name serves one row
    }
    // Saving returns early when there is no active group, so the old names are cleared here first.
    // After this the record lists the groups that are open now, and names without a row have
    // dropped out.
    EXP__ResetExpansionData(app->AskExpData());
    EXP__SaveExpansionData(app);
}

void EXP__ResetExpansionData(edit_exp_data_s* data) { data->expansion_data.clear(); }

// ---- Refilling ----
void EXP__clear_tree(EXP_UI_app* app) { app->ClearTree(); }

void EXP__add_nodes(tag_t part, EXP_UI_app* app, int drafting, int count, EXP_generic* const* exps, int* mark,
                    ExpGroup* group) {
    edit_exp_data_s* data = app->AskExpData();
    // A flat list is added to whatever rows are there, numbered from 0. The folder branch below
    // starts with an empty tree.
    if (!EXP__GetGroupDisplay(data)) {
        for (int index = 0; index < count; ++index) EXP__add_node(app, index, true, exps[index], mark, group);
        return;
    }
    data->exps.assign(exps, exps + count);
    data->num_listed = count;
    // The groups are found through the record, so it carries the given part while the tree is
    // built and gets its own back afterwards.
    const tag_t own_part = std::exchange(data->part, part);
    EXP__build_group_tree(app, data, drafting);
    data->part = own_part;
}

namespace {
struct Listing {  // where the two dialogs differ
    tag_t part;
    EXP_list_kind_t kind;
    EXP_sort_t order;
    std::string pattern;
    bool plain;
};
}  // namespace

static void find_listed(edit_exp_data_s* data, const Listing& listing) {
    const auto& [part, kind, order, pattern, plain] = listing;
    // Only a list by type takes the type from the filter, where a negative index stands for all
    // types. The other kinds ask for numbers.
    const int type = kind == EXP_list_by_type ? EXP__get_filter_exp_type_index(data) : EXP_generic::Number;
    EXP_generic** exps = nullptr;
    EXP_get_filtered_expressions(
        part, kind, type < 0 ? EXP_generic_c : EXP_generic_map_type_index_to_class_id(type),
        kind == EXP_list_by_feature_type ? EXP__get_filter_feat_type_name(data) : "",
        kind == EXP_list_by_navigator_filter ? EXP__get_filter_pnav_filter_index(data) : 0, data->selected_object,
        order, data->list_all_generic, pattern, plain, data->filter_pattern ? &*data->filter_pattern : nullptr,
        data->param_name, data->this_param_mode, data->show_locked, data->active_module_only, &data->num_listed, &exps);
    // The query has set num_listed together with the array, which is copied into the record and
    // can then be freed.
    data->exps.assign(exps, exps + data->num_listed);
    SM_free(exps);
}

static void add_parameter(edit_exp_data_s* data) {  // where the filter has dropped it
    const auto is_it = [&](const EXP_generic* exp) { return find_mark(data, exp) == EXP_the_parameter; };
    if (data->param_name.empty() || std::ranges::any_of(data->exps, is_it)) return;
    // The parameter goes to the end of the list, and the count follows, so that the record and its
    // rows agree.
    if (auto* exp = EXP_generic_ask_exp_of_var(data->part, data->this_param_mode ? EXP_this_param : data->param_name))
        data->exps.push_back(exp);
    data->num_listed = static_cast<int>(data->exps.size());
}

static void refill(EXP_UI_app* app, edit_exp_data_s* data, const Listing& listing, bool drafting) {
    app->ClearTree();
    find_listed(data, listing);
    // Folders find the groups by themselves and number their rows through the application. The
    // flat list below counts on its own and looks up a group for each row.
    if (EXP__GetGroupDisplay(data)) return EXP__build_group_tree(app, data, drafting);
    add_parameter(data);
    const ExpGroupCollection groups(listing.part);
    int index = 0;
    for (EXP_generic* exp : data->exps)
        EXP__add_node(app, index++, drafting, exp, nullptr, EXP__ask_display_group_of_exp(app, groups, exp));
}

static void refill_drafting(edit_exp_data_s* data, const EXP_drafting_s& drafting) {
    int locked = 0, module = 0;
    EXP__ask_dialog_toggles(&locked, &module, &data->group_display, &data->hide_inactive_groups, &data->group_reorder);
    // Hiding inactive groups makes sense only with folders, so it switches them on in the record
    // whatever the stored toggle says.
    if (data->hide_inactive_groups == 1) data->group_display = 1;
    data->part = drafting.part;
    if (auto* app = TAG_ask<EXP_UI_app>(drafting.app))
        refill(app, data, {drafting.part, EXP_list_by_name, drafting.sort_type, drafting.filter, true}, true);
}

void EXP__refill_expression_list(const EXP_refill_request_s& request) {
    edit_exp_data_s* data = request.data;
    // For the drafting dialog, the settings come with the request or else from the shared state.
    // Its list is always one by name and takes nothing from the dialog's items.
    if (request.code != EXP_refill_dialog)
        return refill_drafting(data, request.drafting ? *request.drafting : EXP__ask_drafting());
    // The items are read into the record first, because the listing below is made up from the
    // record.
    EXP__read_item(data->dialog, EXP_item_list_kind);
    EXP__read_item(data->dialog, EXP_item_filter);
    // Notes what is being listed, even if there is no application whose tree could be filled.
    EXP__ask_dialog_state().listed = {data->list_kind, data->filter_value, data->selected_object};
    if (EXP_UI_app* app = EXP__ask_dialog_app())
        refill(app, data,
               {EXP__ask_record_part(data), data->list_kind, data->sort_type, data->filter_text, data->plain_filter},
               false);
}

void EXP_UI__RefreshDisplay() { EXP__refill_expression_list({EXP_refill_dialog, EXP__ask_dialog_data()}); }

void EXP__UpdateGroupDisplay() {
    // The rows have to be there before they can be opened. Without a dialog application the second
    // call does nothing.
    EXP__RegenExpList(true);
    EXP__RestoreExpansionData(EXP__ask_dialog_app());
}
