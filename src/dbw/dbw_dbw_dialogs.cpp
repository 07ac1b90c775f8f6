// The open dialogs of both kinds, and the buttons above the dependency trees.
#include <algorithm>
#include <utility>

#include "corebase/error.h"
#include "corebase/sm.h"
#include "dbw_details_appl.h"
#include "dbw_trees.h"
#include "qdutilsint/dbw/dbw_dbw.h"
#include "widgetry/trees/qdtl_macro.h"

namespace QDS {

constexpr const char* source = "dbw_dbw_definitions";

int DBW_dbw::AllocateDialogId() {
    constexpr int first = 7200, end = 7300;
    if (next_dialog_id >= end)
        ERROR_internal(source, __LINE__, "Too many DBW dialog ids allocated, now want %d\n", next_dialog_id);
    if (next_dialog_id < first)
        ERROR_internal(source, __LINE__, "Too small a DBW dialog id allocated %d\n", next_dialog_id);
    return next_dialog_id++;
}

// ---- Finding them ----
template <class T> const DBW_dbw::HostedTree* DBW_dbw::find(T HostedTree::*field, T value) const {
    for (const HostedTrees* trees : {&dialogs, &details_dialogs})
        if (const auto found = std::ranges::find(*trees, value, field); found != trees->end()) return &*found;
    return nullptr;
}
DLG_cb_data_s* DBW_dbw::AskDialog(TL_tree_list* tree) {
    const HostedTree* found = find(&HostedTree::tree, tree);
    return found ? found->dialog : nullptr;
}
QDTL_tree_list_manager* DBW_dbw::AskManager(TL_tree_list* tree) {
    const HostedTree* found = find(&HostedTree::tree, tree);
    return found ? found->manager : nullptr;
}
bool DBW_dbw::IsDialogInDBW(DLG_cb_data_s* dialog) { return find(&HostedTree::dialog, dialog); }

template <class Trees> static void copy_trees(const Trees& hosted, int* count, TL_tree_list*** trees) {
    *count = static_cast<int>(hosted.size());
    *trees = SM_alloc_array<TL_tree_list*>(hosted.size());
    for (int i = 0; i < *count; ++i) (*trees)[i] = hosted[i].tree;
}
void DBW_dbw::AskTrees(int* count, TL_tree_list*** trees) { copy_trees(dialogs, count, trees); }
void DBW_dbw::AskDetailsTrees(int* count, TL_tree_list*** trees) { copy_trees(details_dialogs, count, trees); }

// ---- Opening and closing ----
template <class Trees> static bool is_expanded(const Trees& hosted, const DLG_cb_data_s* except = nullptr) {
    return std::ranges::any_of(hosted, [&](const auto& one) {
        return one.dialog != except && one.manager->AskDialogState(QDTL_dialog_expanded);
    });
}

void DBW_dbw::AddDialog(TL_tree_list* tree, DLG_cb_data_s* dialog, QDTL_tree_list_manager* manager) {
    if (IsDialogInDBW(dialog) || !ERROR_check(tree, source, "tree != nullptr")) return;
    tree->SetTreeOwner(this);
    tree->InsertColumn({.sort = TL_ascending, .compare = DBW__compare_nodes});
    QDTL_set_macro_handler(tree, this);
    dialogs.push_back({dialog, manager, tree});
    Regenerate(true);
    if (selection_delayed) mtChangeItemSensitivity(dialog, Forward, true);
    show_display_mode();
    BackAvailable(can_go_back());
}

void DBW_dbw::AddDetailsDialog(TL_tree_list* tree, DLG_cb_data_s* dialog, QDTL_tree_list_manager* manager) {
    if (IsDialogInDBW(dialog) || !ERROR_check(tree, source, "tree != nullptr")) return;
    ERROR_check(details_dialogs.empty(), source, "n_dialogs <= 0");
    details_application->AdoptTree(tree);
    QDTL_set_macro_handler(tree, details_application);
    const tag_t shown = OM_ask_object_tag(details_root_entity);
    DBW__clear_details();
    details_dialogs.push_back({dialog, manager, tree});
    if (shown) DBW__fill_details(shown);
}

template <class Trees> static TL_tree_list* take_out(Trees& hosted, QDTL_tree_list_manager* manager) {
    const auto found = std::ranges::find(hosted, manager, &Trees::value_type::manager);
    if (!ERROR_check(found != hosted.end(), source, "our_index < 0")) return nullptr;
    TL_tree_list* tree = found->tree;
    hosted.erase(found);
    return tree;
}

void DBW_dbw::DeleteDialog(QDTL_tree_list_manager* manager) {
    TL_tree_list* tree = take_out(dialogs, manager);
    if (!tree) return;
    is_dbw_active = is_expanded(dialogs);
    for (NAV_shared_node* node : GetAllNodes())
        if (node->GetTreeList() == tree) RemoveNodeFromDBW(node);
    tree->DeleteAllItems();
}

void DBW_dbw::DeleteDetailsDialog(QDTL_tree_list_manager* manager) {
    ERROR_check(manager, source, "manager != nullptr");
    DBW__clear_details();
    if (take_out(details_dialogs, manager)) is_details_active = is_expanded(details_dialogs);
}

void DBW_dbw::CheckVisibilityWithDialog(DLG_cb_data_s* dialog) {
    const HostedTree* found = find(&HostedTree::dialog, dialog);
    if (!found || !found->manager->AskDialogState(QDTL_dialog_expanded)) return;
    (std::ranges::count(dialogs, dialog, &HostedTree::dialog) ? is_dbw_active : is_details_active) = true;
}

void DBW_dbw::OnDialogExpand(DLG_cb_data_s* dialog) {
    if (std::ranges::count(dialogs, dialog, &HostedTree::dialog)) {
        if (!std::exchange(is_dbw_active, true)) Regenerate(false);
    } else if (std::ranges::count(details_dialogs, dialog, &HostedTree::dialog)) {
        is_details_active = true;
        show_details_of_selection();
    }
}

void DBW_dbw::OnDialogCollapse(DLG_cb_data_s* dialog) {
    if (!IsDialogInDBW(dialog)) return;
    is_dbw_active = is_expanded(dialogs, dialog);
    is_details_active = is_expanded(details_dialogs, dialog);
    if (!is_details_active) DBW__clear_details();
}

bool DBW_dbw::OnNotify(int event, void* data) {
    if (event == TL_expansion_toggled) follow_expansion(static_cast<TL_item_s*>(data));
    if (event != TL_tree_destroyed) return false;
    const HostedTree* gone = find(&HostedTree::tree, static_cast<TL_tree_list*>(data));
    if (!gone) return false;  // as it should be
    if (std::ranges::count(dialogs, gone->tree, &HostedTree::tree))
        DeleteDialog(gone->manager);
    else
        DeleteDetailsDialog(gone->manager);
    return false;
}

// ---- Display mode ----
unsigned char DBW_dbw::AskDisplayMode() { return display_mode; }

void DBW_dbw::SetDisplayMode(unsigned char mode) {
    ERROR_check(mode == DBW_DISPLAY_TERSE || mode == DBW_DISPLAY_VERBOSE, source,
                "display_mode == DBW_DISPLAY_TERSE || display_mode == DBW_DISPLAY_VERBOSE");
    const bool changes = mode != display_mode;
    display_mode = mode;
    has_chosen_mode = true;
    if (changes && root_entity) replace_root(GetRootEntity(), true);
    show_display_mode();
}

void DBW_dbw::show_display_mode() {
    bool verbose = display_mode == DBW_DISPLAY_VERBOSE;
    for (const HostedTree& hosted : dialogs) mtSetItemValue(hosted.dialog, DisplayMode, &verbose);
}

// ---- Buttons ----
void DBW_dbw::BackAvailable(bool available) {
    for (const HostedTree& hosted : dialogs) mtChangeItemSensitivity(hosted.dialog, Back, available);
}
void DBW_dbw::ForwardAvailable(bool available) {
    for (const HostedTree& hosted : dialogs) mtChangeItemSensitivity(hosted.dialog, Forward, available);
}
void DBW_dbw::ExpandNextAvailable(bool available) {
    for (const HostedTree& hosted : dialogs) mtChangeItemSensitivity(hosted.dialog, ExpandNextLevel, available);
}

}  // namespace QDS
