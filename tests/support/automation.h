// Automation calls that fail on purpose.
#pragma once
#include <string>

// The next call of the operation with this name ("OrvaneOpen.Update.DoUpdate") answers the code and does nothing else.
void JAM_fail_next(const std::string& operation, int code);
