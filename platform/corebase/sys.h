// The session as a whole: its folders, and what is to run when it ends.
#pragma once
#include <functional>
#include <string>

void SYS_register_termination_fn(std::function<void()> function);
void SYS_run_termination_fns();  // for the application's last moments: the latest first, each once

// Where the application is installed: QDII_BASE_DIR, or the folder "orvane" beside this library, which `cmake
// --install` makes, or the program's folder.
std::string SYS_ask_kit_directory();

namespace QDS::System {

// $XDG_CONFIG_HOME/orvane or ~/.config/orvane. Empty when there is none, and none could be created.
std::string GetOrvaneUserProfileFolder(bool create);
std::string GetOrvaneApplicationSubfolder(const std::string& name);  // a folder in it, created when needed

}  // namespace QDS::System
