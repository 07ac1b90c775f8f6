// Changing what a feature was made from. The command that asks for this brings the removed faces back meanwhile.
#include "corebase/c_msg.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "modelstore/exp_edit.h"
#include "modelstore/exp_text.h"
#include "src/simplify/record.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/session/simplify_body.h"

using namespace QDS;

// The feature keeps its expression. One that the designer has named in the field is referred to.
static int store_diameter(const UI_SIMPL_data_s& data, bool* is_named) {
    auto* own = data.feature->GetExpression("hole_diameter");
    const auto* entered = TAG_ask<EXP_generic>(data.hole_diameter);
    // Without both expressions there is nothing to store. That is no error, and is_named stays
    // false as the caller set it.
    if (!own || !entered) return 0;
    std::string name, formula;
    // If the feature owns p7, the text "d=5" gives the name d, and p7 then gets the formula "d".
    // The text "5" has no name, so "5" itself is copied. The name p7 is copied as well, since an
    // expression can't refer to itself. With hole removal off the text is ignored, and the stored
    // "0.0" is copied.
    EXP_dissect_assignment(data.hole_text, &name, &formula);
    *is_named = data.removes_holes && !name.empty() && name != own->GetVarName();
    return EXP_generic_edit_exp_with_units(own, entered->GetUnit(),
                                           *is_named ? entered->GetVarName() : EXP_GetRhsString(entered));
}

// False, with the user told, when the body can't be simplified like that, or isn't to be.
static bool redefine(UI_SIMPL_data_s* data, const UICOMP_simplify_body* command) {
    UNDO_change change("Simplify Body", UNDO_hidden);
    SIMPL_outcome_s outcome;
    bool is_named = false;
    // The diameter is stored within the same change as the edit, so a failing or refused edit
    // takes it back too.
    int error = store_diameter(*data, &is_named);
    if (!error) error = SIMPL_edit_simplify_feature(data->feature, data->definition(), &outcome);
    if (error) UI_SIMPL__report_failure(error, outcome.failing_edges);
    // The command is asked only once the edit has succeeded, and it may have no such callback. Its
    // refusal undoes the edit just as an error does.
    if (error || (command && command->accepts_edit && !command->accepts_edit())) return false;
    change.keep();
    // The feature's formula now refers to this expression by name, and the destructor of data
    // would delete it. An unnamed one was copied and may go.
    if (is_named) data->hole_diameter = NULL_TAG;  // it stays
    return true;
}

static MT_items make_items(UI_SIMPL_data_s* data) {
    MT_items items = data->items();
    // For Back; the shared items already do the same on Cancel.
    const auto leave = [data](auto*, auto*) {
        data->highlight(false);
        data->offer_to_delete_sheets();
    };
    items.insert(items.end(), {{MT_BACK_CB, leave},
                               MT_make_response_button(nat110("Preview"), UI_SIMPL_data_s::to_preview,
                                                       {[data] { return data->can_preview(); }}),
                               MT_make_response_button(nat110("Edit Imprints"), UI_SIMPL_data_s::to_imprints)});
    return items;
}

int UI_SIMPL_edit_feature(FEATURE_RECORD* record, UICOMP_simplify_body* command) {
    auto* feature = dynamic_cast<MODL_feature*>(record);
    // Checked before data is built, because its constructor reads the parameters and expressions
    // that belong to this type of feature.
    if (!feature || feature->GetType() != "Simplify Body") return RESPONSE_CANCEL;
    UI_SIMPL_data_s data(feature, command);
    for (;;) {
        const int response = mtDialogExtended(nat110(data.cue()), nat110("Edit Simplify Body"), make_items(&data));
        switch (response) {
            case MT_BACK:
                return RESPONSE_BACK;
            case MT_CANCEL:
                return RESPONSE_CANCEL;
            case MT_OK:
                // After a failure or a refusal the dialog opens again with the same data, so the
                // designer can correct the picks.
                if (redefine(&data, command)) return RESPONSE_OK;
                break;
            case UI_SIMPL_data_s::to_preview:
                data.highlight(false);
                if (UI_SIMPL__preview_dialog(&data) == MT_CANCEL) return response;
                break;
            case UI_SIMPL_data_s::to_imprints:
                data.highlight(false);
                if (UI_SIMPL__edit_imprints_dialog(&data) == MT_CANCEL) return response;
                break;
            default:
                ERROR_internal("ui_simpl", __LINE__, "Unexpected response code %d from menu", response);
        }
    }
}
