#include "widgetry/session/evt_timeout.h"

#include <algorithm>
#include <limits>
#include <map>

#include "corebase/clock.h"

namespace {
struct Timeout {
    double due;
    std::function<unsigned()> function;
};
auto& timeouts = *new std::map<int, Timeout>;

double after(unsigned milliseconds) { return CLOCK_ask_seconds() + milliseconds / 1000.0; }
}  // namespace

int EVT_add_timeout(unsigned milliseconds, std::function<unsigned()> function) {
    static int last_id = 0;
    timeouts[++last_id] = {after(milliseconds), std::move(function)};
    return last_id;
}
void EVT_remove_timeout(int id) { timeouts.erase(id); }

bool EVT_is_timeout_due() {
    const auto is_due = [now = CLOCK_ask_seconds()](const auto& entry) { return entry.second.due <= now; };
    return std::ranges::any_of(timeouts, is_due);
}

void EVT_run_timeouts() {
    for (const auto& [id, timeout] : std::map(timeouts)) {
        if (timeout.due > CLOCK_ask_seconds() || !timeouts.contains(id)) continue;
        timeouts[id].due = std::numeric_limits<double>::infinity();  // while it runs, and if it fails
        const unsigned next = timeout.function();
        if (next && timeouts.contains(id))
            timeouts[id].due = after(next);
        else
            timeouts.erase(id);
    }
}
