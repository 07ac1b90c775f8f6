/*
 * Puts four unit commands into the Tools menu and, when a session starts, reads a site's file of
 * shared units if the environment names one. The manager is run here, inside an undo step that is
 * kept only if the part's revision has moved and the update then succeeds. The other three
 * commands pass straight to the library. All four refuse to run without a work part.
 */
#include "application/command.h"
#include "application/start.h"
#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "modelstore/part.h"
#include "modelstore/unit_table.h"
#include "modelstore/update.h"
#include "qdutilsint/units/units.h"
#include "undoledger/undo.h"
#include "userwords/user.h"

// All that was changed in the dialog is one step of undo.
static void manage_units() {
    const auto* part = TAG_ask<PART_part>(CONTEXT_ask_work_part());
    const auto before = part->GetRevision();
    UNDO_change change("Units Manager");
    UNITS_build_db_manager_dialog();
    // An unmoved revision means that nothing was defined or changed, so the function leaves before
    // keep() and no step is made.
    if (part->GetRevision() == before) return;
    if (const int error = UPDATE_do_update(change.mark()))
        throw UI_refused("The units stay as they were: " + ERROR_decode(error));
    change.keep();
}

static void read_site_units() {
    const char* file = ENV_translate_variable("QDII_UNITS_USER_DEFINED_FILE");  // to which exports go, too
    // A nonzero answer is taken as "no such file". That passes in silence, as does an unset
    // variable; only a file that is there but partly unusable is reported.
    if (!file || CFI_ask_file_exist(file)) return;
    if (const std::string wrong = QDS::Part::Unit::ReadSharedTypes(file); !wrong.empty())
        UI_print(std::string("Not all units of ") + file + " can be used. " + wrong);
}
static const SessionStep step{{.name = "units", .start = read_site_units}};

static const Command commands[] = {
    Command{{.name = "Units Manager",
             .menu = "Tools",
             .help = "Defines units, and says which the part prefers.",
             .obstacle = needs_work_part,
             .run = manage_units}},
    Command{{.name = "Units Converter",
             .menu = "Tools",
             .help = "Converts a value from one unit to another.",
             .obstacle = needs_work_part,
             .run = UNITS_build_converter_dialog}},
    Command{{.name = "Units Information",
             .menu = "Tools",
             .help = "Lists all measures and units that the work part can use.",
             .obstacle = needs_work_part,
             .run = UNITS_list_information}},
    Command{{.name = "Units in Part",
             .menu = "Tools",
             .help = "Lists the measures and units that the work part stores.",
             .obstacle = needs_work_part,
             .run = UNITS_list_in_part_information}},
};
