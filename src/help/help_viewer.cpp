// The external viewer: one process for the session, which takes short commands over DDE. When it misbehaves it is
// killed, and the next request starts a fresh one. Every step is written to the session log.
#include <cstdlib>
#include <map>
#include <sstream>
#include <utility>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/error.h"
#include "corebase/machine.h"
#include "corebase/text.h"
#include "qdutilsint/help/help_display.h"
#include "widgetry/windows/dde.h"

using namespace std::chrono_literals;
using QDS::UString;

namespace {

enum Status {
    ok = 0,
    not_running = 3,
    read_failed = 5,
    start_failed = 7,
    error_reported = 21,
    map_failed = 22,
    no_program = 23,
    write_failed = 25,
    too_long = 27,
    dde_failed = 28
};

std::string describe(Status status) {
    static const std::map<Status, const char*> texts{{ok, ""},
                                                     {not_running, "WorldView is not running"},
                                                     {read_failed, "Error reading from WorldView"},
                                                     {start_failed, "Error creating process for WorldView"},
                                                     {error_reported, "Error reported by WorldView:"},
                                                     {map_failed, "Error loading WorldView map file"},
                                                     {no_program, "WorldView path is undefined"},
                                                     {write_failed, "Error writing to WorldView"},
                                                     {too_long, "WorldView message exceeds buffer; close some windows"},
                                                     {dde_failed, "Error initializing DDE"}};
    return UString::format("%d (%s)", status, texts.at(status)).to_locale();
}

template <class... Arguments> void trace(const char* format, const Arguments&... arguments) {
    ERROR_lprintf("%s", UString::format(format, arguments...).c_str());
}

constexpr std::size_t longest_map_path = 3072, longest_reply = 3072, longest_show_command = 1024;

bool contains(std::string_view text, std::string_view part) { return text.find(part) != text.npos; }

// The viewer's language has no escapes: a quote or a line end would end the text and begin a command.
bool can_be_quoted(std::string_view text) { return text.find_first_of("\"\r\n") == text.npos; }

std::optional<int> number_after(const std::string& reply, std::string_view field) {
    const std::size_t place = reply.find(field);
    int number = 0;
    if (place == reply.npos || !(std::istringstream(reply.substr(place + field.size())) >> number)) return std::nullopt;
    return number;
}

// A viewer of an earlier start may still announce its exit, which is no answer to the present command.
std::string without_exit_events(const std::string& text) {
    if (!contains(text, " exitwv")) return text;
    trace("checkResult: found exit event from previous session:\n%s\n", text);
    std::string rest;
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);)
        if (!contains(line, " exitwv")) rest += line + "\n";
    return rest;
}

std::string session_file_name(const char* suffix) {
    const char* directory = ENV_translate_variable("QDII_TMP_DIR");
    if (!directory) directory = ENV_translate_variable("TMP");
    const SYS_machine_s machine = SYS_ask_machine();
    return UString::format("%s\\%s%d%s", directory ? directory : CFI_ask_temporary_directory(), machine.user,
                           machine.process, suffix)
        .to_locale();
}

class Viewer {
public:
    Status open(const std::string& map, int mode);
    Status show(const std::string& location);

private:
    bool is_running();
    Status start(int mode);
    Status connect(const char* program);
    void open_log();
    Status open_map() { return command("open map pathname=\"" + m_map + "\"\n"); }
    Status switch_map(const std::string& map);

    Status command(const std::string& text);  // kills the viewer when it fails
    Status send(const std::string& text);
    Status write(const std::string& text);
    Status read(std::string* text, std::size_t most);
    Status wait_for_reply();
    Status judge(const std::string& reply);

    void hear(unsigned transaction);
    void hang_up();
    void kill();

    std::string m_map;  // the path of the one that is open
    long long m_process = 0;
    bool m_running = false, m_connected = false;
    int m_map_id = 0, m_window = 0;  // as the viewer numbers them
};

// ---- Opening ----
Status Viewer::open(const std::string& map, int mode) {
    if (m_map.empty()) trace("HELP_open_viewer: map = %s...\n", map);
    if (is_running()) {
        trace("HELP_open_viewer: WorldView already open\n");
        return switch_map(map);
    }
    trace("initWvw: re-initializing control block\n");
    m_process = m_window = 0;
    m_map = map;
    trace("HELP_open_viewer: opening viewer '%s'...\n", "worldview");
    const Status status = start(mode);
    if (status == ok)
        trace("HELP_open_viewer: WorldView opened\n");
    else
        trace("HELP_open_viewer failed: result = %s\n", describe(status));
    return status;
}

bool Viewer::is_running() {
    if (!m_running) {
        trace("isWorldViewRunning: process has not been started\n");
        return false;
    }
    write("\n");  // only a transaction brings word of a disconnection
    wait_for_reply();
    trace(m_connected ? "isWorldViewRunning: process still running\n"
                      : "isWorldViewRunning: worldview process completed\n");
    return m_connected;
}

Status Viewer::start(int mode) {
    trace("starting worldview process...\n");
    const char* program = ENV_translate_variable(mode == HELP_online_mode ? "QDII_QDHELP" : "QDII_CSHELP");
    if (!program) return no_program;
    trace("program path = %s\n", program);
    if (const Status status = connect(program)) return status;
    if (const Status status = wait_for_reply()) {
        trace("startWvw: waitOk failed with %s\n", describe(status));
        kill();
        return status;
    }
    command("advise event=\"exitwv\" enable=true");
    if (ENV_translate_variable("QDII_saveHelpLog")) open_log();
    trace("loadWvwMap: loading map: %s\n", m_map);
    return open_map() == ok ? ok : map_failed;
}

