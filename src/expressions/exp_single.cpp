/*
 * Changes one expression on behalf of the user, either directly with a given formula or through a
 * dialog, and reports what went wrong. Each change to the model runs inside a hidden undo change
 * that is kept only after the last check has passed, so an early return leaves the expression as
 * it was. Positioning dimensions go through an edit command that exchanges a parameter record with
 * the caller, while the dialog for formula and name asks again until the input is accepted or the
 * user leaves.
 */
#include "qdutilsint/expressions/exp_single.h"

#include "corebase/error.h"
#include "featureops/edit_position.h"
#include "gaugework/self_measure.h"
#include "modelstore/entry_unit.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_quotes.h"
#include "widgetry/menus/uifw.h"

using QDS::EXP_expression;
using QDS::EXP_generic;
using QDS::UString;

static int edit(tag_t part, EXP_generic* expression, const std::string& formula, int option) {
    UNDO_change change("", UNDO_hidden);
    if (const int error = EXP_generic_edit_exp_with_option(part, expression, formula, option)) return error;
    // Comes after the edit because it has to look at the expression with its new formula. If it
    // fails, the change isn't kept and the edit is taken back.
    if (const int error = MEASURE_check_not_measured_on_itself(expression)) return error;
    change.keep();
    return 0;
}

int EXP_UI_generic_edit_exp(tag_t part, EXP_generic* exp, const UString& formula, int option) {
    // An unchanged formula counts as success without an edit, an evaluation or an undo step. An
    // empty one goes on to the edit, as does a null expression.
    if (exp && !formula.empty() && formula.to_locale() == exp->GetFormula()) return 0;
    const int error = edit(part, exp, formula.to_locale(), option);
    if (error) EXP_display_error(error);
    return error;
}
int EXP_UI_edit_exp(tag_t part, EXP_expression* exp, const UString& formula) {
    return EXP_UI_generic_edit_exp(part, exp, formula, EXP_edit_and_evaluate);
}

// ---- Positioning dimensions ----
int EXP_create_single_exp(tag_t part, FEATURE_RECORD* feature, tag_t dimension, const char* cue, double value,
                          EXP_expression** exp) {
    // The record lives on the stack, so it serves only while the command runs. The value becomes a
    // formula with six decimals: 2.5 turns into 2.500000.
    EDIT_position_parms_data data{.part = part,
                                  .feature = feature,
                                  .dimension = dimension,
                                  .cue = cue ? cue : "",
                                  .formula = UString::format("%f", value).to_locale(),
                                  .title = nat110("Create Expression"),
                                  .name = EXP_ask_next_ustring_name_of_exp(part),
                                  .edits = false};
    const int response = UIFW_edit_command(EDIT_position_command, &data, nullptr);
    // Any response but OK leaves the caller's pointer untouched.
    if (response == MT_OK) *exp = data.made;
    return response;
}

int EXP_edit_single_exp(tag_t part, FEATURE_RECORD* feature, tag_t dimension, const char* cue, EXP_expression* exp) {
    EDIT_position_parms_data data{.part = part,
                                  .feature = feature,
                                  .dimension = dimension,
                                  .cue = cue ? cue : "",
                                  .formula = exp->GetFormula(),
                                  .title = nat110("Edit Expression"),
                                  .name = exp->GetVarName(),
                                  .edits = true};
    return UIFW_edit_command(EDIT_position_command, &data, nullptr);
}

// ---- Formula and name ----
// Both or neither, so that Cancel after a refused name leaves the formula as it was.
static int edit_and_rename(tag_t part, EXP_expression* expression, const std::string& formula,
                           const std::string& name) {
    // This change encloses the one inside edit(), which has already been kept when the rename
    // starts. If the name is refused, leaving without keep() takes the formula back as well.
    UNDO_change change("", UNDO_hidden);
    if (const int error = edit(part, expression, formula, EXP_edit_and_evaluate)) return error;
    if (const int error = EXP_rename_exp(expression, name)) return error;
    change.keep();
    return 0;
}

int EXP_edit_rename_single_exp(tag_t part, const char* cue, EXP_expression* exp) {
    const MT_attribute limit(MT_MOST_CHARACTERS, 1024);
    // The dialog writes the user's input into these two. They stand outside the loop, so after an
    // error the dialog opens with what was typed and not with the old texts.
    std::string formula = exp->GetFormula(), name = exp->GetVarName();
    MT_items items{{MT_WIDE_TEXT, QDS::Part::Unit::NameWithUnit(name, exp->GetUnit()), &formula, limit},
                   {MT_WIDE_TEXT, "Name", &name, limit},
                   {MT_LABEL, EXP_ask_description(exp)}};
    // The formula has to stay the first item, as front() picks it out here.
    MT_take_quotes(items.front(), exp->GetType() == EXP_generic::String);
    for (;;) {
        const int response = mtDialogExtended(cue ? cue : "", nat110("Edit Expression"), items);
        if (response == MT_BACK || response == MT_CANCEL) return response;
        if (response != MT_OK) ERROR_internal("exp_single", __LINE__, "Invalid response %d from mtDialog", response);
        // Calls the silent functions and not EXP_UI_edit_exp, so that an error is shown once,
        // below, before the next round.
        const int error = edit_and_rename(part, exp, formula, name);
        if (!error) return MT_OK;
        EXP_display_error(error);
    }
}
