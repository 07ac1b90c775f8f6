// A sheet takes the user into the drafting application, which has toolbars and a selection filter of its own; they come
// and go with it, however it is entered and left.
#include "application/start.h"

#include <optional>

#include "qdutilsint/drafting/ui_drafting.h"
#include "toolshelf/ap.h"
#include "viewkit/dss_view.h"
#include "widgetry/selection/sel_global.h"
#include "widgetry/session/evt.h"
#include "widgetry/session/interlocks.h"

static bool in_drafting = false;  // at the last event: once the part is closed, the user is in no application

static void follow_sheet(bool shown) {
    static std::optional<smUI_state> menu_state;
    static int before = AP_modelling;
    if (shown == menu_state.has_value()) return;
    if (shown) {
        menu_state.emplace(smUI_on_drawing);
        before = AP_ask_application();
        AP_set_application(AP_drafting);
    } else {
        menu_state.reset();
        const int now = AP_ask_application();
        if (now == AP_drafting || (now == AP_no_part && in_drafting)) AP_set_application(before);
    }
}

static void offer_tools(bool now_in_drafting) {
    if (std::exchange(in_drafting, now_in_drafting) == now_in_drafting) return;
    display_drafting_toolbar(in_drafting);
    SEL_set_global_filter(in_drafting ? UI_DRAFT_global_selection_filter : nullptr);
}

static int watcher = 0;
static void start() {
    UI_DRAFT_create_tables_toolbar();
    watcher = EVT_add_event_cb([] {
        follow_sheet(DSS_LYT_is_drawing());
        offer_tools(AP_ask_application() == AP_drafting);
    });
}
static void stop() {
    EVT_remove_event_cb(watcher);
    follow_sheet(false);
    offer_tools(false);
}

static const SessionStep step{{.name = "drafting", .start = start, .stop = stop}};
