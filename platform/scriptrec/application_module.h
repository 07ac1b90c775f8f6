// Application modules: what a command may need to have running around it. Whoever brings one registers it.
#pragma once
#include <string>

void JAM_register_module(const std::string& name);
int JAM_check_availability(const std::string& name);  // 0, or an error code
bool JAM_ask_active_module(const std::string& name, bool only_latest);
int JAM_enter_module(const std::string& name);  // 0, or an error code
void JAM_leave_module(const std::string& name);
void JAM_display_error_message(int error);
