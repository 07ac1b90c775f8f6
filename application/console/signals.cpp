#include "application/console/signals.h"

#include <fcntl.h>
#include <poll.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <csignal>

#include "corebase/abort.h"

namespace {

std::atomic<int> ending_signal = 0;
std::atomic<bool> was_stopped = false;
int bell[2] = {-1, -1};  // a pipe that wakes the waiting, whichever thread got the signal and whenever

void ring() {
    const int error = errno;
    [[maybe_unused]] const auto written = write(bell[1], "", 1);  // a full pipe is ringing already
    errno = error;
}
void on_end(int signal) {
    ending_signal = signal;
    ABORT_request();  // a long step needn't be finished
    ring();
}
void on_interrupt(int) {
    ABORT_request();
    ring();
}

void on_continue(int) {
    was_stopped = true;
    ring();
}

void handle(int signal, void (*handler)(int)) {
    struct sigaction action = {};
    if (sigaction(signal, nullptr, &action) || action.sa_handler == SIG_IGN) return;  // as nohup wants it
    action.sa_handler = handler;
    action.sa_flags = SA_RESTART;
    sigaction(signal, &action, nullptr);
}

}  // namespace

void catch_signals(bool interactive) {
    if (pipe2(bell, O_CLOEXEC | O_NONBLOCK)) return;
    for (const int signal : {SIGTERM, SIGHUP, SIGPIPE}) handle(signal, on_end);
    handle(SIGINT, interactive ? on_interrupt : on_end);
    if (interactive) handle(SIGCONT, on_continue);
}

int ask_ending_signal() { return ending_signal; }

Waited wait_for(int descriptor, const std::function<void()>& when_continued, int milliseconds) {
    while (!ending_signal) {
        if (was_stopped.exchange(false) && when_continued) when_continued();
        if (ABORT_ask_flag_status()) {
            ABORT_clear_abort();
            return Waited::interrupted;
        }
        pollfd watched[] = {{descriptor, POLLIN, 0}, {bell[0], POLLIN, 0}};
        const int count = poll(watched, 2, milliseconds);
        if (count == 0) return Waited::over;
        if (count < 0 && errno != EINTR) break;
        char ringing;
        if (read(bell[0], &ringing, 1) <= 0 && watched[0].revents) return Waited::readable;
    }
    return Waited::ended;
}
