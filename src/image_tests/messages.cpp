/*
 * Sends messages to the standard output, to a buffer in memory or to a log file. GAT_imx_init
 * picks one from the environment; until then, and when the log can't be opened, the buffer takes
 * them. The choice, the log and the buffer live in one shared Output, while warn goes round it and
 * so works even during a switch.
 */
#include "src/image_tests/messages.h"

#include <algorithm>
#include <array>
#include <fstream>
#include <iostream>
#include <string>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "qdutilsint/image_tests/gat_imx.h"

namespace QDS::image_tests {

namespace {
class CircularBuffer {  // for whoever looks with a debugger
public:
    // Starts over at the front once more than 7168 characters are in use, so there is room for at
    // least 1024; what is longer gets cut. At 7000, a message of 2000 characters keeps 1192 and
    // fills the buffer, and the next one starts at 0.
    void write(std::string_view message) {
        constexpr std::size_t latest_start = 7168;
        if (m_end > latest_start) {
            m_end = 0;
            warn("Reseting GAT buffer \n");
        }
        message = message.substr(0, m_text.size() - m_end);
        std::ranges::copy(message, m_text.begin() + static_cast<std::ptrdiff_t>(m_end));
        m_end += message.size();
    }

private:
    std::array<char, 8192> m_text{};
    std::size_t m_end = 0;
};

enum class Mode { standard_output, buffer, log_file };
struct Output {
    Mode mode = Mode::buffer;
    std::ofstream log{};
    CircularBuffer buffer{};
};
}  // namespace

// Made on first use and never destroyed, so messages can still come while the program shuts down.
// No destructor will flush the log, which is why say does so after each message.
static Output& output() {
    static auto& output = *new Output;
    return output;
}

void warn(std::string_view message) { std::cout << "WARNING(gat_imx):" << message; }
void say(std::string_view message) {
    if (output().mode == Mode::standard_output)
        std::cout << message;
    else if (output().mode == Mode::log_file)
        output().log << message << std::flush;
    else
        output().buffer.write(message);
}

static std::string ask_log_name() {
    for (const char* variable : {"GAT_LOGFILE", "GDAT_LOGFILE"})
        if (const char* name = ENV_translate_variable(variable)) return name;
    return "gdatimage.log";
}

static void select(Mode mode) {
    // A fresh stream closes the previous log and carries no error state over into the next open.
    output().log = {};
    output().mode = mode;
    if (mode != Mode::log_file) return;
    const std::string name = ask_log_name();
    output().log.open(CFI_ask_path(name), std::ios::app);
    if (output().log) return;
    warn("gdatimage can't open logfile '" + name + "'\n");
    warn("Bad logfile set output to circular buffer\n");
    output().mode = Mode::buffer;
}

}  // namespace QDS::image_tests

int GAT_imx_init() {
    using namespace QDS::image_tests;
    constexpr std::pair<std::string_view, Mode> modes[] = {
        {"STDOUT", Mode::standard_output}, {"BUFFER", Mode::buffer}, {"LOGFILE", Mode::log_file}};
    const char* wanted = ENV_translate_variable("GAT_OUTPUT");
    // An unset variable means BUFFER. A name that isn't in the table, including one in lower case,
    // selects nothing and leaves the output as it was.
    for (const auto& [name, mode] : modes)
        if (name == (wanted ? wanted : "BUFFER")) select(mode);
    return 0;
}
