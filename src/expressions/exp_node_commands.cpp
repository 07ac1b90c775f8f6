// What the menu of an expression's row does, and a double click on it.
#include <set>

#include "corebase/error.h"
#include "corebase/tags_of.h"
#include "modelaid/prod_int.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_order.h"
#include "modelstore/exp_queries.h"
#include "modelstore/update.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "qdutilsint/expressions/exp_used_by.h"
#include "rulebase/rule_link.h"
#include "scriptrec/expression.h"
#include "scriptrec/session.h"
#include "scriptrec/update.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"
#include "widgetry/selection/pscm.h"

using namespace QDS;
using OrvaneOpen::Expression;
using OrvaneOpen::ExpressionCollection;
using Items = std::vector<TL_item_s*>;

// With rows A and B selected, a click on A gives both, while a click on the unselected C gives C
// alone. A clicked row without an expression falls back to the selection, which may be empty.
std::vector<TL_item_s*> EXP__ask_command_items(TL_tree_list* tree, TL_item_s* clicked) {
    if (EXP__ask_exp_of_item(clicked) && !tree->GetItemState(clicked, TL_selected)) return {clicked};
    return EXP__ask_selected_exp_items(tree);
}

static void select_and_load(TL_item_s* item, edit_exp_data_s* data) {
    if (!data->dialog) return;  // there are no fields
    TL_tree_list::GetTreeOfItem(item)->SelectItem(item, true);
    EXP__select_exp(item, EXP__ask_node_index_of_item(item), data);
}

int EXP__journal_collection_edit(tag_t part, tag_t exp, const std::string& text) {
    return ExpressionCollection.Rename.journalled(part, exp, text);
}

// ---- Locks ----
bool EXP__may_lock_formula(EXP_UI_node* node) {
    return !EXP_is_rhs_locked(node->AskExp()) && node->AskIsEditableExpr();
}

// An expression that is already locked is refused, so set_update_locks passes over it without
// writing to the journal. The others need either parents found by EXP_jq_has_ipe_parents or the
// unrestricted setting.
bool EXP__may_lock_update(const EXP_generic* exp) {
    return !EXP_jq_is_exp_no_update(exp) && (EXP_jq_has_ipe_parents(exp) || EXP_jq_is_no_update_unrestricted());
}

// Takes the operation as an object, since the three locks share the same journalled call with a
// tag and a flag. The undo mark has to exist before the edit. Callers change the row's look only
// on true, so a failed edit leaves the display as it was.
static bool set_lock(const auto& operation, TL_item_s* item, bool on, edit_exp_data_s* data) {
    EXP__ensure_record_exp_mark(data);
    const int error = operation.journalled(EXP__ask_exp_of_item(item)->tag(), on);
    if (error) EXP_UI_show_error_box("Lock Expression", error);
    return !error;
}

static void show_icon(TL_tree_list* tree, TL_item_s* item) {
    const EXP_generic::OverrideLock lock = EXP__ask_exp_of_item(item)->GetOverrideLock();
    EXP__node_of(item)->SetColorAndIcon(tree, item, lock == EXP_generic::no_override_by_user,
                                        lock == EXP_generic::no_override_by_system);
}

// The first row decides for all: with rows locked, free and free, on is false and just the first
// one changes. A lock set by the system counts as locked, like one set by the user. The list must
// not be empty.
static void toggle_override_locks(TL_tree_list* tree, const Items& items, edit_exp_data_s* data) {
    const auto is_locked = [](TL_item_s* item) {
        return EXP__ask_exp_of_item(item)->GetOverrideLock() != EXP_generic::overridable;
    };
    const bool on = !is_locked(items.front());
    for (TL_item_s* item : items)
        if (is_locked(item) != on && set_lock(Expression.SetOverrideLocked, item, on, data)) show_icon(tree, item);
}

// The node's state, the image and the colour have to change together, because the row is not
// rebuilt after locking or unlocking.
static void show_formula_lock(TL_tree_list* tree, TL_item_s* item, bool locked) {
    EXP__node_of(item)->SetIsEditableExpr(locked ? EXP_state_locked : EXP_state_free);
    tree->SetItemState(item, TL_state_image, locked ? EXP_lock_image : TL_no_check);
    tree->SetItemColour(item, locked ? EXP_locked_colour : EXP_free_colour);
}

