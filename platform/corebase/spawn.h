// Other programs. They get a list of arguments, never a line for a shell, so no text can become a command.
#pragma once
#include <optional>
#include <string>
#include <vector>

struct CFI_spawn_options_s {
    std::string directory{};                 // to work in; empty: ours
    std::string output{};                    // the file for all that it prints; empty: none
    std::vector<std::string> environment{};  // "NAME=value", for it alone and before ours
};

// The first argument is the program, looked for in PATH unless it names a folder. It reads nothing from our terminal,
// and goes on when the session ends. Answers 0 and its process, or the system's error number.
int CFI_spawn(const std::vector<std::string>& arguments, const CFI_spawn_options_s& options, int* process);

// Either of these must see a process end. They answer its exit code; -1 when a signal ended it, or it is not ours.
int CFI_spawn_wait(int process);
std::optional<int> CFI_spawn_poll(int process);  // nothing while it runs
