/*
 * Shows an expression as a row of the tree and handles what the user does to it. InitCreate works
 * out an edit state once, and the table of states turns it into colour, icon, tooltip lines and
 * the right to edit. OnInsertIntoTree fills the cells. Commands go through run_command, which
 * outside the dialog follows a command that set an undo mark with an update. In the drafting
 * dialog a selection instead leaves a reference in the shared drafting data. Drops move the
 * selected expressions to a group.
 */
#include "corebase/error.h"
#include "corebase/interfaces.h"
#include "corebase/l10n.h"
#include "gaugework/measure.h"
#include "modelaid/prod_int_driven.h"
#include "modelstore/context.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/part_file.h"
#include "planecurve/sket.h"
#include "planecurve/sketch_utils.h"
#include "qdutilsint/expressions/exp_checks.h"
#include "scriptrec/expression.h"
#include "src/expressions/exp_private.h"
#include "widgetry/session/interlocks.h"

using namespace QDS;

static const OM::Class<EXP_UI_node, NAV_node> node_class{"QDS::EXP_UI_node", "QDS::EXP_UI", 3};
static const char* const source = "exp_ui_node_definitions";

// ---- Edit states ----
static constexpr const char* interpart_icon = "create_single_interpart_expression";
// Indexed by is_editable_expr, so a new edit state needs its row at the same place. An empty kind
// adds no tooltip line.
static constexpr struct {
    const char *kind, *icon;
    const char* colour;  // null: the row keeps its own
    // formula_locked only adds a line to the tooltip; editable is what OnBeginLabelEdit goes by. A
    // measurement has both set, so its row may be edited, with may_edit_cell deciding on the
    // column.
    bool formula_locked, editable;
} states[] = {  // in the order of EXP_edit_state_t
    {"", "", EXP_free_colour, false, true},
    {"Defined by JQ Rule", "rulewright", nullptr, false, true},
    {"Locked by JQ Rule", "rulewright", EXP_locked_colour, true, false},
    {"Measurement", "measure", EXP_locked_colour, true, true},
    {"Attribute", "attribute", EXP_locked_colour, true, true},
    {"Interpart", interpart_icon, EXP_locked_colour, true, true},
    {"", "", EXP_locked_colour, false, false},
    {"", "", EXP_locked_colour, false, false},
    {"", "", nullptr, true, true},
    {"Product Interface", "product_interface", EXP_locked_colour, true, true}};

static bool is_outside_active_sketch(const EXP_generic* exp) {
    constexpr int sketching = 196;  // a state of the menu bar
    if (!smUI_is_in(sketching)) return false;
    auto* sketcher = System::GetInterface<SketchUI::ISketchUtils>();
    const tag_t sketch = sketcher ? sketcher->AskActiveSketch() : NULL_TAG;
    // Outside means that a sketch is active and SKET_ask_con_of_exp finds nothing in it for this
    // expression. With no sketch active the answer is false, so find_edit_state goes on to the
    // plain lock.
    return sketch && !SKET_ask_con_of_exp(sketch, exp->tag());
}

// The first match wins, so the order is a ranking: a measurement that a rule defines gets a rule
// state, and an expression both outside the sketch and locked gets EXP_state_not_in_sketch.
static EXP_edit_state_t find_edit_state(const EXP_generic* exp, int mark, EXP_dialog_mode_t mode) {
    if (EXP_is_defined_by_rule(exp))
        return exp->GetLock() == EXP_generic::locked_by_rule ? EXP_state_locked_by_rule : EXP_state_by_rule;
    if (EXP_jq_is_measure_exp(exp)) return EXP_state_measurement;
    if (EXP_jq_is_attribute_exp(exp)) return EXP_state_attribute;
    if (EXP_jq_is_interpart_exp(exp)) return EXP_state_interpart;
    if (PROD_INT_AskProductInterfaceOfDrivenExp(exp)) return EXP_state_product_interface;
    // In create mode every expression that gets this far ends here, whatever its mark; in
    // parameter mode only those marked as other than the parameter.
    if ((mark == EXP_other_than_parameter && mode == EXP_mode_parameter) || mode == EXP_mode_create)
        return EXP_state_not_the_parameter;
    if (is_outside_active_sketch(exp)) return EXP_state_not_in_sketch;
    return EXP_is_rhs_locked(exp) ? EXP_state_locked : EXP_state_free;
}

static bool has_override_lock(const EXP_generic* exp) {
    return exp->GetOverrideLock() == EXP_generic::no_override_by_user;
}
static bool has_system_lock(const EXP_generic* exp) {
    return exp->GetOverrideLock() == EXP_generic::no_override_by_system;
}

