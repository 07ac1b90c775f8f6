#include "widgetry/session/evt.h"

#include <map>
#include <utility>

#include "corebase/error.h"
#include "corebase/listeners.h"
#include "corebase/om.h"
#include "corebase/scope.h"
#include "undoledger/undo_storage.h"
#include "widgetry/dialogs/message.h"
#include "widgetry/dialogs/mt_input.h"
#include "widgetry/dialogs/mt_internal.h"
#include "widgetry/session/answer.h"
#include "widgetry/session/evt_timeout.h"
#include "widgetry/windows/frame.h"

static auto& workprocs = *new std::map<int, EVT_workproc_t>;  // by id, which is the order of their coming
static auto& callbacks = *new QDS::Listeners<std::function<void()>>;

static int current_context = EVT_usual_context;
int EVT_loop_ask_current_context() { return current_context; }
void EVT_loop_set_current_context(int context) { current_context = context; }

static bool blocked = false;
bool EVT_loop_is_blocked() { return blocked; }
void EVT_loop_set_blocked(bool on) { blocked = on; }

static bool workprocs_enabled = true;
bool EVT_enable_workprocs(bool on) { return std::exchange(workprocs_enabled, on); }

int EVT_add_workproc(EVT_workproc_t procedure) {
    static int last_id = 0;
    workprocs.emplace(++last_id, std::move(procedure));
    return last_id;
}
void EVT_remove_workproc(int id) { workprocs.erase(id); }
int EVT_add_event_cb(std::function<void()> callback) { return callbacks.add(std::move(callback)); }
void EVT_remove_event_cb(int id) { callbacks.remove(id); }

void EVT_finish_event() {
    const struct Idle {  // whatever the event has started is over, even if a callback fails
        ~Idle() { MT_set_working_indicator(false); }
    } idle;
    EVT_run_timeouts();
    callbacks.tell();
    while (workprocs_enabled && !workprocs.empty()) workprocs.extract(workprocs.begin()).mapped()();
    MT__apply_rules();
}

std::string EVT_explain_exception() try { throw; } catch (const UI_refused& refused) {
    return refused.what();
} catch (...) {
    try {
        ERROR_rethrow_severe("evt");
    } catch (const QDS::Error::Severe& error) { return error.what(); }
}

bool& EVT_speaks_for_itself() {
    static bool speaks = false;
    return speaks;
}

void UI_APP_event_loop() {
    static bool running = false;
    const bool outermost = !std::exchange(running, true);
    for (bool there = true; there;) {
        try {
            there = UI_user && UI_user->step();
        } catch (...) {
            const QDS::Meanwhile aside(EVT_speaks_for_itself(), true);
            mtErrorDialog("Error", {EVT_explain_exception()});
        }
        if (!outermost) continue;
        UNDO_free_excess();
        OM_sweep();  // no command is running, so nobody still holds what the store frees
    }
    running = !outermost;
}
