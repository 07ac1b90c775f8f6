/*
 * Keeps the journal of automation calls, and the pause count that decides whether a call is
 * written to it. JAM_record joins an operation's name and its ready-made argument texts into one
 * line, unless a pause is running. Failures go to the session log, and so does test output until
 * another printer is set.
 */
#include "scriptrec/jam.h"

#include <charconv>

#include "corebase/error.h"
#include "corebase/latest_lines.h"

static int pauses = 0;
int (*JAM_veto)(const std::string& operation) = nullptr;

std::vector<std::string>& JAM_ask_journal() {
    // Never deleted, so it can still be used while static objects are being destroyed.
    static auto& journal = *new std::vector<std::string>;
    return journal;
}
void JAM_pause_recording() { ++pauses; }
void JAM_unpause_recording() { --pauses; }
bool JAM_is_recording_paused() { return pauses != 0; }

void JAM_log_failure(int error, std::source_location place) {
    if (error) ERROR_lprintf("Automation call in %s failed: %s\n", place.function_name(), ERROR_decode(error).c_str());
}

std::string JAM_text(double value) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), value).ptr};
}

void JAM_record(const std::string& operation, const std::vector<std::string>& arguments) {
    if (JAM_is_recording_paused()) return;
    std::string line;
    // An empty text, such as that of a result pointer, leaves no gap: 7, an empty text and true
    // become "7, true".
    for (const std::string& argument : arguments)
        if (!argument.empty()) line += (line.empty() ? "" : ", ") + argument;
    JAM_ask_journal().push_back(operation + "(" + line + ")");
    QDS::keep_latest_lines(JAM_ask_journal());
}

// ---- Test printing ----
void (*JAM_test_printer)(const std::string& line) = [](const std::string& line) {
    ERROR_lprintf("%s\n", line.c_str());
};
// Levels start at 1, which has no indent; level 3 gets 2 * (3 - 1) = 4 spaces.
static void print(int level, const std::string& line) { JAM_test_printer(std::string(2 * (level - 1), ' ') + line); }

void JAM_test_print_struct_start(const char* name, int level) { print(level, std::string(name) + " {"); }
void JAM_test_print_param_string(const char* value, const char* name, int level) {
    print(level, std::string(name) + ": " + value);
}
void JAM_test_print_struct_end(const char*, int level) { print(level, "}"); }
