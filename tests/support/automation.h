// Automation calls that fail on purpose, and what is printed for automated tests.
#pragma once
#include <string>

// The next call of the operation with this name ("OrvaneOpen.Update.DoUpdate") answers the code and does nothing else.
void JAM_fail_next(const std::string& operation, int code);

std::string JAM_take_test_print();  // all that JAM_test_print_… has printed since the last call