static void lock_formulas(TL_tree_list* tree, const Items& items, edit_exp_data_s* data) {
    for (TL_item_s* item : items) {
        // Tested again for each row, because the menu enables the command as soon as one of the
        // chosen rows can be locked.
        if (!EXP__may_lock_formula(EXP__node_of(item)) || !set_lock(Expression.SetFormulaLocked, item, true, data))
            continue;
        show_formula_lock(tree, item, true);
        // A locked formula has no place in a list that hides locked ones, nor in the list of
        // unused ones. The item must not be touched after this.
        if (!data->show_locked || data->list_kind == EXP_list_unused) tree->DeleteItem(item);
    }
    EXP__reset_fields(data);
}

static void unlock_formulas(TL_tree_list* tree, const Items& items, edit_exp_data_s* data) {
    bool any = false;
    for (TL_item_s* item : items) {
        if (!EXP_is_rhs_locked(EXP__ask_exp_of_item(item)) || !set_lock(Expression.SetFormulaLocked, item, false, data))
            continue;
        // A node in another state, such as EXP_state_product_interface, keeps that state even
        // though its formula is now unlocked.
        if (EXP__node_of(item)->GetIsEditableExpr() == EXP_state_locked) show_formula_lock(tree, item, false);
        any = true;
    }
    // A single row is loaded into the fields so that its formula can be edited at once. With
    // several rows, or when nothing was unlocked, the fields are reset.
    if (any && items.size() == 1) return select_and_load(items.front(), data);
    EXP__reset_fields(data);
}

static void set_update_locks(TL_tree_list* tree, const Items& items, bool on, edit_exp_data_s* data) {
    for (TL_item_s* item : items) {
        const EXP_generic* exp = EXP__ask_exp_of_item(item);
        const bool changes = on ? EXP__may_lock_update(exp) : EXP_jq_is_exp_no_update(exp);
        if (changes && set_lock(Expression.SetNoUpdate, item, on, data)) {
            show_icon(tree, item);
            if (!on) EXP__ask_dialog_state().list_needs_refresh = true;
        }
        // Written for rows that did not change as well, so the icon in this column agrees with the
        // expression's present state.
        tree->SetCellText(item, EXP_column_up_to_date, EXP_ask_up_to_date_icon(exp));
    }
    if (items.size() == 1) return select_and_load(items.front(), data);
    EXP__reset_fields(data);
}

// ---- Making up to date ----
bool EXP__is_out_of_date(const EXP_generic* exp) {
    // The string_view makes this a comparison of text, not of addresses. Expressions locked
    // against update are left out even if they show the icon.
    return EXP_ask_up_to_date_icon(exp) == std::string_view(EXP_out_of_date_icon) && !EXP_jq_is_exp_no_update(exp);
}

// Collects the tags first, so that no undo mark is set when nothing is out of date. Null entries
// and expressions that need no update are dropped. Each step runs only if the one before
// succeeded, and the first error is the one reported.
static void make_up_to_date(const std::vector<EXP_generic*>& exps, edit_exp_data_s* data) {
    static const char* const name = "Make Up to Date";
    std::vector<tag_t> tags;
    for (const EXP_generic* exp : exps)
        if (exp && EXP__is_out_of_date(exp)) tags.push_back(exp->tag());
    if (tags.empty()) return;
    int mark = 0;
    int error = OrvaneOpen::Session.SetUndoMark.journalled(UNDO_visible, name, &mark);
    if (!error) error = OrvaneOpen::Update.UpdateObjects.journalled(tags, mark);
    if (!error) EXP__update_expression_data(data, true);
    // If setting the mark was what failed, mark may still be 0, hence the question whether it
    // exists before going back to it.
    if (error && UNDO_QD_ask_mark_exist(mark)) EXP__undo_and_delete_mark(mark);
    if (error && error != UPDATE_failed) EXP_UI_show_error_box(name, error);  // that has its own dialog
    EXP__reset_fields(data);
    EXP__regen_exp_list(data, false);
}

void EXP__make_exp_up_to_date(EXP_generic* exp) { make_up_to_date({exp}, EXP__ask_dialog_data()); }

static std::vector<EXP_generic*> exps_of(const Items& items) {
    std::vector<EXP_generic*> exps;
    std::ranges::transform(items, back_inserter(exps), EXP__ask_exp_of_item);
    return exps;
}

