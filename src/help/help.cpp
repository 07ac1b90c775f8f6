// The stack of contexts, and what is shown for the one on top.
#include "qdutilsint/help/help.h"

#include <cstdlib>
#include <stack>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/installation.h"
#include "corebase/rdebug.h"
#include "qdutilsint/help/help_display.h"
#include "src/help/help_internal.h"
#include "toolshelf/ap.h"
#include "toolshelf/listwin.h"
#include "widgetry/windows/frame.h"

using namespace QDS::Help;

// Keeps a stack of context names and, when asked, shows help for the one on top. Pushing, popping
// and clearing change the stack and trace the step, but display nothing.
// HELP_kq_display_current_context loads the configured maps, looks the top name up and hands the
// entry to the function for its method, which answers a status. HELP_display_current_context
// passes that status on to HELP_display_error, so callers of the kq form must deal with the number
// themselves.
bool QDS::Help::traced = false;
void HELP_set_context_debug_state(int on) { traced = on; }

// ---- The stack ----
static std::stack<std::string> contexts;

static const RDEBUG_token context_traces{"help_context", "Help", 1};
// The two outputs have separate switches, the traced flag and the context_traces token, so a step
// may be written twice, once or not at all.
static void trace_step(const std::string& for_trace, const std::string& for_debugging) {
    trace("%s\n", for_trace);
    if (context_traces.is_on()) ERROR_lprintf("%s\n", for_debugging.c_str());
}
static void trace_step(const std::string& step) { trace_step(step, step); }

int HELP_kq_push_context(const char* name) {
    // A null name is pushed as an empty string, so that the caller's later pop still has its own
    // element to remove.
    const std::string& pushed = contexts.emplace(name ? name : "");
    trace_step("HELP_push_context: push = " + pushed, "HELP_push_context: " + pushed);
    return 1;
}
int HELP_kq_pop_context() {
    if (contexts.empty()) {
        trace_step("HELP_pop_context: EMPTY STACK");
        return 0;
    }
    // The trace must come before the pop, which destroys the string that top() refers to.
    trace_step("HELP_pop_context: pop = " + contexts.top(), "HELP_pop_context:  " + contexts.top());
    contexts.pop();
    return 1;
}
int HELP_kq_clear_context() {
    trace_step("HELP_clear_context");
    contexts = {};
    return 1;
}
// The pointer leads into the string on the stack. It is good until that element is popped or the
// stack is cleared, so a caller who needs the name longer must copy it.
const char* HELP_kq_ask_current_context() { return contexts.empty() ? nullptr : contexts.top().c_str(); }

void HELP_push_context(const char* name) { HELP_kq_push_context(name); }
void HELP_pop_context() { HELP_kq_pop_context(); }
void HELP_push_primary_context(const char* name) {
    const QDS::UString kept = name;  // it may be the one on the stack
    HELP_kq_clear_context();
    HELP_kq_push_context(kept.c_str());
}

// ---- The methods ----
template <class... Arguments> static void trace_display(const std::string& format, const Arguments&... arguments) {
    trace(("HELP_kq_display_current_context: " + format).c_str(), arguments...);
}

static std::optional<std::string> expand(const std::string& value) {
    const auto expanded = ENV_expand_name(value);
    if (expanded) trace_display("Expanded tag %s\n", *expanded);
    return expanded;
}

// For "${DIR}/a.chm 42" the first blank ends the file part, and strtol starts at that blank, skips
// it and gives 42. Splitting comes before expanding, so blanks in the variable's value do no harm.
// A value without a blank has no number and is refused.
static int show_topic(const std::string& file_and_number) {
    const std::size_t blank = file_and_number.find(' ');
    if (blank == std::string::npos) return HELP_bad_map_id;
    const auto file = expand(file_and_number.substr(0, blank));
    return file ? display_topic(*file, std::strtol(&file_and_number[blank], nullptr, 10)) : HELP_no_variable;
}

