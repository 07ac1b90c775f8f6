#include "widgetry/evt.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "corebase/om.h"
#include "widgetry/mt.h"

namespace {
struct Entry {
    int id;
    std::function<void()> run;
};
}  // namespace
static auto& workprocs = *new std::vector<Entry>;
static auto& callbacks = *new std::vector<Entry>;

static int add(std::vector<Entry>& list, std::function<void()> run) {
    static int last_id = 0;
    list.push_back({++last_id, std::move(run)});
    return last_id;
}
static void remove(std::vector<Entry>& list, int id) {
    std::erase_if(list, [&](const Entry& entry) { return entry.id == id; });
}

static int current_context = 1;
int EVT_loop_ask_current_context() { return current_context; }
void EVT_loop_set_current_context(int context) { current_context = context; }

int EVT_add_workproc(EVT_workproc_t procedure) { return add(workprocs, std::move(procedure)); }
void EVT_remove_workproc(int id) { remove(workprocs, id); }
int EVT_add_event_cb(std::function<void()> callback) { return add(callbacks, std::move(callback)); }
void EVT_remove_event_cb(int id) { remove(callbacks, id); }

void EVT_finish_event() {
    const auto copy = callbacks;  // callbacks may remove themselves, or each other
    for (const Entry& entry : copy)
        if (std::ranges::count(callbacks, entry.id, &Entry::id)) entry.run();
    while (!workprocs.empty()) {
        const Entry entry = std::move(workprocs.front());
        workprocs.erase(workprocs.begin());
        entry.run();
    }
}

void UI_APP_event_loop() {
    static bool running = false;
    const bool outermost = !std::exchange(running, true);
    for (bool there = true; there;) {
        try {
            there = UI_user && UI_user->step();
        } catch (const std::exception& error) { mtErrorDialog("Error", {error.what()}); }
        if (outermost) OM_sweep();  // no command is running, so nobody still holds what the store frees
    }
    running = !outermost;
}
