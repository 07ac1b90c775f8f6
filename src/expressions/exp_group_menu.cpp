// The menu of a group's row, and what is done around each of its actions.
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/rdebug.h"
#include "modelstore/context.h"
#include "modelstore/update.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"

using namespace QDS;

namespace {
// One row of the menu. A separator has a command number too, but no key, label or action, and
// those nulls are what load_menu and EXP__group_menu_command test for.
struct Entry {
    int command;
    const char *key = nullptr, *label = nullptr;  // none for a separator
    void (*action)(edit_exp_data_s*, TL_tree_list*) = nullptr;
    // If set, run calls select_groups before the action.
    bool takes_selection = false;
};
}  // namespace

static void toggle_nesting(edit_exp_data_s* data, TL_tree_list* tree) {
    EXP__SetReorderGroupsEnabled(!data->group_reorder);
    EXP__MoveGroupAction(data, tree);
}

// The commands have to rise by one from row to row, separators included, because
// EXP__group_context_menu finds a row by its distance from EXP_new_group. For example, the
// separator is EXP_new_group + 1, so EXP_delete_groups must be EXP_new_group + 2, the third row. A
// new row in the middle therefore needs its number in sequence.
static constexpr Entry entries[] = {
    {EXP_new_group, "EXPPOPUP_GRP_CREATE_GROUP", "New Group", EXP__CreateGroupAction, true},
    {EXP_new_group + 1},
    {EXP_delete_groups, "EXPPOPUP_GRP_DELETE_GROUP", "Delete Groups", EXP__DeleteGroupAction, true},
    {EXP_rename_group, "EXPPOPUP_GRP_RENAME_GROUP", "Rename Group", EXP__RenameGroupAction, true},
    {EXP_make_group_active, "EXPPOPUP_GRP_MAKE_ACTIVE_GROUP", "Make Group Active", EXP__ActiveGroupAction, true},
    {EXP_export_group, "EXPPOPUP_GRP_EXPORT_GROUP", "Export Group", EXP__ExportGroupAction, true},
    {EXP_export_group + 1},
    {EXP_nest_groups, "EXPPOPUP_GRP_NEST_GROUP", "Nest Groups", toggle_nesting},
    {EXP_nest_groups + 1},
    {EXP_hide_groups, "EXPPOPUP_GRP_INVISIBLE_GROUP", "Make Groups Invisible", EXP__MakeGroupInvisible, true},
    {EXP_show_all_groups, "EXPPOPUP_GRP_VISIBLE_GROUP", "Make All Groups Visible", EXP__MakeAllGroupsVisible},
    {EXP_create_test_groups, "EXPPOPUP_GRP_TEST_GROUP", "Test Group Creation", EXP__TestGroupAction}};

static UString label_of(const Entry& entry) {
    return System::L10N::Localize("exp_dlog_ui", entry.key, entry.label, "Tools->Expressions");
}

// ---- The menu ----
static TL_menu_entry_s* load_menu(int last_command) {
    std::vector<UString> labels;
    // The menu entries point into these labels, so the vector must not reallocate while it is
    // being filled.
    labels.reserve(std::size(entries));
    std::vector<TL_menu_entry_s> menu;
    for (const Entry& entry : entries)
        if (entry.command <= last_command)
            menu.push_back({.kind = entry.key ? TL_menu_command : TL_menu_separator,
                            .command = entry.command,
                            .label = entry.key ? labels.emplace_back(label_of(entry)).c_str() : nullptr});
    // An empty entry ends the array, since the loader gets no length.
    menu.emplace_back();
    return QDTL_load_and_translate_menu(menu.data());
}

static const RDEBUG_token offers_test_groups{"EXP_groups", "Expressions", 1};

TL_menu_entry_s* EXP__group_context_menu(EXP_UI_group_node*, TL_tree_list* tree, TL_cell_t) {
    // Each menu is loaded once, at the first call, and shared by all later ones. The usual menu
    // stops at EXP_nest_groups and so lacks the commands for visibility and test groups.
    static TL_menu_entry_s *const usual = load_menu(EXP_nest_groups), *const full = load_menu(EXP_create_test_groups);
    TL_menu_entry_s* menu = offers_test_groups.is_on() ? full : usual;
    const auto entry = [menu](int command) { return menu + (command - EXP_new_group); };
    const bool several = tree->GetSelectedItems().size() > 1, nests = !EXP__GetReorderGroupsEnabled();
    // These are offered only while at most one row is selected. The 0 has to be written as well,
    // because the shared menu still has the flags of its last use.
    for (const int command : {EXP_rename_group, EXP_make_group_active, EXP_export_group})
        entry(command)->flags = several ? TL_menu_insensitive : 0;
    entry(EXP_nest_groups)->flags = nests ? TL_menu_checked : TL_menu_unchecked;
    entry(EXP_nest_groups)->bitmap = nests ? "check" : nullptr;
    return menu;
}

