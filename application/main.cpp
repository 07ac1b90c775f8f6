#include <fstream>
#include <iostream>

#include "application/console/console.h"
#include "application/options.h"
#include "application/start.h"
#include "widgetry/evt.h"

namespace {

std::ifstream script;
bool wants_help = false;

void open_script(const std::string& file) {
    script.open(file);
    script.peek();  // a folder opens, but can't be read
    if (!script.is_open() || script.bad()) throw UI_refused("Can't read " + file);
}

const Option script_option{{.name = "--script",
                            .value = "FILE",
                            .help = "Takes the commands from a file, and fails at the first that fails.",
                            .take = open_script}};
const Option help_option{{.name = "--help", .help = "Prints this.", .take = [](auto&) { wants_help = true; }}};

int run(std::istream& commands, bool recorded) {
    Console console(commands, recorded);
    UI_user = &console;
    {
        const Session session;
        if (!recorded) std::cout << "Orvane. \"help\" lists what you can do, \"objects\" what the part holds.\n";
        UI_APP_event_loop();
    }
    UI_user = nullptr;
    return console.failed();
}

}  // namespace

int main(int count, char** arguments) {
    constexpr int wrong_arguments = 2;
    try {
        take_options({arguments + 1, arguments + count});
        if (!wants_help) return script.is_open() ? run(script, true) : run(std::cin, false);
        std::cout << describe_options();
        return 0;
    } catch (const UI_refused& refused) {
        std::cerr << refused.what() << "\n";
        return wrong_arguments;
    }
}
