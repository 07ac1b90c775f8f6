// The commands that tell of the session and the machine.
#include "application/command.h"
#include "qdutilsint/help/help_menu.h"
#include "toolshelf/listwin.h"

static void list_session() {
    // Made before the first output and kept to the end, so that the whole listing is written while
    // the device exists.
    const BASE_LISTWIN_device device;
    HELP_version_compressed();
    // Sets the version apart from the parts.
    base_ListWin_OutputSep(LISTWIN_empty_line);
    HELP_print_disp_and_work_parts();
    HELP_print_load_options();
}

// The lambda is there to fit a function with three arguments to a command that runs without any.
static const Command information{{.name = "System Information",
                                  .menu = "Help",
                                  .help = "Reports the version, the machine and its memory.",
                                  .run = [] { HELP_about_qd(0, nullptr, nullptr); }}};
static const Command listing{{.name = "Session Listing",
                              .menu = "Help",
                              .help = "Lists the version, the displayed and the work part, and the load options.",
                              .run = list_session}};
// Opens the panel and returns; nothing here holds on to it.
static const Command monitor{
    {.name = "Memory Monitor", .menu = "Help", .help = "Opens a panel that follows the memory in use.", .run = [] {
         QDS::Gateway::CreateMemoryMonitor(0, nullptr, nullptr);
     }}};
