#include "application/start.h"

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>
#include <iostream>

#include "application/console/console.h"
#include "application/console/signals.h"
#include "application/options.h"
#include "corebase/error.h"
#include "widgetry/session/evt.h"

namespace {

std::unique_ptr<Input> script;
bool wants_help = false;

void open_script(const std::string& file) {
    std::error_code error;
    const int descriptor = std::filesystem::is_directory(file, error) ? -1 : open(file.c_str(), O_RDONLY | O_CLOEXEC);
    if (descriptor < 0) throw UI_refused("Can't read " + file);
    script = open_stream(descriptor);
}

const Option script_option{{.name = "--script",
                            .value = "FILE",
                            .help = "Takes the commands from a file, and fails at the first that fails.",
                            .take = open_script}};
const Option help_option{{.name = "--help", .help = "Prints this.", .take = [](auto&) { wants_help = true; }}};

int run() {
    constexpr int killed = 128;  // and the signal's number, as shells tell it
    const bool is_script = script != nullptr;
    const bool interactive = !is_script && isatty(STDIN_FILENO);  // also where the output goes on to a file
    catch_signals(interactive);
    Console console(is_script                              ? std::move(script)
                    : interactive && isatty(STDOUT_FILENO) ? open_terminal()
                                                           : open_stream(STDIN_FILENO),
                    is_script);
    if (interactive)
        UI_print(R"(Orvane. "help" tells what you can say, "menu" lists the commands, "objects" the part.)");
    {
        const Session session(interactive);
        ERROR_contain(EVT_finish_event);  // what waits for the end of the start
        UI_APP_event_loop();
    }
    if (ask_ending_signal()) return killed + ask_ending_signal();
    if (std::cout.flush()) return console.failed();
    std::cerr << "The output could not be written.\n";
    return 1;
}

}  // namespace

int run_application(int count, char** arguments) {
    constexpr int wrong_arguments = 2;
    try {
        take_options({arguments + 1, arguments + count});
        if (!wants_help) return run();
        std::cout << describe_options();
        return 0;
    } catch (const UI_refused& refused) {
        std::cerr << refused.what() << "\n";
        return wrong_arguments;
    }
}
