/*
 * Switches the displayed part to that of a single picked component or, without one, to a part
 * chosen by file name. Both ways end in display, and the change is kept only after it, so a
 * cancelled choice or a refusal thrown on the way never reaches keep.
 */
#include "application/command.h"
#include "application/menus/picked_component.h"
#include "corebase/scope.h"
#include "corebase/sm.h"
#include "modelstore/part.h"
#include "modelstore/part_enter.h"
#include "qdutilsint/menus/menu_select_part.h"
#include "undoledger/showing.h"
#include "userwords/user.h"
#include "widgetry/selection/pscm.h"

static void display(tag_t part) {
    PART_enter(part, [&] { CONTEXT_set_root_part(part); });
    UI_print("The displayed part is " + PART_name_for_display(part) + ".");
}

static bool choose_and_display() {
    char cue[] = "Choose the part to display";
    char* file = SM_string_copy(PART_ask_filename_of_part(CONTEXT_ask_work_part()).c_str());
    KQ_FAM_intent_data_s* intent = nullptr;
    // Captured by reference, as the chooser may replace both pointers; the final ones are freed on
    // every way out, also by the throw below.
    const QDS::AtEnd freed([&] {
        SM_free(file);
        SM_free(intent);
    });
    if (MENU_select_part_filename(cue, nullptr, nullptr, true, true, false, false, &file, &intent) != MENU_OK)
        return false;
    const tag_t part = file ? PART_ask_part_of_filename(file) : NULL_TAG;
    if (!part) throw UI_refused("No part was chosen.");
    display(part);
    return true;
}

static void change_displayed_part() {
    UNDO_showing change("Displayed Part");
    const auto picked = ask_picked_component();
    if (picked) {
        const tag_t part = load_part_of(*picked);
        // The selection is cleared only after the part has loaded, so a refusal leaves the pick.
        PSCM_remove_all_objects(-1);
        display(part);
    }
    if (picked || choose_and_display()) change.keep();
}

static const Command command{{.name = "Displayed Part",
                              .menu = "File",
                              .help = "Displays another open part, one from a file, or that of the picked component.",
                              .run = change_displayed_part}};
