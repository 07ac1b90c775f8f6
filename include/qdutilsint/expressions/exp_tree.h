// Filling a tree of expressions, flat or with groups as folders, and keeping those open from one filling to the next.
#pragma once
#include "qdutilsint/expressions/exp_ui_app.h"
#include "qdutilsint/expressions/exp_ui_node.h"

// ---- Refilling ----
enum { EXP_refill_dialog = 4980, EXP_refill_drafting = 5101 };
struct EXP_refill_request_s {
    int code = EXP_refill_dialog;  // any other refills the drafting dialog's tree
    edit_exp_data_s* data = nullptr;
    const EXP_drafting_s* drafting = nullptr;  // for that; null stands for EXP__ask_drafting()
};
QDUTILSINT_EXPORT void EXP__refill_expression_list(const EXP_refill_request_s& request);  // nothing without a tree
QDUTILSINT_EXPORT void EXP_UI__RefreshDisplay();                                          // of the expressions dialog
QDUTILSINT_EXPORT void EXP__UpdateGroupDisplay();  // the same, and the loaded expression stays selected

QDUTILSINT_EXPORT void EXP__clear_tree(QDS::EXP_UI_app* app);
QDUTILSINT_EXPORT void EXP__build_group_tree(QDS::EXP_UI_app* app, edit_exp_data_s* data, int drafting);
// With those of the record's list that the group shows, then with its visible groups.
QDUTILSINT_EXPORT void EXP__fill_group_node(QDS::EXP_UI_app* app, QDS::UString name, QDS::ExpJq::ExpGroup* group,
                                            TL_item_s* item, edit_exp_data_s* data, int drafting);

// ---- Single rows. The mark receives an EXP_param_mark_t, and may be null ----
// Below the group's row while groups are folders.
QDUTILSINT_EXPORT void EXP__add_node(QDS::EXP_UI_app* app, int index, int drafting, QDS::EXP_generic* exp, int* mark,
                                     QDS::ExpJq::ExpGroup* group);
QDUTILSINT_EXPORT void EXP__add_exp_node_to_group(QDS::EXP_UI_app* app, int index, int drafting, QDS::EXP_generic* exp,
                                                  int* mark, QDS::ExpJq::ExpGroup* group, TL_item_s* parent);
QDUTILSINT_EXPORT QDS::EXP_UI_group_node* EXP__add_group_node(QDS::EXP_UI_app* app, int index,
                                                              QDS::ExpJq::ExpGroup* group);
QDUTILSINT_EXPORT QDS::EXP_UI_group_node* EXP__add_group_node_to_group(QDS::EXP_UI_app* app, int index,
                                                                       QDS::ExpJq::ExpGroup* group, QDS::UString name,
                                                                       TL_item_s* parent);
// For the drafting dialog: these expressions of that part.
QDUTILSINT_EXPORT void EXP__add_nodes(tag_t part, QDS::EXP_UI_app* app, int drafting, int count,
                                      QDS::EXP_generic* const* exps, int* mark, QDS::ExpJq::ExpGroup* group);

// ---- Folders. After a toggle the tree is empty, and the caller refills it ----
QDUTILSINT_EXPORT int EXP__ToggleGroupDisplay(edit_exp_data_s* data);
QDUTILSINT_EXPORT int EXP__ToggleInactiveGroupDisplay(edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP__SaveExpansionData(QDS::EXP_UI_app* app);  // and the widths of the columns
QDUTILSINT_EXPORT void EXP__RestoreExpansionData(QDS::EXP_UI_app* app);
QDUTILSINT_EXPORT void EXP__ResetExpansionData(edit_exp_data_s* data);
QDUTILSINT_EXPORT void EXP_UI__HighlightActiveGroup(QDS::EXP_UI_app* app);

// ---- Asking about rows. Null where the row is of the other kind, or there is none ----
QDUTILSINT_EXPORT QDS::EXP_generic* EXP__ask_exp_of_item(TL_item_s* item);
QDUTILSINT_EXPORT QDS::ExpJq::ExpGroup* EXP__GetGroupFromItem(QDS::EXP_UI_app* app, TL_item_s* item);
QDUTILSINT_EXPORT int EXP__ask_node_index_of_item(TL_item_s* item);
// These two ask about the expressions dialog.
QDUTILSINT_EXPORT TL_item_s* EXP__find_exp_item(QDS::EXP_generic* exp, int* index);
QDUTILSINT_EXPORT QDS::EXP_generic* EXP__ask_exp_of_node_index(int index);
QDUTILSINT_EXPORT TL_item_s* EXP__GetDefaultGroupItem();  // TL_root while it has no row
QDUTILSINT_EXPORT QDS::EXP_UI_group_node* EXP__GetDefaultGroupNode();
QDUTILSINT_EXPORT void EXP__SetDefaultGroupItem(TL_item_s* item);
QDUTILSINT_EXPORT void EXP__SetDefaultGroupNode(QDS::EXP_UI_group_node* node);

// ---- Asking about groups ----
QDUTILSINT_EXPORT bool EXP__GetGroupDisplay(const edit_exp_data_s* data);
QDUTILSINT_EXPORT bool EXP__GetInactiveGroupDisplay(const edit_exp_data_s* data);
QDUTILSINT_EXPORT bool EXP__GetReorderGroupsEnabled();                             // in the dialog that is in use
QDUTILSINT_EXPORT QDS::UString EXP_UI__GetNestedGroupName(QDS::EXP_generic* exp);  // "Body // Holes"
QDUTILSINT_EXPORT QDS::ExpJq::ExpGroupCollection EXP__ask_group_collection(tag_t part);
QDUTILSINT_EXPORT std::vector<QDS::ExpJq::ExpGroup*> EXP__ask_all_groups(const QDS::ExpJq::ExpGroupCollection& groups);
// Always 0. The caller frees the array.
QDUTILSINT_EXPORT int EXP__ask_child_group_tags(QDS::ExpJq::ExpGroup* group, int* count, tag_t** tags);
QDUTILSINT_EXPORT QDS::ExpJq::ExpGroup* EXP__ask_app_active_group(QDS::EXP_UI_app* app);
// The first that holds it, else the active one.
QDUTILSINT_EXPORT QDS::ExpJq::ExpGroup* EXP__ask_display_group_of_exp(QDS::EXP_UI_app* app,
                                                                      const QDS::ExpJq::ExpGroupCollection& groups,
                                                                      QDS::EXP_generic* exp);
