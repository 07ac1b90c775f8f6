// The command that lists the palettes, which their popup menus call "Customize...".
#include "application/command.h"
#include "application/start.h"
#include "qdutilsint/palettes/customize_button.h"
#include "widgetry/menus/mb.h"
#include "widgetry/menus/mb_callbacks.h"

// The command declares the button by this name and the start step looks it up by the same one, so
// both mean one button.
constexpr char button[] = "QD_PALETTES";
static const Command command{{.name = "Palettes",
                              .menu = "Tools",
                              .help = "Lists the palettes: opens, closes, moves and changes them.",
                              .run = [] { MB_find_callback("bcb_Prefs_Palettes")(0, nullptr, nullptr); },
                              .button = button}};
// The button's id is looked up when the session starts and not during static initialization. The
// palettes get it so that their "Customize..." entry can refer to this command's button.
static const SessionStep step{{.name = "palettes' button", .start = [] {
                                   PAL__set_customize_dialog_mb_button_id(MB_ask_button_id_by_name(button));
                               }}};
