// Features to use again are inserted from a palette.
#include "qdutilsint/palettes/feature_library.h"

#include "application/command.h"
#include "application/start.h"
#include "corebase/error.h"
#include "qdutilsint/features/udf_buttons.h"
#include "shapeops/udfs.h"
#include "toolshelf/ap.h"
#include "widgetry/menus/mb_state.h"

// The two tests are separate: going from modelling to another application runs only the exit,
// coming back only the entry. The connection is held in a static object, so it lasts as long as
// the program.
static const QDS::Connection switching = AP_switching().connect([](int from, int to) {
    if (from == AP_modelling) UI_UDF_exit_modeling();
    if (to == AP_modelling) UI_UDF_enter_modeling();
});

static void start() {
    UDFS_pal_init_module();
    MB_explain(UI_UDF_palette, ERROR_decode(UDFS_wrong_application));
}
// The palette's module is set up at the session's start, before a user can choose the command. The
// command has the same id that start() gives an explanation for.
static const SessionStep step{{.name = "palettes: features", .start = start}};
static const Command command{{.name = "Feature Library",
                              .menu = "Insert",
                              .help = "Shows the features that can be inserted from the library.",
                              .run = UDFS_pal_setup_palette,
                              .id = UI_UDF_palette,
                              .button = "QD_UDF_PALETTE"}};
