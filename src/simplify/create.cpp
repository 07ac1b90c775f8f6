// Making features of it.
#include <optional>

#include "corebase/c_msg.h"
#include "corebase/error.h"
#include "corebase/l10n.h"
#include "corebase/scope.h"
#include "corebase/tags_of.h"
#include "modelstore/history_free.h"
#include "modelstore/solid.h"
#include "qdutilsint/edit/delete_cm_confirm.h"
#include "qdutilsint/help/help.h"
#include "src/simplify/record.h"
#include "undoledger/undo.h"
#include "widgetry/dialogs/mt_remembered.h"
#include "widgetry/dialogs/mt_response.h"
#include "widgetry/dialogs/notice.h"
#include "widgetry/dialogs/question.h"
#include "widgetry/gestures/gt.h"

using namespace QDS;

constexpr char source[] = "ui_simpl";

namespace {
// The option menu in make_items stores its row number here, so these values and the rows must keep
// the same order: row 2, Review After Creation, is review_after.
enum Confirmation { no_confirmation, confirm_before, review_after };
// What the command does after an attempt: try_again shows the dialog again within the same undo
// step, another does so with a new undo step, and leave ends the command.
enum class Next { try_again, another, leave };
}  // namespace
// Outlives a single run of the command. The menu writes straight into its value, and
// UI_SIMPL_create_feature settles it on each way out.
static MT_remembered<int> confirmation{no_confirmation};

// ---- What the user is told ----
static void report_success(const SIMPL_outcome_s& outcome) {
    const std::string text = nat110("The simplification operation removed %d faces.\n%d faces remain.");
    MT_create_nonmodal_message(nat110("Simplify Body"),
                               {UString::format(text, outcome.removed, outcome.remaining).to_locale()});
}

static std::vector<std::string> explain(int error, bool has_wounds) {
    // Must come before the switch, which has a text of its own for the same error without wounds.
    // This one sends the user to the review toggle, and that is enabled only while there are
    // failing edges.
    if (error == SIMPL_open_wounds && has_wounds)
        return {nat110("It was not possible to delete the set of faces specified to be removed\n"
                       "because it was not possible to heal one or more of the wounds on the body."),
                nat110("The edges of those wounds are currently highlighted and can be reviewed\n"
                       "using the Review Failing Wounds toggle button.")};
    switch (error) {
        case SIMPL_no_partition:
            return {nat110("The specified boundary does not partition the faces to be retained from those to be "
                           "removed."),
                    nat110("You can use the preview facility to determine why this is.")};
        case SIMPL_open_wounds:
            return {nat110("It was not possible to delete the set of faces specified to be removed."),
                    nat110("The most common reason for this is that one of the wounds left on the body after\n"
                           "the specified faces were deleted could not be healed either by growing the surrounding\n"
                           "faces or by creating a simple capping face through the edges of the wound.")};
        case SIMPL_in_pieces:
            return {
                nat110("It was not possible to delete the set of faces specified to be removed\n"
                       "because to do so would fragment the body into several pieces.")};
        case SIMPL_nothing_removed:
            return {nat110("No faces would be deleted from the body using the current definition."),
                    nat110("No feature has been created.")};
        case SIMPL_same_faces:
            return {nat110("The set of retained faces and the set of boundary faces that were specified were "
                           "identical."),
                    nat110("At least one of the retained faces must not also be a boundary face.")};
        // An error that has no advice of its own here is told in the words of the error system.
        default:
            return {ERROR_decode(error)};
    }
}

void UI_SIMPL__report_failure(int error, const std::vector<tag_t>& failing_edges) {
    UI_SIMPL_highlight_face_set(failing_edges, true);
    // Tied to the scope, so the edges go dark again even if the dialog is left by an exception.
    const AtEnd unlit([&] { UI_SIMPL_highlight_face_set(failing_edges, false); });
    mtErrorDialog(nat110("Simplify Body"), explain(error, !failing_edges.empty()));
}

int UI_SIMPL_confirm_result() {
    int response = 0;
    gt101(C_MSG_make(nat110("Choose option to process or analyze result")),
          C_MSG_make_menu(std::string(nat110("Accept Result")) + "*" + nat110("Reject Result") + "*"), 1, GT_offer_ok,
          &response);
    // The codes returned here are read by create: MT_OK keeps the feature, MT_BACK undoes it and
    // shows the dialog again, and MT_CANCEL undoes it and ends the command.
    switch (response) {
        case RESPONSE_BACK:
        case RESPONSE_MENU:
            return MT_BACK;
        case RESPONSE_CANCEL:
            return MT_CANCEL;
        case RESPONSE_OK:
        case RESPONSE_GIVEN:
            return MT_OK;
        default:
            // No value is returned after this, so the call must not come back.
            ERROR_internal(source, __LINE__, "unknown response = %d", response);
    }
}

static bool user_agrees() {
    return mtMessage(nat110("Simplify Body"), {nat110("Do you want to create the simplify feature now?")},
                     MT_yes_or_no()) == MT_OK;
}

