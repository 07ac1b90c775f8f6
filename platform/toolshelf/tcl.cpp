/*
 * Registers commands by name and calls them with their client pointer and words.
 */
#include "toolshelf/tcl.h"

namespace pvtbl_tcl {

void create_command(Tcl_Interp* interpreter, const std::string& name, Tcl_Interp::Function function, void* client) {
    // A second command of the same name replaces the first.
    interpreter->commands[name] = {function, client};
}

int invoke(Tcl_Interp* interpreter, const std::string& name, const std::vector<std::string>& arguments) {
    const auto found = interpreter->commands.find(name);
    if (found == interpreter->commands.end()) {
        interpreter->result = "invalid command name \"" + name + "\"";
        return TCL_ERROR;
    }
    // Cleared before the call, so that text from an earlier command cannot pass for this one's.
    interpreter->result.clear();
    return found->second.function(found->second.client, arguments);
}

}  // namespace pvtbl_tcl
