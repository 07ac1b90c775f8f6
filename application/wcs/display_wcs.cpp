// The command that shows and hides the work coordinate system.
#include "application/command.h"
#include "userwords/user.h"
#include "viewkit/wcs_display.h"

static void switch_display() {
    base_WCS_Display(!WCS_ask_wcs_display());
    UI_print(WCS_ask_wcs_display() ? "The work coordinate system is shown." : "The work coordinate system is hidden.");
}

static const Command command{{.name = "Display WCS",
                              .menu = "View",
                              .help = "Shows the work coordinate system in pictures, or hides it.",
                              .run = switch_display}};
