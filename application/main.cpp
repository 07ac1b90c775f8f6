#include <cstring>
#include <fstream>
#include <iostream>

#include "application/start.h"
#include "widgetry/evt.h"
#include "widgetry/user.h"

static int run(std::istream& commands, bool recorded) {
    UI_console console(commands, recorded);
    UI_user = &console;
    {
        const Session session;
        if (!recorded) std::cout << "Orvane. \"help\" lists what you can do, \"objects\" what the part holds.\n";
        UI_APP_event_loop();
    }
    UI_user = nullptr;
    return console.failed();
}

int main(int count, char** arguments) {
    if (count == 1) return run(std::cin, false);
    if (count != 3 || std::strcmp(arguments[1], "--script")) {
        std::cerr << "Usage: ./orvane [--script FILE]\n";
        return 2;
    }
    std::ifstream script(arguments[2]);
    if (!script || (script.peek(), script.bad())) {  // a folder opens, but can't be read
        std::cerr << "Can't read " << arguments[2] << "\n";
        return 2;
    }
    return run(script, true);
}
