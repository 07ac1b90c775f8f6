// What is checked after every test, without its asking: no assertion has failed, and every bracket is closed.
#pragma once
#include <functional>
#include <string>
#include <vector>

// For a test that breaks a precondition on purpose: the texts of the assertions that failed since the last call.
std::vector<std::string> take_assertions();

// Answers what brings it back. The next test of a process finds the session as this one did.
std::function<void()> remember_session_state();

// Something that is begun and must be ended. One line in brackets.cpp, or beside the tests of its area.
struct MustBeClosed {
    MustBeClosed(const char* what, bool (*is_open)());
};
