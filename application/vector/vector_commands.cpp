// "Vector" and "Edit Vector": directions that the user keeps.
#include "application/command.h"
#include "application/point/constructed.h"
#include "qdutilsint/vector/ui_dirr.h"
#include "spacework/dirr.h"
#include "widgetry/selection/pscm.h"

// Shared by making and editing, so that both offer the same links to other parts. The initialising
// call comes first, since it would overwrite what is set here.
static UI_DIRR_options_s make_options() {
    UI_DIRR_options_s options;
    UI_DIRR_init_options(&options);
    options.keep_journalling = true;
    options.allowAssociativeInterpart = UI_DIRR_INTERPART_ASSOCIATIVE_AND_NON_ASSOCIATIVE;
    return options;
}

static tag_t ask_for_vector() {
    UI_DIRR_options_s options = make_options();
    int response = MT_CANCEL;
    // The response is not looked at: a null tag alone tells the caller that there is nothing to
    // keep.
    return UI_DIRR_construct(&options, &response);
}

static void create_vector() {
    UNDO_change change("Vector");
    if (const tag_t vector = ask_for_vector()) keep_new_construction(change, "Vector", vector);
}

static bool ask_for_change(tag_t vector) {
    UI_DIRR_options_s options = make_options();
    options.filter_cb = refuse_followers;
    // The filter gets the address of this function's own parameter, which stays valid because the
    // dialog is over before the function returns.
    options.filter_data = &vector;
    bool points_elsewhere = false;  // its definition may have changed without that
    return UI_DIRR_edit_dialog(&options, &vector, &points_elsewhere) == MT_OK;
}

static void edit_vector() {
    // The pick is read before the selection is emptied, which would lose it. The command's
    // obstacle has already made sure that there is one.
    const tag_t vector = ask_last_picked(RM_direction);
    const PART_part* part = TAG_ask<SO_direction>(vector)->GetPart();
    PSCM_remove_all_objects(-1);
    UNDO_change change("Edit Vector");
    const auto revision = part->GetRevision();
    // The dialog must run first, and the revision is compared after it. OK without a change
    // therefore leaves no step of undo.
    if (ask_for_change(vector) && part->GetRevision() != revision) keep_construction(change, "Edit Vector");
}

static const Command commands[] = {
    Command{{.name = "Vector",
             .menu = "Insert",
             .help = "Makes a direction from numbers or from objects, which it follows.",
             .obstacle = needs_work_part,
             .run = create_vector}},
    Command{{.name = "Edit Vector",
             .menu = "Edit",
             .help = "Changes how the picked vector is defined.",
             .obstacle = [] { return ask_last_picked(RM_direction) ? "" : "Pick a vector of the work part first."; },
             .run = edit_vector}}};