// ---- Its life ----
EXP_UI_node* EXP_UI_nodeFactory::Create(TL_tree_list* tree, int index, void* exp, int is_from_drafting,
                                        int is_feature_param, ExpJq::ExpGroup*) {
    auto* node = OM_create_object<EXP_UI_node>();
    node->InitCreate(tree, index, static_cast<EXP_generic*>(exp), is_from_drafting, is_feature_param);
    return node;
}

void EXP_UI_node::InitCreate(TL_tree_list* tree, int index, EXP_generic* expression, int from_drafting, int mark) {
    tree_list = tree;
    node_index = index;
    exp = expression->tag();
    is_from_drafting_dialog = from_drafting;
    is_the_feature_param = mark;
    // find_edit_state is called only here. The methods below read the stored state, so they don't
    // see a change of lock or mode made after this.
    is_editable_expr = find_edit_state(expression, mark, EXP__app_of(tree)->AskExpData()->mode);
    EXP__ask_module_root()->GetObjectSet()->insert(tag());
}

// Ties the node to its row, which OnInsertIntoTree doesn't do here. A second call fails the check.
void EXP_UI_node::Initialise(TL_item_s* item) {
    ERROR_check(!tree_item, source, "this->tree_item == TL_null_item");
    tree_item = item;
}

void EXP_UI_node::OnRemoveFromTree(TL_tree_list*, TL_item_s*) {
    EXP__ask_module_root()->GetObjectSet()->erase(tag());
    OM_delete_object(this);
}

bool EXP_UI_node::AskIsEditableExpr() { return states[is_editable_expr].editable; }

// ---- Its looks ----
UString EXP__display_name_of_exp(const EXP_generic* exp, const UString& substitute) {
    return exp->GetVarName() == EXP_this_param ? substitute : exp->GetVarName();
}

UString EXP_UI_get_value_string_for_exp(EXP_generic* exp) {
    const Formula::Value& value = exp->GetValue();
    // An error shows as a fixed text here; its own text appears in the tooltip of the value
    // column.
    if (std::holds_alternative<Formula::Error>(value))
        return System::L10N::Localize(source, "ErrorText", "(Error)", "Tools->Expressions");
    const auto* number = std::get_if<Formula::Number>(&value);
    return number ? EXP_format_value(number->value) : Formula::to_text(value);
}

void EXP_UI_node::OnInsertIntoTree(TL_tree_list* tree, TL_item_s* item) {
    EXP_generic* shown = AskExp();
    const edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    const auto set = [&](EXP_column_t column, const UString& text) {
        tree->SetCellText(item, column, text.to_locale());
    };
    const bool is_stand_in = shown->GetVarName() == EXP_this_param;
    set(EXP_column_name, is_stand_in ? data->param_name : EXP_GetLhsStringWithDescription(shown));
    set(EXP_column_formula, EXP_trim_newlines(EXP_GetRhsString(shown)));
    set(EXP_column_comment, EXP_trim_newlines(ExpJq::ExtractComment(shown)));
    set(EXP_column_up_to_date,
        MEASURE_is_out_of_date(shown->tag()) ? EXP_broken_link_icon : EXP_ask_up_to_date_icon(shown));
    // Without the part fully loaded the value cell isn't written. In the same way units are for
    // number types, and the group name for a tree that isn't displayed by groups.
    if (PART_is_part_fully_loaded(shown->GetPart()->tag()))
        set(EXP_column_value, EXP_UI_get_value_string_for_exp(shown));
    if (EXP__is_number_type(shown)) set(EXP_column_units, GetName(shown->GetUnit()));
    set(EXP_column_type, nat110(EXP_ask_type_name(shown->GetType())));
    set(EXP_column_checks, EXP_GetCheckList(shown, nullptr));
    set(EXP_column_timestamp, std::to_string(shown->GetTimestamp()));
    if (!EXP__GetGroupDisplay(data)) set(EXP_column_group, EXP_UI__GetNestedGroupName(shown));

    SetColorAndIcon(tree, item, has_override_lock(shown), has_system_lock(shown));
    // Both settings follow SetColorAndIcon, so their colour replaces the one from the table. A row
    // in EXP_state_by_rule, whose table colour is null, gets the free colour here.
    const bool is_free = is_editable_expr == EXP_state_free || is_editable_expr == EXP_state_by_rule;
    tree->SetItemState(item, TL_state_image, is_free ? TL_no_check : EXP_lock_image);
    tree->SetItemColour(item, is_free ? EXP_free_colour : EXP_locked_colour);
}

