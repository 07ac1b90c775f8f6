// The user is in the drafting application for as long as a sheet is shown.
#include "application/start.h"

#include <optional>

#include "qdutilsint/drafting/ui_drafting.h"
#include "viewkit/dss_view.h"
#include "widgetry/evt.h"
#include "widgetry/interlocks.h"
#include "widgetry/sel_global.h"

static void enter_drafting(bool on) {
    static std::optional<smUI_state> menu_state;
    if (on == menu_state.has_value()) return;
    if (on)
        menu_state.emplace(smUI_on_drawing);
    else
        menu_state.reset();
    display_drafting_toolbar(on);
    SEL_set_global_filter(on ? UI_DRAFT_global_selection_filter : nullptr);
}

static int watcher = 0;
static void start() {
    UI_DRAFT_create_tables_toolbar();
    watcher = EVT_add_event_cb([] { enter_drafting(DSS_LYT_is_drawing()); });
}
static void stop() {
    EVT_remove_event_cb(watcher);
    enter_drafting(false);
}

static const SessionStep step{{.name = "drafting", .start = start, .stop = stop}};
