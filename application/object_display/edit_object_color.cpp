/*
 * Registers a menu command that passes straight on to the library's color editor and needs a work
 * part to run.
 */
#include "application/command.h"
#include "qdutilsint/object_display/object_display_ui.h"

static const Command command{{.name = "Edit Object Color",
                              .menu = "Edit",
                              .help = "Gives objects another color; for a feature, its faces.",
                              .obstacle = needs_work_part,
                              .run = QDS::Display::EditObjectColor}};
