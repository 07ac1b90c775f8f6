#include "scriptrec/jam.h"

#include <charconv>
#include <map>
#include <utility>

static int pauses = 0;
static std::map<std::string, int>& failures() {
    static auto& failures = *new std::map<std::string, int>;
    return failures;
}

std::vector<std::string>& JAM_ask_journal() {
    static auto& journal = *new std::vector<std::string>;
    return journal;
}
void JAM_pause_recording() { ++pauses; }
void JAM_unpause_recording() { --pauses; }

void JAM_fail_next(const std::string& operation, int code) { failures()[operation] = code; }
int JAM_take_failure(const std::string& operation) {
    const auto node = failures().extract(operation);
    return node ? node.mapped() : 0;
}

std::string JAM_text(double value) {
    char text[32];
    return {text, std::to_chars(text, std::end(text), value).ptr};
}

JAM_recording::JAM_recording(const std::string& operation, const std::vector<std::string>& arguments) {
    if (pauses == 0) {
        std::string line;
        for (const std::string& argument : arguments)
            if (!argument.empty()) line += (line.empty() ? "" : ", ") + argument;
        JAM_ask_journal().push_back(operation + "(" + line + ")");
    }
    JAM_pause_recording();
}

// ---- Test printing ----
static std::string printed;
static void print(int level, const std::string& line) { printed += std::string(2 * (level - 1), ' ') + line + "\n"; }

void JAM_test_print_struct_start(const char* name, int level) { print(level, std::string(name) + " {"); }
void JAM_test_print_param_string(const char* value, const char* name, int level) {
    print(level, std::string(name) + ": " + value);
}
void JAM_test_print_struct_end(const char*, int level) { print(level, "}"); }
std::string JAM_take_test_print() { return std::exchange(printed, {}); }
