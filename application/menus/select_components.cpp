/*
 * Lets the user choose components of the work part, adds them to the session's selection and
 * prints their number. The chooser answers with instances, while the selection is given part
 * occurrences, so every instance is looked up below one parent.
 */
#include <span>

#include "application/command.h"
#include "corebase/sm.h"
#include "occtree/occ.h"
#include "qdutilsint/menus/menu_select_component.h"
#include "userwords/user.h"
#include "widgetry/selection/pscm.h"

static void select_components() {
    char cue[] = "Choose components of the work part";
    int count = 0;
    tag_t* instances = nullptr;
    if (MENU_select_components(cue, nullptr, false, true, false, &count, &instances) != MENU_OK) return;
    // The parent is the work occurrence or, when there is none, the root occurrence of the work
    // part.
    const tag_t parent =
        CONTEXT_ask_work_occ() ? CONTEXT_ask_work_occ() : OCC_ask_root_of_occ_part(CONTEXT_ask_work_part());
    for (const tag_t instance : std::span(instances, count))
        PSCM_tag_selected(OCC_find_child_part_occ_for_instance(parent, instance));
    SM_free(instances);
    UI_print("Picked " + std::to_string(count) + (count == 1 ? " component." : " components."));
}

static const Command command{{.name = "Select Components",
                              .menu = "Edit",
                              .help = "Picks components of the work part from a list, or by a pattern.",
                              .obstacle = needs_work_part,
                              .run = select_components}};
