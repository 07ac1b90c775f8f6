// Script commands. The interpreter is their table: it calls one with its words, and reads no scripts.
#pragma once
#include <map>
#include <string>
#include <vector>

enum { TCL_OK = 0, TCL_ERROR = 1 };

struct Tcl_Interp {
    using Function = int (*)(void* client, const std::vector<std::string>& arguments);  // TCL_OK or TCL_ERROR
    struct Command {
        Function function;
        void* client;
    };
    std::map<std::string, Command> commands;
    std::string result;  // of the last command, or why it failed
};

namespace pvtbl_tcl {
void create_command(Tcl_Interp* interpreter, const std::string& name, Tcl_Interp::Function function, void* client);
int invoke(Tcl_Interp* interpreter, const std::string& name, const std::vector<std::string>& arguments);
}  // namespace pvtbl_tcl
