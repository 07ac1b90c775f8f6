// All references to another part at once: leading them to a new one, or deleting them.
#include "corebase/error.h"
#include "corebase/scope.h"
#include "layerdesk/selected_occurrence.h"
#include "occtree/occ.h"
#include "qdutilsint/expressions/exp_links.h"
#include "qdutilsint/expressions/exp_ui_errors.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "scriptrec/expression.h"
#include "src/expressions/exp_link_parts.h"
#include "src/expressions/exp_private.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/dialogs/mt_response.h"

using OrvaneOpen::ExpressionCollection;

static const char* const source = "exp_ui_int_utils";
static const char* title() { return nat110("Edit Multiple Interpart Expressions"); }

enum { change_part = 1, delete_reference = 3, delete_all = 4 };  // the buttons' responses

static int choose_references(const std::vector<EXP_referenced_part_s>& parts, int* row) {
    MT_rows names;
    for (const EXP_referenced_part_s& part : parts) {
        // The number of names so far is the row that this part is about to get.
        if (EXP__traces_references())
            ERROR_lprintf("edt_ref_post_constructor ( %d: \n    %s\n    %s\n", static_cast<int>(names.size()),
                          part.name.c_str(), part.display_name.c_str());
        names.push_back(part.display_name);
    }
    // Reads the row through the pointer each time it is evaluated, so the buttons follow the
    // selection. The two that need a part stay off without one, which keeps parts.at(row) in the
    // caller within range. Deleting all needs no row.
    const MT_enabled_if has_chosen([row] { return *row >= 0; });
    *row = EXP_no_index;
    return mtDialogExtended(nat110("Choose part to edit its references"), title(),
                            {{MT_LIST, "Parts", row, names},
                             MT_make_response_button("Change Referenced Part", change_part, has_chosen),
                             MT_make_response_button("Delete Reference", delete_reference, has_chosen),
                             MT_make_response_button("Delete All References", delete_all)});
}

// One mark covers the whole run. A part that fails gets its own error box, and the loop goes on
// with the remaining ones.
static void delete_references(edit_exp_data_s* data, const std::vector<EXP_referenced_part_s>& parts) {
    EXP__ensure_record_exp_mark(data);
    for (const EXP_referenced_part_s& part : parts)
        if (const int error = ExpressionCollection.RemoveInterpartReferences.journalled(data->part, part.name))
            EXP_UI_show_error_box(title(), error);
}

// ---- Redirecting ----
static MENU_return_code_t choose_new_part(const EXP_referenced_part_s& old, std::string* file) {
    mtStatusAreaImmediate(
        QDS::UString::format(nat110("Changing multiple interpart references. Old part: %s"), old.name).to_locale());
    MENU_set_use_part_occs(EXP_supportIpesInOccurrences());
    // The setting is global to the menus, so it is put back however the function is left, also
    // when an exception passes through.
    const QDS::AtEnd restored([] { MENU_set_use_part_occs(false); });
    MENU_return_code_t code = MENU_OK;  // after an error, without a file
    // A caught error leaves MENU_OK with an empty file. The caller therefore goes on to redirect,
    // which refuses the empty name with EXP_no_part, and the user sees an ordinary error box
    // instead of an internal error about the response.
    ERROR_catch(source, [&] {
        code = EXP__choose_part(
            nat110("Select new component part to reference to or choose a new part using the dialog"), file, old.part);
        return 0;
    });
    return code;
}

static tag_t ask_chosen_component(const std::string& file) {
    const tag_t part = PART_ask_part_of_filename(file), selected = MENU_ask_selected_occurrence();
    // Cleared as soon as it is read, so that this selection cannot be taken for the answer to a
    // later choice.
    MENU_clear_selected_occurrence();
    // The selected occurrence counts only if it belongs to the chosen part. Otherwise the first
    // occurrence of that part under the root part is used, or null if it has none.
    if (selected && OCC_ask_part_of_part_occ_tol(selected) == part) return selected;
    const std::vector<tag_t> all = OCC_ask_occs_of_part_in_assy(part, CONTEXT_ask_root_part());
    return all.empty() ? NULL_TAG : all.front();
}

static int redirect(tag_t part, const std::string& old_part, const std::string& file) try {
    if (file.empty()) return EXP_refuse(EXP_no_part);
    // With occurrences supported the new target is one component in the context of the assembly;
    // otherwise it is a part, given by its internal name.
    if (EXP_supportIpesInOccurrences())
        return ExpressionCollection.ChangeInterpartReferencesToOccurrence.journalled(
            part, EXP__ask_reference_context(), old_part, ask_chosen_component(file));
    const std::string new_part = QDS::ExpJq::AskInternalNameOfPart(PART_ask_part_of_filename(file));
    return ExpressionCollection.ChangeInterpartReferences.journalled(part, old_part, new_part);
} catch (const QDS::Error::Exception& error) {
    // Expression errors become a return code like those of the journalled calls, so
    // change_references handles both in the same way. Others are rethrown.
    if (!EXP_is_expression_error(error.GetCode())) ERROR_rethrow_severe(source);
    return error.GetCode();
}

static void change_references(edit_exp_data_s* data, const std::string& old_part, const std::string& file) {
    const char* const name = nat110("Change Multiple Interpart References");
    EXP__ensure_record_exp_mark(data);
    // The inner function ends the hidden change before the error box opens, so a failed attempt is
    // closed, without having been kept, while the user reads the message.
    const int error = [&] {
        UNDO_change change(name, UNDO_hidden);
        const int code = redirect(data->part, old_part, file);
        if (!code) change.keep();
        return code;
    }();
    if (error) EXP_UI_show_error_box(name, error);
}

bool EXP__edit_link_for_expnav(edit_exp_data_s* data) {
    for (;;) {
        // Asked again on each turn, so the list is current when the user comes back from choosing
        // a new part.
        const std::vector<EXP_referenced_part_s> parts = EXP__ask_referenced_parts(EXP__ask_reference_context());
        int row = EXP_no_index;
        const int response = choose_references(parts, &row);
        // The order of the tests matters: values below MT_BACK are illegal, the remaining negative
        // ones leave without a change, and what is left is one of the three buttons.
        if (response < MT_BACK) ERROR_internal(source, __LINE__, "Illegal response %d from dialog", response);
        if (response < 0) return false;
        if (response != change_part) {
            // Deleting a single reference uses the same path as deleting all, with a list of one.
            delete_references(data, response == delete_all ? parts : std::vector{parts.at(row)});
            return true;
        }
        std::string file;
        const MENU_return_code_t code = choose_new_part(parts.at(row), &file);
        // Back returns to the list of parts, while Cancel leaves altogether.
        if (code == MENU_BACK) continue;
        if (code == MENU_CANCEL) return false;
        if (code != MENU_OK)
            ERROR_internal(source, __LINE__, "Unexpected response in edit_inter_part_references_dialog");
        change_references(data, parts[row].name, file);
        return true;
    }
}

void EXP__edit_links_and_refresh(edit_exp_data_s* data) {
    // True means that a change was attempted, even if an error was shown, so the list is refilled
    // in that case as well.
    if (!EXP__edit_link_for_expnav(data)) return;
    EXP__reset_fields(data);
    EXP__refill_expression_list({EXP_refill_dialog, data});
}
