// A command of the menu bar is one file in the folder of its area, which ends like this:
//
//   const Command command{{.name = "IGES", .menu = "File > Import", .help = "Reads curves and faces from a file.",
//                          .obstacle = needs_work_part, .run = import_iges}};
#pragma once
#include <functional>
#include <string>

struct Command_s {
    std::string name;  // as the menu shows it
    std::string menu;  // "File", "Edit", "View", "Insert", "Analysis", "Tools"; or "File > Import"
    std::string help;  // one line
    std::function<std::string()> obstacle{};  // why it can't begin now and what to do, in a sentence; empty when it can
    std::function<void()> run;
    int id = 0;            // the button's fixed number, where libraries ask for it by number
    std::string button{};  // its inner name, where they ask for it by name
};
struct Command {
    explicit Command(Command_s command);
};

std::string needs_work_part();  // the commonest obstacle
