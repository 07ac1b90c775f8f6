#include "application/start.h"

#include "application/console.h"
#include "application/dbw/dependency_browser.h"
#include "application/dlog_comp/edit_parameters.h"
#include "application/measure/measure_distance.h"
#include "application/sample_part.h"
#include "corebase/reg.h"
#include "corebase/sys.h"
#include "modelstore/part.h"
#include "qdutilsint/dlog_comp/dlog_comp.h"
#include "qdutilsint/measure/dlog_measure.h"
#include "widgetry/evt.h"
#include "widgetry/mb.h"
#include "widgetry/mt.h"

static void add_button(const char* name, void (*press)()) {
    static int last_id = 60000;  // numbers below are the application's fixed ones
    MB_register({.id = ++last_id, .name = name, .label = name, .callback = [press](int, void*, MB_callback_info_t*) {
                     press();
                 }});
}

// Settings are read when they are first needed, so their loss shows in the middle of the session.
static void tell_of_lost_settings() {
    if (const std::string message = REG_take_message(); !message.empty()) mtMessage("Settings", {message});
}

Session::Session() {
    DLOG_register_ui_component();
    register_console_commands();
    register_browser_clients();
    register_measure_distance();
    add_button("Dependencies", toggle_dependencies);
    add_button("Details", toggle_details);
    add_button("Edit Parameters", edit_picked_feature);
    add_button("Measure Distance", [] { MEASURE_distance_create_ui(); });
    CONTEXT_set_root_part(create_sample_part());
    EVT_add_event_cb(tell_of_lost_settings);
}

Session::~Session() {
    close_browser();
    PART_close(CONTEXT_ask_root_part());
    SYS_run_termination_fns();
}
