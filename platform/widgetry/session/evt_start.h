// Called before every event until it is removed; evt.h has those that are called after one.
#pragma once
#include <functional>

int EVT_add_start_cb(std::function<void()> callback);
void EVT_remove_start_cb(int id);
void EVT_start_event();