// ---- Its commands ----
// The actions go by the first selected row. That may stay an expression's for a new group, which is then in no other.
static void select_groups(TL_tree_list* tree, TL_item_s* clicked, int command, const edit_exp_data_s* data) {
    const auto is_group = [](TL_item_s* item) { return EXP__node_of<EXP_UI_group_node>(item) != nullptr; };
    const std::vector<TL_item_s*> selected = tree->GetSelectedItems();
    const bool begins_with_group = !selected.empty() && is_group(selected.front());
    // A selection that begins with a group stays as it is when the click was on one of its rows,
    // or on a row that is no group.
    if (begins_with_group && (!is_group(clicked) || tree->GetItemState(clicked, TL_selected))) return;
    // The last argument is true only for a new group when the selection is empty or begins with an
    // expression, which may then stay first.
    if (is_group(clicked)) return tree->SelectItem(clicked, true, command == EXP_new_group && !begins_with_group);
    // Reached when neither the selection's first row nor the clicked row is a group.
    EXP__app_of(tree)->DeselectAllInTree();
    EXP__enable_items(data->dialog, {EXP_item_delete}, false);
}

// If the action throws, keep() is not reached and command is destroyed before the handler runs.
// The handler can still use entry, which is a parameter.
static void run(const Entry& entry, TL_tree_list* tree, TL_item_s* clicked, edit_exp_data_s* data) try {
    UNDO_change command("Jocular Amigo", UNDO_hidden);
    if (entry.command != EXP_nest_groups) EXP__set_group_mark(data);
    if (entry.takes_selection) select_groups(tree, clicked, entry.command, data);
    entry.action(data, tree);
    command.keep();
} catch (const Error::Exception& error) { EXP__show_code_error(label_of(entry).c_str(), error.GetCode()); }

void EXP__group_menu_command(EXP_UI_group_node*, TL_tree_list* tree, TL_item_s* item, int command, void*) {
    edit_exp_data_s* data = EXP__ask_dialog_data();
    // Locks and comments wait for an update. One that refuses the command as well would leave them unnoticed.
    const bool is_behind = data->undo_mark_set && !UPDATE_is_list_empty();
    // If the waiting edits are refused, the command is not run at all and the list is rebuilt.
    if (is_behind && EXP__update_expression_data(data, false)) return EXP__regen_exp_list(data, true);
    const int former_mark = data->undo_mark;
    const auto* entry = std::ranges::find(entries, command, &Entry::command);
    // Separators and unknown numbers run nothing, but the update and the refresh below still
    // follow.
    if (entry != std::end(entries) && entry->action) run(*entry, tree, item, data);
    const bool is_refused = EXP__update_expression_data(data, true);
    // Undoes only a mark that this command has set. With an unchanged mark, undoing would also
    // take back edits made before the command.
    if (is_refused && data->undo_mark != former_mark && UNDO_QD_ask_mark_exist(data->undo_mark))
        EXP__undo_and_delete_mark(data->undo_mark);
    EXP__UpdateGroupDisplay();
    // The mark may have been deleted just above or by the action, so the flag is set from what
    // exists now.
    data->undo_mark_set = UNDO_QD_ask_mark_exist(data->undo_mark);
}

void EXP__group_node_default_action(EXP_UI_group_node*, TL_tree_list* tree, TL_item_s* item) {
    edit_exp_data_s* data = EXP__ask_dialog_data();
    if (EXP_in_drafting_dialog()) {
        // Both only receive values that are not needed here. The call must come before the test of
        // hide_inactive_groups, which it refreshes.
        int locked = 0, module = 0;
        EXP__ask_dialog_toggles(&locked, &module, &data->group_display, &data->hide_inactive_groups,
                                &data->group_reorder);
        data->part = CONTEXT_ask_work_part();
    }
    if (data->hide_inactive_groups) return;
    tree->SelectItem(item, true);  // as its first click does
    // Set before the group is made active, so that the change lies after the mark.
    EXP__ensure_group_mark(&data->undo_mark, &data->undo_mark_set);
    EXP__ActiveGroupAction(data, tree);
}
