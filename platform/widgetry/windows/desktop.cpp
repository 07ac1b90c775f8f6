#include "widgetry/windows/desktop.h"

#include <cerrno>
#include <chrono>
#include <thread>
#include <vector>

#include "corebase/cfi.h"
#include "corebase/env.h"
#include "corebase/spawn.h"
#include "widgetry/session/answer.h"

using namespace std::chrono_literals;

static bool has_desktop() {
    const auto is_set = [](const char* variable) {
        const char* value = ENV_translate_variable(variable);
        return value && *value;
    };
    return is_set("DISPLAY") || is_set("WAYLAND_DISPLAY");
}

// An opener that fails does so at once. One that succeeds may last as long as the program it has started.
static bool has_failed(int opener) {
    static std::vector<int> lasting;
    std::erase_if(lasting, [](int process) { return CFI_spawn_poll(process).has_value(); });
    for (const auto end = std::chrono::steady_clock::now() + 500ms; std::chrono::steady_clock::now() < end;) {
        if (const auto code = CFI_spawn_poll(opener)) return *code != 0;
        std::this_thread::sleep_for(10ms);
    }
    lasting.push_back(opener);
    return false;
}

int DESKTOP_port::Open(const std::string& target, const std::string& address) {
    if (target.starts_with('-')) return DESKTOP_file_not_found;  // the opener would take it for an option
    int opener = 0;
    const int error = has_desktop() ? CFI_spawn({"xdg-open", target}, {}, &opener) : ENOENT;
    if (error == ENOENT) {
        UI_print("There is no desktop to open this: " + address);
        return DESKTOP_opened;
    }
    return error || has_failed(opener) ? DESKTOP_no_association : DESKTOP_opened;
}

void DESKTOP_port::Explore(const std::string& folder) {
    if (CFI_ask_directory_exist(folder) != 0) return;  // the opener would start whatever else it is
    const std::string path = std::filesystem::absolute(CFI_ask_path(folder));
    Open(path, path);
}

int DESKTOP_port::Download(const std::string& address, const std::string& file) {
    int process = 0;  // at most 20 seconds of 5 MB each, whatever the server says
    const int error = CFI_spawn(
        {"curl", "--silent", "--fail", "--globoff", "--location", "--proto", "=http,https", "--connect-timeout", "5",
         "--max-time", "20", "--limit-rate", "5M", "--output", CFI_ask_path(file), "--url", address},
        {}, &process);
    return error ? error : CFI_spawn_wait(process);
}

static DESKTOP_port* other_port = nullptr;

DESKTOP_port& DESKTOP_ask_port() {
    static DESKTOP_port own;
    return other_port ? *other_port : own;
}
void DESKTOP_set_port(DESKTOP_port* port) { other_port = port; }
