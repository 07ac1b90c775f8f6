#include "application/command.h"
#include "application/console/object_names.h"
#include "groupwork/group.h"
#include "modelstore/context.h"
#include "qdutilsint/part_import/bui_part_import.h"
#include "undoledger/undo.h"

// Each import is a step of its own, but for the only one that brings CAM objects along. Without one, this is no step.
static void import_part() {
    UNDO_change change("Import Part");
    change.keep();
    bui_Part_Import();
}

static const Command command{{.name = "Import Part",
                              .menu = "File",
                              .help = "Brings what a part, a STEP file or an IGES file holds into the work part.",
                              .obstacle = needs_work_part,
                              .run = import_part}};

static const ObjectNames groups{[](UI_names<tag_t>& names) {
    for (const tag_t group : GROUP_ask_groups_of_part(CONTEXT_ask_work_part()))
        names.add("Group " + OM_ask_user_name(group), group);
}};