Status Viewer::connect(const char* program) {
    DDE_port& port = DDE_ask_port();
    m_process = port.StartProgram(program);
    if (!m_process) return start_failed;
    port.Wait(1000ms);
    if (!port.Initialize([this](unsigned transaction) { hear(transaction); })) {
        kill();
        return dde_failed;
    }
    m_running = true;
    m_connected = port.Connect("WorldView", "CLI");
    trace("in parent\n");
    trace("childpid = %d\n", m_process);
    return ok;
}

void Viewer::open_log() {
    const std::string file = session_file_name("_help.log");
    const CFI_character_checking any_name(false);
    if (!can_be_quoted(file) || CFI_ask_directory_exist(CFI_split_filespec(file).directory) != 0)
        return trace("Could not open help log file, %s\n", file);
    command("open log pathname=\"" + file + "\" " + (CFI_ask_file_exist(file) == 0 ? "append" : "") + "\n");
}

Status Viewer::switch_map(const std::string& map) {
    trace("checkMapfile curr= %s  new= %s\n", m_map, map);
    if (map == m_map) return ok;
    trace("CheckMapfile: closing map: %s\n", m_map);
    if (command("close map=" + std::to_string(m_map_id) + "\n") != ok) return map_failed;
    m_map = map;
    trace("CheckMapfile: loading map: %s\n", m_map);
    return open_map() == ok ? ok : map_failed;
}

Status Viewer::show(const std::string& location) {
    const std::string stars(38, '*');
    trace("%s\nHELP_show_view: Showing location: %s\n%s\n", stars, location, stars);
    m_window = 0;
    command("getprops windows zoom\n");  // its reply names the window, where there is one
    const std::string window = m_window ? " window=" + std::to_string(m_window) : "";
    const std::string text = UString::format("open map=%d%s locator=\"%s\"\n", m_map_id, window, location).to_locale();
    return text.size() > longest_show_command ? too_long : command(text);
}

// ---- Talking ----
Status Viewer::command(const std::string& text) {
    const Status status = send(text);
    if (status == error_reported) send("error\n");
    if (status != ok) kill();
    return status;
}

Status Viewer::send(const std::string& text) {
    trace("Sending: %s\n", text);
    Status status = write(text);
    if (status == ok) status = wait_for_reply();
    trace("sendIt: result = %s\n", describe(status));
    return status;
}

Status Viewer::write(const std::string& text) {
    if (!m_connected) return not_running;
    return DDE_ask_port().Execute(text, 10'000ms) ? ok : write_failed;
}

Status Viewer::read(std::string* text, std::size_t most) {
    if (!m_connected) return not_running;
    const auto data = DDE_ask_port().Request("Result", 5'000ms);
    if (data) *text = data->substr(0, most);
    trace("readWvw finished num bytes read = %d\n", text->size());
    return data ? ok : read_failed;
}

Status Viewer::wait_for_reply() {
    constexpr int most_reads = 10;
    std::string reply;
    Status status = ok;
    for (int reads = 0; reads < most_reads && status == ok; ++reads) {
        std::string piece;
        status = read(&piece, longest_reply - reply.size());
        trace("After readWvw result = %s, num bytes read = %d\n", describe(status), piece.size());
        piece = without_exit_events(piece);
        reply += piece;
        if (contains(piece, "OK")) break;
        if (reply.size() >= longest_reply) status = too_long;
    }
    if (status == ok) status = judge(reply);
    trace("waitOK: WorldView output = \n%s\n", reply);
    trace("waitOK: final result = %s\n", describe(status));
    return status;
}

Status Viewer::judge(const std::string& reply) {
    if (reply.starts_with(" OK") || reply.find_first_not_of(" \n") == reply.npos) {
        trace("checkResult: found only Ok, return, or empty string\n");
        return ok;
    }
    if (contains(reply, " error=10031")) {
        m_window = 0;
        trace("checkResult: ignoring error=10031\n");
        return ok;
    }
    if (contains(reply, " error=")) {
        trace("checkResult: %s\n", reply);
        return error_reported;
    }
    if (const auto window = number_after(reply, " window=")) trace("checkResult new window: %d\n", m_window = *window);
    if (const auto map = number_after(reply, " map=")) trace("checkResult map id: %d\n", m_map_id = *map);
    return ok;
}

// ---- Ending ----
void Viewer::hear(unsigned transaction) {
    ERROR_lprintf("DdeCallback: transaction type = 0x%x\n", transaction);
    if (transaction == DDE_disconnected) hang_up();
}

void Viewer::hang_up() {
    if (!m_running) return;
    trace("closeWvwIO: terminating DDE conversation ...\n");
    m_running = m_connected = false;
    DDE_ask_port().Uninitialize();
}

void Viewer::kill() {
    if (!m_process) return;
    trace("killWvw: killing worldview process...\n");
    trace("wvw->pid in killWvw = %d\n", m_process);
    hang_up();
    DDE_ask_port().Terminate(std::exchange(m_process, 0));
}

}  // namespace

int HELP_kq_disp_context(char* map, char* location, int mode) {
    static Viewer viewer;
    const char* path = map && *map ? map : ENV_translate_variable("QDII_QDHELP_MAP");
    if (!path) return HELP_no_viewer_map;
    if (!can_be_quoted(path) || UString(path).size() > longest_map_path) return HELP_no_viewer;
    if (!location || !can_be_quoted(location)) return HELP_no_location;
    if (viewer.open(path, mode) != ok) return HELP_no_viewer;
    return viewer.show(location) == ok ? HELP_ok : HELP_no_location;
}

void HELP__session_based_file_name(char* suffix, char* out) {
    constexpr std::size_t most_characters = 1156;
    STR_copy_nchars(out, session_file_name(suffix), HELP_file_name_size, most_characters);
}
