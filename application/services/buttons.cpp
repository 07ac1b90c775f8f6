// The buttons whose callbacks the library exports by name.
#include "application/command.h"
#include "widgetry/menus/mb_callbacks.h"

// The name is looked up when the command runs, not when this static is built, so the callback
// needn't be registered by then. Just the pointer is kept, so pass a literal.
static std::function<void()> callback(const char* name) {
    return [name] { MB_find_callback(name)(0, nullptr, nullptr); };
}

// Neither command here has an obstacle, so both can be run without a part.
static const Command graphics{{.name = "Graphics Driver",
                               .menu = "Help",
                               .help = "Lists what the graphics are drawn with.",
                               .run = callback("bcb_Info_Other_Graphics_Drvr")}};
static const Command gadgets{{.name = "Gadgets",
                              .menu = "Tools",
                              .help = "Switches the installed gadgets on and off.",
                              .run = callback("bcb_Prefs_Gadgets")}};
