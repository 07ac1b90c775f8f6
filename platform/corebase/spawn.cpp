/*
 * Starts programs with posix_spawnp and collects their exit codes with waitpid. CFI_spawn builds
 * null-terminated arrays of pointers that borrow the caller's strings, then prepares the streams,
 * folder and session of the new process. The process number it hands back goes to CFI_spawn_wait
 * or CFI_spawn_poll, which differ in whether they block.
 */
#include "corebase/spawn.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <set>
#include <string_view>

#include "corebase/cfi.h"

int CFI_spawn(const std::vector<std::string>& arguments, const CFI_spawn_options_s& options, int* process) {
    if (arguments.empty()) return EINVAL;
    std::vector<char*> words;
    for (const std::string& argument : arguments) words.push_back(const_cast<char*>(argument.c_str()));
    words.push_back(nullptr);
    std::vector<char*> variables;
    std::set<std::string_view> names;  // of two with one name, programs differ in which they take
    const auto add = [&](std::string_view text) {
        // The first of a name wins, and the options are added before environ: a given "LANG=C"
        // keeps out an inherited "LANG=de".
        if (names.insert(text.substr(0, text.find('='))).second) variables.push_back(const_cast<char*>(text.data()));
    };
    for (const std::string& variable : options.environment) add(variable);
    for (char** variable = environ; *variable; ++variable) add(*variable);
    variables.push_back(nullptr);
    const std::string output = options.output.empty() ? "/dev/null" : CFI_ask_path(options.output).string();
    const std::string directory = options.directory.empty() ? "." : CFI_ask_path(options.directory).string();

    constexpr mode_t read_and_write = 0666;
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    // The actions run in the order they are added. Output must be open before it is duplicated for
    // errors, and the folder changes last, so a relative output path would still count from ours.
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, output.c_str(), O_WRONLY | O_CREAT | O_TRUNC,
                                     read_and_write);
    posix_spawn_file_actions_adddup2(&files, STDOUT_FILENO, STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawn_file_actions_addchdir_np(&files, directory.c_str());

    // In a session of its own, Ctrl-C at our terminal doesn't reach it; signals that we hold back do.
    sigset_t none;
    sigemptyset(&none);
    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    posix_spawnattr_setsigmask(&attributes, &none);
    posix_spawnattr_setflags(&attributes, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK);

    const int error = posix_spawnp(process, words[0], &files, &attributes, words.data(), variables.data());
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error;
}

static std::optional<int> ask_exit_code(int process, int options) {
    if (process <= 0) return -1;  // these would mean any process
    int status = 0, ended = 0;
    // A signal handled here can interrupt waitpid while the process goes on, so it is asked again.
    do ended = waitpid(process, &status, options);
    while (ended < 0 && errno == EINTR);
    // This happens only with WNOHANG, so CFI_spawn_wait, which passes 0, can dereference the
    // answer unchecked.
    if (ended == 0) return std::nullopt;
    return ended > 0 && WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}
int CFI_spawn_wait(int process) { return *ask_exit_code(process, 0); }
std::optional<int> CFI_spawn_poll(int process) { return ask_exit_code(process, WNOHANG); }
