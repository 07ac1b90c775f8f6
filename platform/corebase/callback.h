// Callback lists: functions registered for a reason, which is known by number and, where it has one, by name.
#pragma once

struct CALLBACK_registered_fn_s;  // the handle of a registered function
using CALLBACK_fn_t = void* (*)(int reason, void* data, void* client);

int CALLBACK_add_reason(const char* name = nullptr);  // a known name gives its number
CALLBACK_registered_fn_s* CALLBACK_add_function(int reason, CALLBACK_fn_t function, void* client);
void CALLBACK_remove_function(CALLBACK_registered_fn_s* registered);  // also from a callback; null is allowed
void* CALLBACK_call_list(int reason, void* data);  // in the order of registration; the last answer that is not null
