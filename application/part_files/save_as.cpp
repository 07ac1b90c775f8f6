#include "application/command.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "widgetry/windows/frame.h"

static void save_as() {
    mtClearStatusArea();
    bui_Part_SaveAs();
}

static const Command command{{.name = "Save As",
                              .menu = "File",
                              .help = "Saves the work part under another name, or as a STEP or IGES file.",
                              .obstacle = needs_work_part,
                              .run = save_as}};
