/*
 * Changes which part of the displayed assembly is the work part. A component that is already
 * picked is taken at once; otherwise a chooser opens, and its answer is tested with the same
 * function that filters its list. Both ways end in work_in, which refuses suppressed occurrences,
 * loads the part and prints the outcome.
 */
#include "application/command.h"
#include "application/menus/picked_component.h"
#include "layerdesk/selected_occurrence.h"
#include "modelstore/part_enter.h"
#include "occtree/occ.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "undoledger/showing.h"
#include "userwords/user.h"
#include "viewkit/dss_hilt.h"
#include "widgetry/selection/pscm.h"

static bool is_in_displayed_part(bool, tag_t part, void*) { return OCC_is_descendant(part, CONTEXT_ask_root_part()); }

static void work_in(tag_t occurrence) {
    if (OCC_is_part_occ_or_parent_suppressed(occurrence))
        throw UI_refused(OM_ask_user_name(occurrence) + " is suppressed.");
    // This is opened before the part is loaded and kept after the switch, so a refusal in between
    // leaves it unkept.
    UNDO_showing change("Work Part");
    // A null occurrence means the displayed part itself, for which nothing has to be loaded.
    const tag_t part = occurrence ? load_part_of(occurrence) : CONTEXT_ask_root_part();
    PART_enter(part, [&] { CONTEXT_set_work_occ(occurrence); });
    change.keep();
    const tag_t component = CONTEXT_ask_work_occ();
    UI_print("The work part is " + PART_name_for_display(CONTEXT_ask_work_part()) +
             (component ? ", as " + OM_ask_user_name(component) : "") + ".");
}

static void choose_work_part() {
    if (const auto picked = ask_picked_component()) {
        work_in(*picked);
        // The pick is cleared after the switch, so a refusal leaves the component picked.
        return PSCM_remove_all_objects(-1);
    }
    char title[] = "Work Part", cue[] = "Choose the part to work in";
    tag_t occurrence = NULL_TAG, part = CONTEXT_ask_work_part();
    MENU_set_selected_occurrence(CONTEXT_ask_work_occ());
    const std::vector<tag_t> highlighted = DSS_HILT_ask_highlighted();
    const MENU_return_code_t code = MENU_select_part(title, cue, MENU_offer_displayed_part, is_in_displayed_part,
                                                     nullptr, nullptr, &occurrence, &part);
    DSS_HILT_unhighlight_all();  // the chooser leaves its choice lit
    // Restoring comes before the test of the code, so that cancelling also brings the earlier
    // highlights back.
    for (const tag_t object : highlighted) DSS_HILT_highlight_object(object);
    if (code != MENU_OK) return;
    if (!is_in_displayed_part(false, part, nullptr))
        throw UI_refused("That is not in the displayed part. Display it instead.");
    work_in(occurrence);
}

static const Command command{
    {.name = "Work Part",
     .menu = "File",
     .help = "Chooses the part of the displayed assembly that changes go to, or takes the picked component.",
     .obstacle = needs_work_part,
     .run = choose_work_part}};
