// The command that moves the work coordinate system by its handles.
#include "application/command.h"
#include "application/start.h"
#include "numerix/wcs.h"
#include "qdutilsint/wcs/ui_wcsdyn.h"
#include "scriptrec/wcs.h"
#include "undoledger/undo.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"

// Afterwards all its steps are one, or belong to that of the dialog that it began in.
static void run() {
    const WCS_s before = wcs;
    const bool is_in_dialog = EVT_loop_ask_modal_level() > 0;
    const int mark = UNDO_QD_set_mark(is_in_dialog ? UNDO_hidden : UNDO_visible, "WCS Dynamics");
    MB_main_set_toggle_state(UI_WCSDYN_button, true);
    smUIenterState(MB_ask_main_menubar(), UI_WCSDYN_state);
    UI_WCSDYN_create_dialog();
    const bool is_moved = wcs.origin != before.origin || wcs.axes != before.axes;
    if (!is_moved || is_in_dialog) UNDO_QD_delete_mark(mark);
    if (!is_moved) return;
    UI_print("The work coordinate system is now at " + UI_write_point(wcs.origin) + '.');  // also after Cancel
    JAM_log_failure(
        OrvaneOpen::Wcs.SetOriginAndAxes.journalled(wcs.origin, wcs.axes.x, wcs.axes.y, wcs.axes.z));  // as it is now
}

static const Command command{{.name = "WCS Dynamics",
                              .menu = "Edit",
                              .help = "Moves and turns the work coordinate system by its handles.",
                              .obstacle = needs_work_part,
                              .run = run,
                              .id = UI_WCSDYN_button}};
static const SessionStep step{{.name = "WCS dynamics", .start = UI_WCSDYN_init_module}};
