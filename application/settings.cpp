// Settings are read when they are first needed, so their loss shows in the middle of the session.
#include "application/start.h"
#include "corebase/reg.h"
#include "widgetry/evt.h"
#include "widgetry/mt.h"

static void tell_of_lost_settings() {
    if (const std::string message = REG_take_message(); !message.empty()) mtMessage("Settings", {message});
}

static const SessionStep step{{.name = "settings", .start = [] { EVT_add_event_cb(tell_of_lost_settings); }}};
