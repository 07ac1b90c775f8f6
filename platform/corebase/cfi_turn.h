// More about turns: whether somebody has one, and what the user hears while he waits for it.
#pragma once
#include <functional>

#include "corebase/cfi.h"

bool CFI_is_turn_taken(const std::string& spec);  // by this session or another

// Asked each second whether to go on waiting for a file; otherwise CFI_in_use is raised. Without it, one always does.
constexpr int CFI_in_use = 580236;
void CFI_ask_while_waiting(std::function<bool(const std::string& file, int seconds)> goes_on);
bool CFI_wait_while(const std::function<bool()>& is_written, const std::string& file);  // false: no longer
bool CFI_wait_for_lock(int descriptor, const std::string& file);  // true when it has the lock, or none works there
