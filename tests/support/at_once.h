// Two sessions that do the same at the same moment, or one while the other holds a file.
#pragma once
#include <sys/wait.h>
#include <unistd.h>

#include <functional>
#include <set>

#include "corebase/cfi.h"

// What the work answers in each, from 0 to 255.
inline std::multiset<int> run_at_once(const std::function<int(int session)>& work) {
    std::set<pid_t> sessions;
    int gate[2] = {};
    if (pipe(gate) != 0) return {};
    for (const int session : {1, 2}) {
        const pid_t child = fork();
        if (child == 0) {
            char nothing = 0;
            close(gate[1]);
            (void)!read(gate[0], &nothing, 1);  // until it is closed
            _exit(work(session));
        }
        sessions.insert(child);
    }
    close(gate[0]);
    close(gate[1]);
    std::multiset<int> answers;
    for (const pid_t session : sessions) {
        int answer = 0;
        waitpid(session, &answer, 0);
        answers.insert(WEXITSTATUS(answer));
    }
    return answers;
}

// Another session has the file's turn already when this returns. It does its work a moment later, and lets go.
inline pid_t hold_turn(const std::string& file, const std::function<void()>& work) {
    int line[2] = {};
    if (pipe(line) != 0) return -1;
    const pid_t child = fork();
    char sign = 0;
    if (child == 0) {
        {
            const CFI_turn turn(file);
            (void)!write(line[1], &sign, 1);
            usleep(200'000);
            work();
        }
        _exit(0);
    }
    (void)!read(line[0], &sign, 1);
    close(line[0]);
    close(line[1]);
    return child;
}
