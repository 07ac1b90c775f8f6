#include "application/command.h"
#include "qdutilsint/part_files/bui_part_import.h"
#include "qdutilsint/part_files/ui_part_export.h"

static const Command copy{{.name = "Copy",
                           .menu = "Edit",
                           .help = "Puts the selected objects on the clipboard; a body takes its features along.",
                           .obstacle = needs_work_part,
                           .run = [] { UI_PART_ensure_fully_load_and_export_to_clipboard(true, false, true); }}};

static const Command cut{{.name = "Cut",
                          .menu = "Edit",
                          .help = "Moves the selected objects to the clipboard.",
                          .obstacle = needs_work_part,
                          .run = [] { UI_PART_ensure_fully_load_and_export_to_clipboard(true, true, false); }}};

static const Command paste{{.name = "Paste",
                            .menu = "Edit",
                            .help = "Puts what the clipboard holds into the work part.",
                            .obstacle = needs_work_part,
                            .run = BUI_paste_part_file}};
