// Picks two curves at once, where they meet.
#include "application/command.h"
#include "application/console/object_names.h"
#include "qdutilsint/legacy/sel_ftn.h"
#include "widgetry/selection/pscm.h"

static void pick_two_curves() {
    const SEL_saved_mask saved;
    b124(SEL_group_of_curves);
    const C_MSG_PTR cue = C_MSG_make("Pick Two Curves*Pick one where it meets the other");
    int options = GT_no_name_field, response;
    double position[3];
    tag_t first, second;
    b203(&cue, &options, &response, position, &first, &second);
    if (response != RESPONSE_GIVEN) return;
    for (const tag_t curve : {first, second}) PSCM_tag_selected(curve);
    UI_print("Picked " + list_names({first, second}) + ".");
}

static const Command command{{.name = "Pick Two Curves",
                              .menu = "Edit > Selection",
                              .help = "Picks two curves at once, where they meet.",
                              .obstacle = needs_work_part,
                              .run = pick_two_curves}};
