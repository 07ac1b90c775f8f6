/*
 * Keeps the steps that static objects in other files register, and runs them as a session begins
 * and ends. Starts go by phase and then name, while stops and the question whether to quit go in
 * reverse. A step that throws while starting is reported and the next one still runs.
 */
#include "application/start.h"

#include <map>
#include <ranges>

#include "corebase/callback.h"
#include "corebase/error.h"
#include "corebase/quote.h"
#include "corebase/sys.h"
#include "userwords/user.h"
#include "widgetry/session/evt.h"

static auto& steps() {
    // Made on first use, since other files' statics register in no fixed order, and not destroyed,
    // so that it is there until the very end.
    static auto& steps = *new std::multimap<std::pair<Phase, std::string>, SessionStep_s>;
    return steps;
}
SessionStep::SessionStep(SessionStep_s step) { steps().insert({{step.phase, step.name}, step}); }

static bool at_terminal = false;
bool Session::is_interactive() { return at_terminal; }

// Whoever can't have all of the program still needs the rest: to save another part, or to see what is wrong.
static void start(const SessionStep_s& step) try {
    if (step.start) step.start();
} catch (...) { UI_print("Started without " + STR_quote(step.name) + ": " + EVT_explain_exception()); }

Session::Session(bool interactive) {
    // Set before the steps start, so that they can ask it.
    at_terminal = interactive;
    for (const auto& [place, step] : steps()) start(step);
}

bool Session::may_quit() {
    // The first refusal ends the asking, so steps that started earlier aren't asked.
    for (const auto& [place, step] : steps() | std::views::reverse)
        if (step.may_quit && !step.may_quit()) return false;
    return true;
}

Session::~Session() {
    // Listeners are called while the steps are still up. Errors are contained here and for each
    // stop, so that the later ones and the termination functions still get their turn.
    ERROR_contain([] { CALLBACK_call_list(CALLBACK_add_reason("QDII: bui session store before exit"), nullptr); });
    for (const auto& [place, step] : steps() | std::views::reverse)
        if (step.stop) ERROR_contain(step.stop);
    SYS_run_termination_fns();
}
