// The user changes expressions in the "Expressions" dialog: in its fields, or in the cells of its tree.
#include "application/expressions/changes.h"
#include "application/expressions/expressions_dialog.h"
#include "corebase/error.h"
#include "corebase/trim.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_interpart.h"
#include "modelstore/exp_queries.h"
#include "modelstore/exp_text.h"
#include "modelstore/unit.h"
#include "modelstore/update.h"
#include "qdutilsint/autocomplete/dlog_tools.h"
#include "qdutilsint/expressions/exp_mgr.h"
#include "qdutilsint/expressions/exp_ui_app.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "qdutilsint/expressions/exp_ui_services.h"
#include "scriptrec/expression.h"
#include "undoledger/undo.h"

using OrvaneOpen::ExpressionCollection;
using QDS::EXP_generic;
using QDS::Part::Unit::TypeRef;

static std::string trimmed(const std::string& text) { return std::string(STR_trim(text)); }

static bool is_parameter(const edit_exp_data_s* data, const EXP_generic* expression) {
    return expression->GetVarName() == (data->this_param_mode ? EXP_this_param : data->param_name);
}

// ---- Any change ----
static bool try_change(edit_exp_data_s* data, const std::function<int()>& change) {
    UNDO_change attempt("Edit Expression", UNDO_hidden);
    if (const int error = change()) {
        EXP_UI_show_error_box("Expressions", error);
        return false;
    }
    if (const int error = EXP__update_expression_data(data, true)) {
        mtStatusAreaImmediate(ERROR_decode(error));
        return false;
    }
    attempt.keep();
    return true;
}

bool catch_up(edit_exp_data_s* data) {
    if (!data->undo_mark_set || UPDATE_is_list_empty()) return true;
    if (EXP__update_expression_data(data, false)) return false;
    data->undo_mark_set = false;  // a later refusal leaves all this alone
    return true;
}

bool change_in_dialog(edit_exp_data_s* data, const std::function<int()>& change) {
    if (!catch_up(data)) {  // or the change, once it is refused, would leave nothing to refuse
        EXP__regen_exp_list(data, true);
        return false;
    }
    const int former_mark = data->undo_mark;
    EXP__ensure_record_exp_mark(data);
    if (try_change(data, change)) {
        data->undo_mark_set = false;  // as in catch_up
        return true;
    }
    if (data->undo_mark != former_mark) {  // it would be a step of undo in which nothing happened
        EXP__delete_mark(std::exchange(data->undo_mark, 0));
        data->undo_mark_set = false;
    }
    return false;
}

static int rename(EXP_generic* expression, const std::string& name) {
    if (name == expression->GetVarName()) return 0;
    return ExpressionCollection.Rename.journalled(expression->GetPart()->tag(), expression->tag(), name);
}

static int edit(EXP_generic* expression, TypeRef unit, const std::string& formula) {
    return ExpressionCollection.Edit.journalled(expression->tag(), OM_ask_object_tag(AskObject(unit)), formula);
}

// ---- The fields ----
TypeRef ask_chosen_unit(const edit_exp_data_s* data) {
    const auto& units = EXP__ask_dialog_state().units;
    return data->unit_index >= 0 && data->unit_index < std::ssize(units) ? units[data->unit_index] : TypeRef();
}

void field_edited(edit_exp_data_s* data) {
    EXP__enter_edited_state(data);
    if (data->input_state == EXP_input_empty && EXP__find_loaded_exp(data)) EXP__reset_fields(data);  // it is let go
}

static int create(const edit_exp_data_s* data, tag_t* made) {
    const tag_t part = EXP__ask_record_part(data);
    const std::string assignment = trimmed(data->name) + "=" + data->formula;
    const auto type = static_cast<EXP_generic::Type>(data->value_type);
    if (type != EXP_generic::Number)
        return ExpressionCollection.Create.journalled(part, assignment, EXP_ask_type_name(type), made);
    const tag_t unit = OM_ask_object_tag(AskObject(ask_chosen_unit(data)));
    return ExpressionCollection.CreateNumber.journalled(part, assignment, unit, made);
}

// What sets another part's expression has the unit of that, where the chosen one is of another measure.
static void tell_of_other_unit(const EXP_generic* made, TypeRef chosen) {
    const TypeRef unit = made->GetUnit();
    if (!unit.IsValid() || unit == chosen || IsUsualType(unit)) return;
    const QDS::UString name = QDS::UString(GetLocalizedDescription(unit)).to_lower();
    mtStatusAreaImmediate(QDS::UString::format(nat110("%s is in %s."), made->GetVarName(), name).to_locale());
}

static bool accept_new(edit_exp_data_s* data) {
    tag_t made = NULL_TAG;
    const TypeRef chosen = ask_chosen_unit(data);
    if (!change_in_dialog(data, [&] { return create(data, &made); })) return false;
    data->last_object = TAG_ask<EXP_generic>(made);
    tell_of_other_unit(data->last_object, chosen);
    EXP_MGR_set_last_created(made);
    return true;
}

static bool accept_loaded(edit_exp_data_s* data, EXP_generic* expression) {
    const std::string name = trimmed(data->name);
    const bool is_retyped = data->formula != data->orig_formula;
    const std::string formula = is_retyped ? data->formula : EXP_GetRhsString(expression);
    const TypeRef unit = EXP__is_number_type(expression) ? ask_chosen_unit(data) : expression->GetUnit();
    const bool edits = is_retyped || unit != expression->GetUnit();
    const bool is_callers = is_parameter(data, expression);
    const bool renames = name != data->orig_name && !(is_callers && data->this_param_mode);  // the caller names that
    const auto change = [&] {
        const int error = edits ? edit(expression, unit, formula) : 0;
        return error || !renames ? error : rename(expression, name);
    };
    const FormerNumbers former(expression);
    if ((edits || renames) && !change_in_dialog(data, change)) return false;
    former.tell();
    if (is_callers) {
        data->param_name = name;
        EXP_MGR_set_param_name(name);
        EXP_MGR_set_param_formula(formula);
    }
    EXP_MGR_set_last_selected(expression->tag());
    return true;
}

bool accept_fields(edit_exp_data_s* data) {
    EXP__read_fields(data);
    EXP_generic* loaded = EXP__find_loaded_exp(data);
    if (!loaded && trimmed(data->name).empty() && trimmed(data->formula).empty()) return true;
    return loaded ? accept_loaded(data, loaded) : accept_new(data);
}

// ---- The cells ----
bool may_edit_cell(const edit_exp_data_s* data, const EXP_generic* expression, long column) {
    if (data->input_state == EXP_input_edited) return false;  // the fields would lose what was typed
    switch (column) {
        case EXP_column_name:
            return !EXP_jq_is_lhs_interpart_exp(expression) && !is_parameter(data, expression);
        case EXP_column_formula:
            return !EXP_is_rhs_locked(expression);
    }
    return column == EXP_column_comment;
}

bool edit_cell(edit_exp_data_s* data, EXP_generic* expression, long column, const std::string& text) {
    const auto change = [&] {
        if (column == EXP_column_name) return rename(expression, trimmed(text));
        if (column == EXP_column_formula) return edit(expression, expression->GetUnit(), text);
        return OrvaneOpen::Expression.SetComment.journalled(expression->tag(), trimmed(text));
    };
    const FormerNumbers former(expression);
    if (!change_in_dialog(data, change)) return false;
    former.tell();
    EXP__regen_exp_list(data, false);
    return true;
}