// "a.map intro" gives the map "a.map" and the location "intro". A value without a blank is taken
// as a location, and the map stays empty.
static int show_in_viewer(const std::string& map_and_location) {
    std::string map, location = map_and_location;
    if (const std::size_t blank = location.find(' '); blank != std::string::npos) {
        map = location.substr(0, blank);
        location.erase(0, blank + 1);
    }
    // A map name that can't be expanded is passed on as written, where the other methods give up
    // with an error status.
    map = expand(map).value_or(map);
    return HELP_kq_disp_context(map.data(), location.data(), HELP_context_mode);
}

static int show_page(const std::string& value) {
    const auto address = expand(value);
    return address ? display_preferring_embedded_page(*address) : HELP_no_variable;
}

static int show_embedded_page(const std::string& value) {
    const auto address = expand(value);
    if (!address) return HELP_no_variable;
    const int status = HELP__display_inbrowser_tab(address->c_str());
    if (MT_macro_player().plays_test) MT_macro_player().pause = MT_pause_for_inspection;
    return status;
}

static int show_text(const std::string& value) {
    const auto file = expand(value);
    std::string text;
    // A missing variable and an unreadable file end in the same status. The trace shows the
    // expanded name if there is one, otherwise the value from the map.
    if (!file || CFI_read_file(*file, &text) != 0) {
        trace_display("TEXT FILE NOT FOUND: %s\n", file.value_or(value));
        return HELP_no_text_file;
    }
    // Lines ending in CR LF are left with the line feed alone. A file with nothing left after this
    // counts as shown, though no line is listed.
    std::erase(text, '\r');
    if (!text.empty()) listUIaddLine(text);
    return HELP_ok;
}

static int show(const Entry& entry) {
    trace_display("tag = %s\n", entry.value);
    trace_display("help_method = %d\n", entry.method);
    switch (entry.method) {
        case Method::html_help:
            return show_topic(entry.value);
        case Method::viewer:
            return show_in_viewer(entry.value);
        case Method::html:
            return show_page(entry.value);
        case Method::embedded_html:
            return show_embedded_page(entry.value);
        case Method::text:
            return show_text(entry.value);
        case Method::inline_text:
            trace_display("METHOD NOT IMPLEMENTED\n");
            break;
        case Method::unknown:
            trace_display("UNKNOWN HELP METHOD\n");
            break;
    }
    return HELP_unknown_method;
}

// ---- The context on top ----
static void load_configured_maps() {
    static bool loaded = false;
    // The mark is set before the loading starts, so the list is gone through once per process,
    // even if some map fails to load.
    if (std::exchange(loaded, true)) return;
    for (const std::string& map : SYS_ask_manifest_strings(R"(\Configuration\ContextSensitiveHelpTable\docmapName)"))
        HELP_load_map_file(map.c_str());
}

// With the application "CAM" and the context "DLOG", "CAM::DLOG" is tried before plain "DLOG". A
// context that is itself a web address is tried last, so a map can still say something else for
// it.
static std::optional<Entry> look_up(const std::string& context) {
    if (const std::string application = AP_ask_application_name(); !application.empty())
        if (const auto entry = find_entry(application + "::" + context)) return entry;
    if (const auto entry = find_entry(context)) return entry;
    if (begins_with_i(context, "http:") || begins_with_i(context, "https:")) return Entry{Method::html, context};
    return std::nullopt;
}

int HELP_kq_display_current_context() {
    load_configured_maps();
    // An empty stack is no error: the answer is HELP_ok, so no dialog appears.
    if (contexts.empty()) return HELP_ok;
    trace_display("context = %s\n", contexts.top());
    if (const auto entry = look_up(contexts.top())) return show(*entry);
    trace_display("CONTEXT NOT FOUND\n");
    return HELP_no_context;
}

void HELP_display_current_context() { HELP_display_error(HELP_kq_display_current_context()); }

void HELP_context_cb(int, void*, MB_callback_info_t*) {
    const MT_working working("Activating Online Help...");
    HELP_display_current_context();
}
