// Settings are read when they are first needed, so their loss shows in the middle of the session.
#include <iostream>

#include "application/start.h"
#include "corebase/reg.h"
#include "corebase/sys.h"
#include "widgetry/dialogs/mt.h"
#include "widgetry/session/evt.h"

static void tell_of_lost_settings() {
    if (const std::string message = REG_take_message(); !message.empty()) mtMessage("Settings", {message});
}

// Some are saved as the session ends, when nobody is there to close a dialog.
static void tell_at_the_end() {
    if (const std::string message = REG_take_message(); !message.empty()) std::cerr << message << "\n";
}

static void start() {
    EVT_add_event_cb(tell_of_lost_settings);
    SYS_register_termination_fn(tell_at_the_end);
}
static const SessionStep step{{.name = "settings", .start = start}};
