#include "rehearsal.h"

#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <cstdlib>
#include <fstream>

namespace QDS::Zelt {

static void limit_resources(unsigned seconds, std::size_t memory) {
    rlim_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    const rlim_t most = pages * sysconf(_SC_PAGESIZE) + memory;
    const rlimit time_limit{seconds, seconds}, memory_limit{most, most}, no_dump{0, 0};
    setrlimit(RLIMIT_CPU, &time_limit);
    setrlimit(RLIMIT_CORE, &no_dump);
    if (pages) setrlimit(RLIMIT_AS, &memory_limit);
    constexpr unsigned patience = 20;  // on a busy machine; and a lock that another thread held uses no processor time
    alarm(patience * seconds);
}

bool goes_well(const std::function<bool()>& work, unsigned seconds, std::size_t memory) {
    const pid_t child = fork();
    if (child == 0) {
        close(STDOUT_FILENO);
        close(STDERR_FILENO);
        for (const int crash : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT, SIGALRM}) std::signal(crash, SIG_DFL);
        limit_resources(seconds, memory);
        try {
            _exit(work() ? EXIT_SUCCESS : EXIT_FAILURE);
        } catch (...) { _exit(EXIT_FAILURE); }
    }
    int status = 0;
    while (child > 0 && waitpid(child, &status, 0) < 0 && errno == EINTR) {}
    return status == 0;
}

}  // namespace QDS::Zelt