// ---- Deleting ----
static bool remove_object(tag_t object) { return !OrvaneOpen::Update.DeleteObject.journalled(object); }

// Removes the references that need not keep it. False: others remain, or the update has failed.
static bool release(EXP_generic* exp, edit_exp_data_s* data) {
    for (OM::MethodicObject* reference : EXP_ask_referencing_objects(exp))
        if (const auto* link = dynamic_cast<ExpJq::IRuleLink*>(reference); link && !link->HasInstance())
            remove_object(reference->tag());
    // The update comes before the question about uses, so that the answer takes the deletions
    // above into account.
    if (EXP__update_expression_data(data, true) || EXP_ask_facts(exp).are_uses()) return false;
    // The expression's own entry in the product interface is not counted among what keeps it. It
    // is removed last, and only when nothing else holds the expression, so a release that fails at
    // the check leaves the entry in place.
    const tag_t entry = PROD_INT_is_prod_int_enabled() ? PROD_INT_get_product_interface_of_tag(exp->tag()) : NULL_TAG;
    const auto keeps_it = [entry](OM::Object* reference) { return reference->tag() != entry && EXP_is_use(reference); };
    return std::ranges::none_of(EXP_ask_referencing_objects(exp), keeps_it) && (!entry || remove_object(entry));
}

// Tries a plain deletion first and touches the references only if that fails with EXP_referenced.
// When release succeeds the deletion is tried once more; otherwise EXP_referenced is returned and
// the caller shows what uses the expression.
static int delete_exp(EXP_generic* exp, edit_exp_data_s* data) {
    const tag_t part = EXP__ask_record_part(data);
    // Empties the whole selection list, not just this entry, before the object goes.
    if (PSCM_is_on_list(exp->tag())) PSCM_remove_all_objects(-1);
    int error = ExpressionCollection.Delete.journalled(part, exp->tag());
    if (error == EXP_referenced && release(exp, data)) error = ExpressionCollection.Delete.journalled(part, exp->tag());
    // Set after a failure too, since release may have deleted references by then.
    data->deleted_any = true;
    // Only the address is compared here, as the object is already gone. Left as it was,
    // last_object would point to it.
    if (!error && data->last_object == exp) data->last_object = nullptr;
    return error;
}

static void delete_exps(TL_tree_list* tree, const Items& items, edit_exp_data_s* data) {
    EXP__ensure_record_exp_mark(data);
    std::vector<EXP_generic*> chosen;
    for (TL_item_s* item : items) {
        chosen.push_back(EXP__ask_exp_of_item(item));
        tree->SetItemState(item, TL_selected, 0);
    }
    // Users before what they use, so that nothing stays for the sake of what goes, too.
    const std::set<const EXP_generic*> goes(chosen.begin(), chosen.end());
    // Passing GetUsers turns the order round: users count as what is needed and so come first. If
    // b is used by a and both are chosen, a is deleted first; the other way round b would be
    // reported as still in use.
    std::vector<EXP_generic*> ordered = EXP_needed_first(chosen, &EXP_generic::GetUsers);
    // The ordering follows users beyond the choice, and those must not be deleted.
    std::erase_if(ordered, [&](const EXP_generic* exp) { return !goes.contains(exp); });
    // Tags are kept because deleting one expression may take others with it. A tag can be asked
    // whether its object still exists, which a pointer cannot.
    const std::vector<tag_t> tags = OM_tags_of(ordered);
    tag_t first_in_use = NULL_TAG;
    for (const tag_t tag : tags) {
        auto* exp = TAG_ask<EXP_generic>(tag);
        // Expressions locked by the product interface are passed over without a message.
        if (!exp || EXP__is_locked_by_product_interface(tag)) continue;
        const int error = delete_exp(exp, data);
        if (error == EXP_referenced) {
            EXP__used_by_callback(exp, data->part);
            // The first in order of deletion, which need not be the topmost row.
            if (!first_in_use) first_in_use = tag;
        } else if (error) {
            EXP_UI_show_error_box("Delete Expression", error);
        }
    }
    EXP__regen_exp_list(data, false);
    int index = 0;
    // Looked up after the list is rebuilt, since the items from before may no longer exist.
    if (TL_item_s* item = EXP__find_exp_item(TAG_ask<EXP_generic>(first_in_use), &index)) tree->EnsureVisible({item});
    EXP__reset_fields(data);
}

