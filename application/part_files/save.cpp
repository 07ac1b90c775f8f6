#include "application/command.h"
#include "application/start.h"
#include "modelstore/part.h"
#include "qdutilsint/part_files/bui_part_save.h"
#include "widgetry/frame.h"
#include "widgetry/message.h"

static const Command command{{.name = "Save",
                              .menu = "File",
                              .help = "Saves the work part and its components.",
                              .obstacle = needs_work_part,
                              .run = [] { bui_Part_Save(true, false); }}};

// "Part file saved" is true only until the next change.
static void* withdraw_saved(int, void* change, void*) {
    if (static_cast<PART_modified_s*>(change)->modified && MT_ask_status_area().ends_with(" saved"))
        mtClearStatusArea();
    return nullptr;
}
static const SessionStep step{{.name = "save", .start = [] { PART_add_part_modified_cb(withdraw_saved, nullptr); }}};
