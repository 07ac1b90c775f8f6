// Features to use again are inserted from a palette.
#include "qdutilsint/palettes/feature_library.h"

#include "application/command.h"
#include "application/start.h"
#include "qdutilsint/features/udf_buttons.h"

static const SessionStep step{{.name = "palettes: features", .start = UDFS_pal_init_module}};
static const Command command{{.name = "Feature Library",
                              .menu = "Insert",
                              .help = "Shows the features that can be inserted from the library.",
                              .run = UDFS_pal_setup_palette,
                              .id = UI_UDF_palette,
                              .button = "QD_UDF_PALETTE"}};