// The first that holds decides the icon: check results, then update lock, system lock, override
// lock, interpart, and last the icon of the state. An expression with checks and a system lock
// thus shows the check icon, and only the tooltip tells of both.
static std::string find_icon(EXP_generic* exp, int state, bool override_lock, bool system_lock) {
    JA_VALIDATION_result highest = JA_VALIDATION_passed;
    if (!EXP_GetCheckList(exp, &highest).empty()) return EXP__decode_check_error_level(highest, 0);
    if (EXP_jq_is_exp_no_update(exp)) return EXP_update_locked_icon;
    if (system_lock) return EXP_system_edit_locked_icon;
    if (override_lock) return "lock";
    return EXP_jq_ask_lhs_interpart_exp(exp) ? interpart_icon : states[state].icon;
}

void EXP_UI_node::SetColorAndIcon(TL_tree_list* tree, TL_item_s* item, bool override_lock, bool system_lock) {
    // The colour doesn't need the expression, so it is set even when AskExp gives null; the icons
    // are then left alone.
    if (const char* colour = states[is_editable_expr].colour) tree->SetItemColour(item, colour);
    if (!AskExp()) return;
    const std::string icon = find_icon(AskExp(), is_editable_expr, override_lock, system_lock);
    tree->SetItemIcons(item, icon, icon);
}

void EXP_UI_node::SetColorAndIconWithValidation(TL_tree_list* tree, TL_item_s* item, bool override_lock,
                                                bool system_lock, JA_VALIDATION_result) {
    SetColorAndIcon(tree, item, override_lock, system_lock);
}

char* EXP_UI_node::GetStateIconName(int image) {
    return SM_string_copy(image == EXP_lock_image ? EXP_user_edit_locked_icon : "");
}

// ---- Tooltips ----
static std::string describe_state(EXP_generic* exp, int state) {
    // Indexed by JA_VALIDATION_result, so the order must follow that enumeration.
    static constexpr const char* results[] = {"Check Result: Passed",  "Check Result: Information",
                                              "Check Result: Warning", "Check Result: Failed",
                                              "Check Result: Unknown", "Check Result: Skipped"};
    std::string text;
    // Skips empty lines and puts a line break between the others. A measurement with a system lock
    // and nothing else gives "No Interpart Overrides", "Measurement" and "Formula Locked".
    const auto add = [&](bool holds, const char* line) {
        if (holds && *line) text.append(text.empty() ? "" : "\n").append(nat110(line));
    };
    add(has_system_lock(exp), "No Interpart Overrides");
    add(has_override_lock(exp), "Interpart Override");
    add(EXP_jq_ask_lhs_interpart_exp(exp), "Interpart");
    add(true, states[state].kind);
    add(states[state].formula_locked, "Formula Locked");
    add(EXP_jq_is_exp_no_update(exp), "Update Locked");
    JA_VALIDATION_result highest = JA_VALIDATION_passed;
    const bool is_checked = !EXP_GetCheckList(exp, &highest).empty();
    // results[highest] is read even when there are no checks, so highest needs its valid start
    // value.
    add(is_checked, results[highest]);
    return text;
}

static std::string find_tooltip(EXP_generic* exp, int state, long column) {
    const auto* error = std::get_if<Formula::Error>(&exp->GetValue());
    switch (column) {
        case EXP_column_name:
            return describe_state(exp, state);
        case EXP_column_value:
            return error ? error->text : "";
        case EXP_column_up_to_date:
            // The same test picks the broken link icon in OnInsertIntoTree, and comes first there
            // too, so icon and tooltip agree.
            if (MEASURE_is_out_of_date(exp->tag()))
                return nat110("It can't be measured any more, and keeps its last value.");
            return EXP_ask_up_to_date_tooltip(exp);
        case EXP_column_comment:
            // Here the comment keeps its line breaks, which are trimmed for the cell.
            return ExpJq::ExtractComment(exp);
    }
    return "";
}

char* EXP_UI_node::GetTooltipText(TL_tree_list*, TL_cell_t cell) {
    return SM_string_copy(AskExp() ? find_tooltip(AskExp(), is_editable_expr, cell.column).c_str() : "");
}

// ---- What the user does ----
// What a note writes to show the expression's value.
static std::optional<std::string> make_drafting_reference(EXP_generic* exp, const edit_exp_data_s* data) {
    const EXP_drafting_s& drafting = EXP__ask_drafting();
    const tag_t work_part = CONTEXT_ask_work_part();
    // An expression of the work part needs no more than its name. One of another part gets a
    // foreign name or, with as_expressions on, a new interpart expression in the work part, whose
    // name is the reference.
    if (!drafting.linked || drafting.linked_part == work_part) return exp->GetVarName();
    if (!EXP_interpart_options().as_expressions)
        return EXP_generate_foreign_name(
            data->other_part ? "$=" : ExpJq::AskNameOfPart(drafting.linked_part, work_part), exp->GetVarName());
    std::string name;
    if (OrvaneOpen::ExpressionCollection.CreateInterpart.journalled(work_part, exp->tag(), &name)) return std::nullopt;
    return name;
}

