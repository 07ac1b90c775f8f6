// The rows of a tree of expressions: one kind for an expression, one for a group.
#pragma once
#include "corebase/text.h"
#include "modelstore/exp_group.h"
#include "proofline/check.h"
#include "qdutilsint/nav/nav_node.h"

enum EXP_edit_state_t {  // what decides about an expression's formula
    EXP_state_free,
    EXP_state_by_rule,
    EXP_state_locked_by_rule,
    EXP_state_measurement,
    EXP_state_attribute,
    EXP_state_interpart,
    EXP_state_not_the_parameter,  // the dialog was opened for another one
    EXP_state_not_in_sketch,      // that is being edited
    EXP_state_locked,
    EXP_state_product_interface
};
enum EXP_param_mark_t { EXP_no_parameter, EXP_the_parameter, EXP_other_than_parameter };  // of the dialog's caller

constexpr int EXP_row_edited = TL_drop_highlighted;  // the state of the row whose expression the fields are changing
constexpr int EXP_lock_image = 8;                    // the state image of a row whose formula is locked
constexpr char EXP_free_colour[] = "#000", EXP_locked_colour[] = "#77F";

namespace QDS {

class QDUTILSINT_EXPORT EXP_UI_node : public NAV_node {
public:
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnRemoveFromTree(TL_tree_list* tree, TL_item_s* item) override;  // deletes it
    void OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) override;
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override;
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s point) override;
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return 1; }
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override;
    void OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int where, int, void*) override;
    bool OnBeginLabelEdit(TL_tree_list* tree, TL_cell_t cell) override;
    int OnEndLabelEdit(TL_tree_list* tree, TL_cell_t cell, const char* text) override;
    char* GetTooltipText(TL_tree_list* tree, TL_cell_t cell) override;
    char* GetStateIconName(int image) override;

    virtual void Initialise(TL_item_s* item);  // once, after it was inserted
    virtual int AskNodeIndex() { return node_index; }
    virtual EXP_generic* AskExp() { return TAG_ask<EXP_generic>(exp); }  // null once that is deleted
    virtual bool AskIsTheFeatureParam() { return is_the_feature_param == EXP_the_parameter; }
    virtual bool AskIsEditableExpr();
    // The locks are those against overrides from other parts: the user's, and the system's.
    virtual void SetColorAndIcon(TL_tree_list* tree, TL_item_s* item, bool override_lock, bool system_lock);
    virtual void SetColorAndIconWithValidation(TL_tree_list* tree, TL_item_s* item, bool override_lock,
                                               bool system_lock, JA_VALIDATION_result result);
    int GetIsEditableExpr() const { return is_editable_expr; }  // an EXP_edit_state_t
    void SetIsEditableExpr(int state) { is_editable_expr = state; }

private:
    friend class EXP_UI_nodeFactory;
    void InitCreate(TL_tree_list* tree, int index, EXP_generic* expression, int from_drafting, int mark);

    OM::Value<tag_t> exp{3, "exp"};  // no reference, which would count as a use
    OM::Value<int> node_index{4, "node_index"};
    OM::Value<int> is_from_drafting_dialog{5, "is_from_drafting_dialog"};
    OM::Value<int> is_the_feature_param{6, "is_the_feature_param"};
    OM::Value<int> is_editable_expr{7, "is_editable_expr"};
};

class QDUTILSINT_EXPORT EXP_UI_nodeFactory {
public:  // is_feature_param is an EXP_param_mark_t; the group is not used.
    static EXP_UI_node* Create(TL_tree_list* tree, int index, void* exp, int is_from_drafting, int is_feature_param,
                               ExpJq::ExpGroup* group);
};

class QDUTILSINT_EXPORT EXP_UI_group_node : public NAV_node {
public:
    bool ItemHasChildren(TL_tree_list*, TL_item_s*) override { return true; }
    void OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) override;
    void OnRemoveFromTree(TL_tree_list* tree, TL_item_s* item) override;  // deletes it
    void OnExpand(TL_tree_list* tree, TL_item_s* item) override;
    void OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) override;
    TL_menu_entry_s* GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s point) override;
    void OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void* data) override;
    int IsDragAllowed(TL_tree_list*, TL_cell_t) override { return 1; }
    int IsValidDropSite(TL_tree_list* tree, TL_cell_t from, TL_cell_t to) override;
    void OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int where, int, void*) override;
    char* GetTooltipText(TL_tree_list* tree, TL_cell_t cell) override;
    char* GetStateIconName(int image) override;

    virtual void Initialise(TL_item_s*) {}
    virtual ExpJq::ExpGroup* AskGroup() { return ExpJq::ExpGroupTagToPtr(group); }  // null once that is deleted
    virtual int AskNodeIndex() { return node_index; }
    virtual void SetNodeIndex(int index) { node_index = index; }
    virtual tag_t AskPartTag() { return part_tag; }
    virtual void SetColor(TL_tree_list* tree, TL_item_s* item, bool highlight);  // the active group is highlighted
    UString GetName() const { return object_name.get(); }                        // as it was when the row was made
    void SetName(UString name) { object_name = name.to_locale(); }

private:
    friend class EXP_UI_group_nodeFactory;
    OM::String object_name{3, "object_name"};
    OM::Value<tag_t> group{4, "group"};
    OM::Value<int> node_index{6, "node_index"};
    OM::Value<tag_t> part_tag{7, "part_tag"};
};

class QDUTILSINT_EXPORT EXP_UI_group_nodeFactory {
public:
    static EXP_UI_group_node* Create(TL_tree_list* tree, int index, ExpJq::ExpGroup* group);
};

}  // namespace QDS

// In the expression's own unit, which is not written; "(Error)" where it has no value.
QDUTILSINT_EXPORT QDS::UString EXP_UI_get_value_string_for_exp(QDS::EXP_generic* exp);
