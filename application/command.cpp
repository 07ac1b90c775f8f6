#include "application/command.h"

#include "modelstore/part.h"
#include "widgetry/menus/mb.h"

Command::Command(Command_s command) {
    static int last_id = 60000;  // numbers below are the application's fixed ones
    MB_register({.id = command.id ? command.id : ++last_id,
                 .name = command.button.empty() ? command.name : command.button,
                 .label = command.name,
                 .callback = [run = command.run](int, void*, MB_callback_info_t*) { run(); },
                 .menu = command.menu,
                 .help = command.help,
                 .obstacle = command.obstacle});
}

std::string needs_work_part() { return CONTEXT_ask_work_part() ? "" : "Open a part first."; }