static bool is_in_dialog(TL_tree_list* tree) { return EXP__app_of(tree) == EXP__ask_dialog_app(); }

void EXP_UI_node::OnSelected(TL_tree_list* tree, TL_cell_t cell, bool selected) {
    // In the dialog both selecting and deselecting are passed on. For drafting a deselection
    // changes nothing, so the last reference stays.
    if (!is_from_drafting_dialog && is_in_dialog(tree)) return EXP__node_selected(this, tree, cell, selected);
    if (is_from_drafting_dialog && selected && AskExp())
        EXP__ask_drafting().chosen = make_drafting_reference(AskExp(), EXP__app_of(tree)->AskExpData());
}

// In a panel, each command is a step of undo and updates the model. The dialog does that when it ends.
static void run_command(TL_tree_list* tree, const std::function<void()>& command) {
    if (is_in_dialog(tree)) return command();
    edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    // Cleared first, so that afterwards it shows whether this very command set a mark; a command
    // that set none causes no update.
    data->undo_mark_set = false;
    command();
    if (data->undo_mark_set) EXP__update_expression_data(data, false);  // which takes back what is refused
}

void EXP_UI_node::OnDefaultAction(TL_tree_list* tree, TL_cell_t cell) {
    if (!is_from_drafting_dialog) run_command(tree, [=, this] { EXP__node_default_action(this, tree, cell); });
}

TL_menu_entry_s* EXP_UI_node::GetContextMenu(TL_tree_list* tree, TL_cell_t cell, TL_point_s) {
    return is_from_drafting_dialog ? nullptr : EXP__node_context_menu(this, tree, cell);
}

void EXP_UI_node::OnMenuCommand(TL_tree_list* tree, TL_cell_t cell, int command, void*) {
    run_command(tree, [=, this] { EXP__node_menu_command(this, tree, cell.item, command); });
}

bool EXP_UI_node::OnBeginLabelEdit(TL_tree_list* tree, TL_cell_t cell) {
    const edit_exp_data_s* data = EXP__app_of(tree)->AskExpData();
    if (AskExp() && cell.column == EXP_column_formula)
        if (const std::string why = EXP_ask_why_locked(AskExp()); !why.empty()) mtStatusAreaImmediate(why);
    // An unset may_edit_cell means that no cell can be edited.
    return AskExp() && AskIsEditableExpr() && data->may_edit_cell && data->may_edit_cell(AskExp(), cell.column);
}

int EXP_UI_node::OnEndLabelEdit(TL_tree_list* tree, TL_cell_t cell, const char* text) {
    // edit_cell is called without a test, so it must be set wherever may_edit_cell is.
    const bool taken = AskExp() && EXP__app_of(tree)->AskExpData()->edit_cell(AskExp(), cell.column, text);
    return taken ? TL_edit_accepted : TL_edit_refused;
}

// ---- Dragging ----
void EXP__select_dragged(TL_tree_list* tree, TL_item_s* dragged) {
    // A dragged row outside the selection joins it, since a drop moves the selected rows.
    if (!tree->GetItemState(dragged, TL_selected)) tree->SelectItem(dragged, true);
}

void EXP__refresh_after_drop(edit_exp_data_s* data) {
    EXP__UpdateGroupDisplay();
    EXP__reset_fields(data);
}

int EXP_UI_node::IsValidDropSite(TL_tree_list*, TL_cell_t, TL_cell_t to) {
    return !EXP_in_drafting_dialog() && EXP__node_of<EXP_UI_group_node>(to.item) ? TL_drop_on : TL_drop_refused;
}

void EXP_UI_node::OnDrop(TL_tree_list* tree, TL_cell_t from, TL_cell_t to, int, int, void*) {
    EXP_UI_app* app = EXP__app_of(tree);
    ExpJq::ExpGroup* target = EXP__GetGroupFromItem(app, to.item);
    if (!target) return;
    EXP__select_dragged(tree, from.item);
    EXP__ensure_record_exp_mark(app->AskExpData());
    for (TL_item_s* item : EXP__ask_selected_exp_items(tree)) {
        EXP_generic* moved = EXP__ask_exp_of_item(item);
        EXP__MoveExpToGroup(item, moved, EXP__GetGroupOfExp(moved), target);
    }
    // The order counts: the saved state has to include the opened group before the refresh fills
    // the tree anew.
    tree->ExpandItem(to.item, TL_expand);
    EXP__SaveExpansionData(app);  // or the refill would close it again
    EXP__refresh_after_drop(app->AskExpData());
}