// ---- Creating ----
static Next create(UI_SIMPL_data_s* data, bool applies) {  // what isn't kept is undone
    // Each return above keep() rolls the model back: a failed creation, a refused removal and a
    // rejected result all leave no feature behind.
    UNDO_change change("Simplify Body", UNDO_hidden);
    data->highlight(false);
    // Taken before the feature is made, since afterwards the body no longer has the pieces that
    // DELETE_CM_confirm_removed is to ask about.
    const std::vector<tag_t> pieces = OM_tags_of(RM_ask_entities_of_body(data->body));
    SIMPL_outcome_s outcome;
    const int error = SIMPL_create_simplify_feature(data->definition(), &outcome);
    // Kept in data because the review toggle needs the edges after outcome is gone. The assignment
    // also replaces those of an earlier attempt.
    data->failing_edges = outcome.failing_edges;
    if (error) {
        UI_SIMPL__report_failure(error, data->failing_edges);
        return Next::try_again;
    }
    if (!DELETE_CM_confirm_removed(pieces)) return Next::try_again;
    if (!PART_is_history_free(CONTEXT_ask_work_part())) report_success(outcome);
    // The review takes place while the feature exists but is not yet kept, so that the user can
    // look at the real result and still have it undone.
    const int verdict = confirmation == review_after ? UI_SIMPL_confirm_result() : MT_OK;
    if (verdict != MT_OK) return verdict == MT_BACK ? Next::try_again : Next::leave;
    change.keep();
    // The diameter and its name are the feature's now.
    data->hole_diameter = NULL_TAG;
    // Turns a text such as "d=5" into "5". With hole_diameter empty, the next store_diameter
    // creates a new expression, and the name d is already taken by the one left to the feature.
    data->drop_hole_name();
    // The new feature has removed faces, so picks and hole edges that no longer exist must leave
    // the lists before the dialog is shown again.
    data->refresh();
    // Apply normally goes on to another feature. With review after creation the accepted result
    // ends the command, even when Apply was pressed.
    return applies && confirmation != review_after ? Next::another : Next::leave;
}

// Adds to the items shared with editing those that only creation has. A response button closes the
// dialog with its own code, which the loop in UI_SIMPL_create_feature answers before it opens the
// dialog anew.
static MT_items make_items(UI_SIMPL_data_s* data) {
    MT_items items = data->items();
    const MT_enabled_if has_wounds([data] { return !data->failing_edges.empty(); });
    items.insert(items.end(),
                 {{MT_SEPARATOR},
                  MT_make_response_button(nat110("Preview"), UI_SIMPL_data_s::to_preview,
                                          {[data] { return data->can_preview(); }}),
                  {MT_SEPARATOR},
                  MT_make_response_button(nat110("Imprint Faces"), UI_SIMPL_data_s::to_imprint_faces,
                                          {[data] { return !data->reviews_wounds; }}),
                  {MT_TOGGLE, nat110("Review Failing Wounds"), &data->reviews_wounds, has_wounds,
                   MT_on(MT_CHANGED, [data](DLG_cb_data_s* dialog, auto*) { data->review_wounds(dialog); })},
                  {MT_OPTION_MENU, "", &confirmation.value, confirmation.note(),
                   MT_rows{nat110("No Creation Confirmation"), nat110("Confirm Before Creation"),
                           nat110("Review After Creation")}},
                  {MT_APPLY_CB, [](DLG_cb_data_s* dialog, auto*) { mtEndEventLoop(dialog, MT_APPLY); }}});
    return items;
}

int UI_SIMPL_create_feature(UICOMP_simplify_body* command) {
    const HELP_context help("DSN_simplify_body");
    const AtEnd settled([] { confirmation.settle(false); });  // Cancel in a dialog behind this one, too
    std::optional<UNDO_change> step;
    // Kept at once, since rolling back is left to the inner change in create. The emplace ends the
    // former step before it begins the next, so each applied feature gets an undo step of its own.
    const auto start_step = [&] { step.emplace("Simplify Body").keep(); };  // where nothing has changed, it goes again
    start_step();
    // Declared after step and therefore destroyed before it: the destructor may still delete the
    // diameter expression, and that belongs inside the undo step.
    UI_SIMPL_data_s data(nullptr, command);
    for (;;) {
        // The items are built afresh in each round, because the selection item is bound to the
        // list of the step that is current at that moment.
        const int response = mtDialogExtended(nat110(data.cue()), nat110("Simplify Body"), make_items(&data));
        switch (response) {
            case MT_APPLY:
            case MT_OK:
                // Only OK asks beforehand; Apply creates without a question. A refusal shows the
                // dialog again with its picks intact.
                if (response == MT_OK && confirmation == confirm_before && !user_agrees()) break;
                if (const Next next = create(&data, response == MT_APPLY); next == Next::leave) {
                    // Cancel needs no such call below, because the dialog's own cancel callback
                    // has made the offer by then.
                    data.offer_to_delete_sheets();
                    return response;
                } else if (next == Next::another) {
                    start_step();
                }
                break;
            case UI_SIMPL_data_s::to_preview:
                data.highlight(false);
                if (UI_SIMPL__preview_dialog(&data) == MT_CANCEL) return response;
                break;
            case UI_SIMPL_data_s::to_imprint_faces:
                data.highlight(false);
                if (UI_SIMPL__imprint_dialog(&data) == MT_CANCEL) return response;
                // Imprinting splits faces, so some of those picked earlier may be gone.
                data.refresh();
                break;
            case MT_CANCEL:
                return response;
            default:
                ERROR_internal(source, __LINE__, "Unexpected response code %d from menu", response);
        }
    }
}
