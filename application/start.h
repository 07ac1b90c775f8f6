// The session, and how an area takes part in its start and its end, from a file of its own:
//
//   const SessionStep step{{.name = "browser", .start = register_clients, .stop = close_browser}};
#pragma once
#include <functional>
#include <string>

enum class Phase {
    vault,      // the others may look for parts there
    libraries,  // types, clients and listeners are registered
    parts,      // what the command line names is opened
    sample,     // the sample part is made, unless a part is open by now
    panels
};

// Steps start by phase, within one by name, and stop in the opposite order.
struct SessionStep_s {
    std::string name;
    Phase phase = Phase::libraries;
    std::function<void()> start{};
    std::function<bool()> may_quit{};  // when the user says "quit", with no dialog open; it may ask. False: stay
    std::function<void()> stop{};
};
struct SessionStep {
    explicit SessionStep(SessionStep_s step);
};

class Session {  // one in a process, since what the steps have registered stays
public:
    explicit Session(bool interactive = false);
    ~Session();
    Session(const Session&) = delete;
    static bool may_quit();
    static bool is_interactive();  // a person sits at a terminal
};

// All that main() does, here and in an add-on: the arguments, a session, and the console until the user quits. Answers
// the exit code.
int run_application(int count, char** arguments);
