// File > Save All, which the reminder offers too.
#include "application/command.h"
#include "application/start.h"
#include "qdutilsint/part_files/bui_part_save.h"

static const Command command{{.name = "Save All",
                              .menu = "File",
                              .help = "Saves every part that has changed.",
                              .obstacle = needs_work_part,
                              .run = [] { bui_Part_SaveAll(nullptr); }}};

static void start_reminder() {
    bui_PART_save_cb([](int, void*, MB_callback_info_t*) { bui_Part_SaveAll(nullptr); });
    bui_Part_set_up_save_reminder();
}
static const SessionStep step{
    {.name = "save reminder", .start = start_reminder, .stop = bui_Part_remove_save_reminder}};
