// What is to happen after a while. It happens between the user's steps, never while a line is being typed.
#pragma once
#include <functional>

// The function answers the milliseconds until its next call, or 0 for none. Ids are above 0.
int EVT_add_timeout(unsigned milliseconds, std::function<unsigned()> function);
void EVT_remove_timeout(int id);  // also from its own function
bool EVT_is_timeout_due();
void EVT_run_timeouts();  // those that are due; the event loop calls this
