// Changes the dimensions that position a feature.
#include "application/command.h"
#include "corebase/error.h"
#include "qdutilsint/positioning/positioning.h"
#include "scriptrec/update.h"
#include "undoledger/undo.h"

static void edit_positioning() {
    UNDO_change change("Edit Positioning");
    tag_t sketch = NULL_TAG;
    int response = 0;
    edit_rpo_dim_menu(&sketch, &response);
    if (const int error = OrvaneOpen::Update.DoUpdate.journalled(change.mark())) ERROR_raise(error);
    change.keep();
}

static const Command command{{.name = "Edit Positioning",
                              .menu = "Edit > Feature",
                              .help = "Changes, adds and deletes the dimensions that position a feature.",
                              .obstacle = needs_work_part,
                              .run = edit_positioning}};