void EXP__delete_selected_exps(edit_exp_data_s* data) {
    if (EXP_UI_app* app = EXP__ask_dialog_app())
        delete_exps(app->AskTree(), EXP__ask_selected_exp_items(app->AskTree()), data);
}

// ---- The rest ----
static void insert_name(const char* format, const EXP_generic* exp, edit_exp_data_s* data) {
    // The format must hold exactly one %s. For an expression shown as p, "orvane_x(%s)" inserts
    // orvane_x(p).
    EXP__insert_into_formula(data,
                             UString::format(format, EXP__display_name_of_exp(exp, data->param_name)).to_locale());
}

static void edit_comment(TL_item_s* item, EXP_generic* exp, edit_exp_data_s* data) {
    EXP__reset_fields(data);
    EXP__launch_comment_dialog(item, exp);
}

static void choose_other_source(const Items& items, edit_exp_data_s* data) {
    const EXP_generic* exp = EXP__ask_exp_of_item(items.front());
    if (items.size() != 1 || !EXP_jq_is_rhs_interpart_exp(exp)) return;
    // The step and the name are handed to the dialog through data, so both must be set before it
    // is opened.
    data->interpart_step = EXP_step_create_link;
    data->interpart_name = exp->GetVarName();
    EXP__ensure_record_exp_mark(data);
    EXP__interpart_step_dialog(data);
}

void EXP__node_menu_command(EXP_UI_node* node, TL_tree_list* tree, TL_item_s* item, int command) {
    edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    EXP_generic* exp = node->AskExp();
    if (!exp) return;
    // Inserting, commenting and listing references work on the clicked expression; the commands
    // given items work on the rows chosen here. The menu uses the same function to decide what can
    // be used.
    const Items items = EXP__ask_command_items(tree, item);
    switch (command) {
        case EXP_insert_name:
            return insert_name("%s", exp, data);
        case EXP_insert_formula:
            return EXP__insert_into_formula(data, tree->GetCellText(item, EXP_column_formula));
        case EXP_insert_x:
            return insert_name("orvane_x(%s)", exp, data);
        case EXP_insert_y:
            return insert_name("orvane_y(%s)", exp, data);
        case EXP_insert_z:
            return insert_name("orvane_z(%s)", exp, data);
        case EXP_delete:
            return delete_exps(tree, items, data);
        case EXP_toggle_override_lock:
            return toggle_override_locks(tree, items, data);
        case EXP_edit_comment:
            return edit_comment(item, exp, data);
        case EXP_list_references:
            EXP__used_by_callback(exp, data->part);
            return;
        case EXP_lock_formula:
            return lock_formulas(tree, items, data);
        case EXP_unlock_formula:
            return unlock_formulas(tree, items, data);
        case EXP_lock_update:
        case EXP_unlock_update:
            return set_update_locks(tree, items, command == EXP_lock_update, data);
        case EXP_make_up_to_date:
            return make_up_to_date(exps_of(items), data);
        case EXP_create_single_interpart:
            return choose_other_source(items, data);
        case EXP_create_requirement:
        case EXP_choose_requirement:
            // The row is loaded first so that the requirement dialog starts from this expression
            // and not from the one shown before.
            select_and_load(item, data);
            return EXP__requirement_step_dialog(data, command == EXP_choose_requirement);
    }
    // Reached only by a command that has no case above, as each case returns.
    ERROR_check(false, "exp_dlog_ui", "FALSE");
}

// The order of the tests matters: while a formula is being edited, a double click in whatever
// column inserts the name. Otherwise the comment column opens the comment, and the up-to-date
// column updates the expression unless the dialog is for one expression.
void EXP__node_default_action(EXP_UI_node* node, TL_tree_list* tree, TL_cell_t cell) {
    edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    EXP_generic* exp = node->AskExp();
    if (!exp) return;
    // The fields are read before input_state is tested, so that the decision rests on what the
    // user has typed so far.
    if (data->dialog) EXP__read_fields(data);
    if (data->input_state == EXP_input_edited)
        insert_name("%s", exp, data);
    else if (cell.column == EXP_column_comment && !EXP__is_comment_dialog_up())
        edit_comment(cell.item, exp, data);
    else if (cell.column == EXP_column_up_to_date && !EXP__is_for_one_expression(data))
        make_up_to_date({exp}, data);
    else
        node->QDTL_node::OnDefaultAction(tree, cell);  // which refuses it
}
